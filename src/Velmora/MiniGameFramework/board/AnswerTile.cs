using Material.Icons;

namespace Velmora;

/// <summary>
/// A big button that holds an answer: words, a sign, a sprite, a colour, or whatever a game puts on its <see cref="Face"/>.
/// </summary>
public sealed class AnswerTile : Component
{
    private const float WordsInset = 18,
        FontSize = 150,
        SmallestFontSize = 28;

    // Shares of the face: tiles come in all sizes.
    private const float SignMargin = 0.15f,
        SpriteMargin = 0.1f;

    private Glyph? _sign;
    private SpritePicture? _sprite;

    public RaisedButton Button { get; private set; } = null!;
    public Label Label { get; private set; } = null!;
    public OpacityGroup Group { get; private set; } = null!;

    /// <summary>What stands here moves with the button when it is pressed.</summary>
    public Node Face { get; private set; } = null!;

    protected override void Attached()
    {
        Button = Node.Get<RaisedButton>()!;
        Group = Node.Add<OpacityGroup>();
        Face = Node.Find("Face/Content")!;
        Face.Get<Row>()!.Enabled = false;
        // The text shrinks to fit.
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

    /// <summary>Key of a sprite.</summary>
    public string Sprite
    {
        set => Show(value, Rgba.White);
    }

    /// <summary>Key of a white sprite, which is shown in ink.</summary>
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

    /// <summary>The colour that the game gives it; without one it is cream, and gold as a right answer.</summary>
    public Rgba? Color
    {
        set => Button.Color = value;
    }

    /// <summary>Of the tile itself; a mark around it can always be seen.</summary>
    internal float Brightness
    {
        set => Button.Face.GetOrAdd<OpacityGroup>().Alpha = value;
    }

    /// <summary>Plain tiles turn gold when they were the right answer.</summary>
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
