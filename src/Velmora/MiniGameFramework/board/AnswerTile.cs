using Material.Icons;

namespace Velmora;

/// <summary>A large button with an answer: a text, a sign, a sprite, a colour or any content on its <see cref="Face"/>.</summary>
public sealed class AnswerTile : Component
{
    private const float WordsInset = 18,
        FontSize = 150,
        SmallestFontSize = 28;

    // Margins as fractions of the face, because tiles have many sizes.
    private const float SignMargin = 0.15f,
        SpriteMargin = 0.1f;

    private Glyph? _sign;
    private SpritePicture? _sprite;

    public RaisedButton Button { get; private set; } = null!;
    public Label Label { get; private set; } = null!;
    public OpacityGroup Group { get; private set; } = null!;

    /// <summary>Parent node for the content. It moves with the button when it is pressed.</summary>
    public Node Face { get; private set; } = null!;

    protected override void Attached()
    {
        Button = Node.Get<RaisedButton>()!;
        Group = Node.Add<OpacityGroup>();
        Face = Node.Find("Face/Content")!;
        Face.Get<Row>()!.Enabled = false;
        Label = Face.Fill("Words", WordsInset).Write("", TextStyle.Hero.At(FontSize), Align.Middle).Tone(Look.Ink).Shrink(SmallestFontSize);
        Label.Wrap = false;
    }

    public string Text
    {
        get => Label.Text;
        set
        {
            Only(Label);
            Label.Text = value;
        }
    }

    public MaterialIconKind Sign
    {
        set
        {
            _sign ??= Inside("Sign", SignMargin).Add<Glyph>();
            _sign.Color = Look.Ink;
            _sign.Kind = value;
            Only(_sign);
        }
    }

    /// <summary>Key of the sprite.</summary>
    public string Sprite
    {
        set => Show(value, Rgba.White);
    }

    /// <summary>Key of a white sprite, which is shown in the dark text colour.</summary>
    public string Drawing
    {
        set => Show(value, Look.Ink);
    }

    private void Show(string sprite, Rgba tint)
    {
        _sprite ??= Inside("Sprite", SpriteMargin).Add<SpritePicture>();
        _sprite.Hits = false;
        (_sprite.Key, _sprite.Color) = (sprite, tint);
        Only(_sprite);
    }

    /// <summary>The colour of the tile. If null, it is cream, and gold as a correct answer.</summary>
    public Rgba? Color
    {
        set => Button.Color = value;
    }

    /// <summary>Brightness of the tile from 0 to 1. Marks around it are not dimmed.</summary>
    internal float Brightness
    {
        set => Button.Face.GetOrAdd<OpacityGroup>().Alpha = value;
    }

    /// <summary>Makes a tile without its own colour gold, to show the correct answer.</summary>
    internal bool Golden
    {
        set
        {
            if (Button.Kind is ButtonKind.Light or ButtonKind.Primary)
                Button.Kind = value ? ButtonKind.Primary : ButtonKind.Light;
        }
    }

    private Node Inside(string name, float margin)
    {
        var node = Face.Fill(name);
        (node.Box.AnchorMin, node.Box.AnchorMax) = (new(margin), new(1 - margin));
        node.Box.InsetMin = node.Box.InsetMax = default;
        return node;
    }

    private void Only(Graphic shown)
    {
        Label.Node.On = shown == Label;
        if (_sign != null)
            _sign.Node.On = shown == _sign;
        if (_sprite != null)
            _sprite.Node.On = shown == _sprite;
    }
}
