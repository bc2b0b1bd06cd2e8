using System.Numerics;

namespace Velmora;

/// <summary>A card with a back and a face. The face shows one card of a collection.</summary>
public abstract class MG_card : AbstractInjectableWidget, IPointerClick, IPressable
{
    public enum CardType
    {
        IMAGE,
        LABEL,
    }

    private const float HalfFlip = 0.2f,
        RevealTime = 0.4f;
    private const string BackPicture = "cardbacks/star-asleep";

    private static readonly BoxStyle BackLine = new()
    {
        Fill = "#FFFFFF12",
        Border = 6,
        BorderColor = "#FFFFFF90",
        Corner = 24,
    };

    [Inject]
    private readonly IMiniGameSoundManager _soundManager = null!;

    private Action<MG_card>? _clickCallback;
    private ICardCollection? _cardCollection;
    private int _index = -1;
    private bool _flipped;

    protected OpacityGroup cardWG = null!;
    protected Box cardBack = null!,
        cardFront = null!;

    /// <summary>The picture on the back. Games may change it at any time, even for single cards.</summary>
    public SpritePicture backPicture { get; private set; } = null!;

    /// <summary>Free values for the game.</summary>
    public int tag1,
        tag2,
        tag3;

    public bool clickable = true;

    /// <summary>The collection of the card. Setting it hides the face until an index is set.</summary>
    public ICardCollection? CardCollection
    {
        get => _cardCollection;
        set
        {
            _cardCollection = value;
            index = -1;
        }
    }

    /// <summary>The index in the collection, or -1 for none.</summary>
    public int index
    {
        get => _index;
        set
        {
            _index = value;
            flipped = _flipped;
            cardWG.Alpha = value == -1 ? 0 : 1;
            Redraw();
        }
    }

    /// <summary>The card is face down.</summary>
    public bool flipped
    {
        get => _flipped;
        set
        {
            _flipped = value;
            cardBack.Node.On = value;
            cardFront.Node.On = !value;
        }
    }

    public Rgba backColor
    {
        set => Paint(cardBack, value);
    }

    protected static void Paint(Box side, Rgba color) =>
        side.Style = color == Look.Cream ? GameBoard.Card : GameBoard.Card with { Fill = color, LipColor = RaisedButton.Shade(color) };

    protected abstract void Redraw();

    public void NotifyOnClick(Action<MG_card>? callback) => _clickCallback = callback;

    /// <summary>Flips the card. The visible side changes halfway.</summary>
    /// <param name="flipSound">Key of the sound.</param>
    public void flip(bool show, string? flipSound = null)
    {
        _soundManager.PlaySound(flipSound);
        Node.FlipTo(90, HalfFlip)
            .OnEnd(() =>
            {
                flipped = !show;
                Node.FlipTo(0, HalfFlip);
            });
    }

    /// <summary>Scales the card up from zero after a delay. It also rotates by the given number of quarter turns.</summary>
    public void scaleReveal(float toScale, int rot90, float delay)
    {
        Node.Scale = Vector2.Zero;
        Node.On = true;
        Node.ScaleTo(toScale, RevealTime).Delay(delay);
        if (rot90 != 0)
            Node.SpinTo(rot90 * 90, RevealTime).Delay(delay);
    }

    public virtual void OnPointerClick(PointerEvent e)
    {
        if (!clickable || e.RawPressed?.FindParent<MG_card>() != this)
            return;
        _soundManager.PlaySound(MiniGameSoundId.Bubble);
        _clickCallback?.Invoke(this);
    }

    public override void Reset()
    {
        tag1 = tag2 = tag3 = 0;
        _flipped = false;
        _clickCallback = null;
        clickable = true;
        cardWG.BlocksHits = true;
        backColor = Look.Violet;
        backPicture.Key = BackPicture;
        backPicture.Node.Angle = 0;
        // Stop a running flip, because the pool will reuse this card.
        Tweens.KillAll(Node);
        Node.TurnY = Node.Angle = 0;
        CardCollection = null;
    }

    /// <summary>Builds the back, the face and the node for the content of the face.</summary>
    protected static Node Build<T>(out T card)
        where T : MG_card, new()
    {
        var node = new Node(typeof(T).Name);
        node.Box.Size = new(200, 200);
        card = node.Add<T>();
        card.cardWG = node.Add<OpacityGroup>();
        card.cardBack = node.Fill("Back").AddBox(GameBoard.Card);
        card.backColor = Look.Violet;
        var line = card.cardBack.Node.Fill("Line", 18);
        line.Box.InsetMin += new Vector2(0, GameBoard.Card.Lip);
        line.AddBox(BackLine).Hits = false;
        card.backPicture = line.Fill("Picture", 4).Add<SpritePicture>();
        (card.backPicture.Key, card.backPicture.Hits) = (BackPicture, false);
        card.cardFront = node.Fill("Front").AddBox(GameBoard.Card);
        return node;
    }

    /// <summary>Creates the right type of card for a collection.</summary>
    public sealed class CardFactory(ImageCard.Factory images, LabelCard.Factory labels)
    {
        public MG_card Create(Node parent, CardType type) => type == CardType.LABEL ? labels.Create(parent) : images.Create(parent);
    }
}

/// <summary>A card that shows a picture or an asset.</summary>
public sealed class ImageCard : MG_card
{
    public sealed class Factory : WidgetFactory<ImageCard>;

    /// <summary>Margin for built-in drawings as a fraction of the face. Players' pictures fill it completely.</summary>
    private const float Margin = 0.03f;

    private static readonly BoxStyle Pane = new() { Fill = Look.CreamLip.WithAlpha(0.22f), Corner = 22 };

    private SpritePicture _cardImage = null!;
    private AssetSlot _asset = null!;

    public Rgba tintColor = Rgba.White;

    protected override void Redraw()
    {
        _asset.Clear();
        _cardImage.Node.On = index >= 0 && CardCollection is IImageCardCollection and not ConfigurableAssetCardCollection;
        if (index < 0)
            return;
        if (CardCollection is ConfigurableAssetCardCollection assets)
        {
            _ = _asset.Show(face => assets.GetAsset(index, face));
            return;
        }
        var margin = CardCollection is CustomImageCardCollection ? 0 : Margin;
        (_cardImage.Node.Box.AnchorMin, _cardImage.Node.Box.AnchorMax) = (new(margin), new(1 - margin));
        _cardImage.Sprite = (CardCollection as IImageCardCollection)?.GetSprite(index);
        _cardImage.Color = tintColor;
    }

    public override void Reset()
    {
        base.Reset();
        _cardImage.Sprite = null;
        tintColor = Rgba.White;
    }

    [Template("Injected/Widgets/ImageCard")]
    private static Node Build()
    {
        var node = Build<ImageCard>(out var card);
        Paint(card.cardFront, Look.Cream);
        var face = card.cardFront.Node.Fill("Face", 3);
        face.Box.InsetMin += new Vector2(0, GameBoard.Card.Lip);
        face.Fill("Pane", 12).AddBox(Pane).Hits = false;
        card._asset = face.Add<AssetSlot>();
        card._cardImage = face.Fill("Picture").Add<SpritePicture>();
        card._cardImage.Hits = false;
        return node;
    }
}

/// <summary>A card that shows a number or a letter.</summary>
public sealed class LabelCard : MG_card
{
    public sealed class Factory : WidgetFactory<LabelCard>;

    private Label _label = null!;

    protected override void Redraw()
    {
        var texts = index >= 0 ? CardCollection as TextCardCollection : null;
        _label.Node.On = texts != null;
        if (texts != null)
            Show(texts.GetDetails(index));
    }

    /// <summary>Shows a text without a collection.</summary>
    public void SetDetails(LabelCardDetails details)
    {
        _label.Node.On = true;
        cardWG.Alpha = 1;
        Show(details);
    }

    private void Show(LabelCardDetails details)
    {
        _label.Text = details.text;
        _label.Color = details.fontColor;
        Paint(cardFront, details.cardColor);
    }

    [Template("Injected/Widgets/LabelCard")]
    private static Node Build()
    {
        var node = Build<LabelCard>(out var card);
        card._label = card.cardFront.Node.Fill("Label", 20).Write("", TextStyle.Board.At(160), Align.Middle).Shrink(30);
        (card._label.Outline, card._label.OutlineColor) = (5, Look.Ink);
        card._label.Wrap = false;
        return node;
    }
}
