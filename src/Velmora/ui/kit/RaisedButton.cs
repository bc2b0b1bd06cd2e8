using Engine;
using Material.Icons;

namespace Velmora;

/// <summary>The purpose of a button, which gives its colour.</summary>
public enum ButtonKind
{
    Primary,
    Positive,
    Secondary,
    OnBright,
    Light,
    Destructive,
}

/// <summary>A button with a thick lower edge, which disappears while the button is pressed.</summary>
public sealed class RaisedButton : Component
{
    private static readonly Dictionary<(ButtonKind Kind, float Lip, float Corner, bool Off), BoxStyle> Dresses = [];

    private Node _content = null!;
    private Node? _tag;
    private Label? _cost;
    private Box _box = null!;
    private BulbRun? _run;
    private ButtonKind _kind;
    private Rgba? _color,
        _signColor;
    private float _lip,
        _corner;
    private bool _held;

    /// <summary>The visible part. The node itself receives the taps.</summary>
    public Node Face => _box.Node;

    public ClickReaction Click { get; private set; } = null!;
    public Label? Label { get; private set; }

    /// <summary>The label of the price; null without one.</summary>
    public Label? Amount { get; private set; }
    public Glyph? Sign { get; private set; }

    public event Action Clicked
    {
        add => Click.Clicked += value;
        remove => Click.Clicked -= value;
    }

    /// <summary>True when a press costs something.</summary>
    public bool Spends => Amount != null || _tag is { On: true };

    public ButtonKind Kind
    {
        get => _kind;
        set
        {
            _kind = value;
            Dress();
        }
    }

    /// <summary>Colour of the button in place of that of its kind. The lower edge gets a matching shade.</summary>
    public Rgba? Color
    {
        get => _color;
        set
        {
            _color = value;
            Dress();
        }
    }

    /// <summary>Colour of the icon, for a warning; null for the colour of the text.</summary>
    public Rgba? SignColor
    {
        get => _signColor;
        set
        {
            _signColor = value;
            Dress();
        }
    }

    public bool Interactable
    {
        get => Click.Interactable;
        set => Click.Interactable = value;
    }

    public string Text
    {
        get => Label?.Text ?? "";
        set
        {
            if (Label != null)
                Label.Text = value;
        }
    }

    /// <summary>Shows that a long action is running: the text fades and light bulbs light up in turn.</summary>
    public bool Busy
    {
        get => _run != null;
        set
        {
            if (value == Busy)
                return;
            if (value)
                _run = BulbRun.On(_box.Node, 3);
            Click.Interactable = !value;
            _content.GetOrAdd<OpacityGroup>().Alpha = value ? 0 : 1;
            if (value)
                return;
            _run!.Node.Destroy();
            _run = null;
            Dress();
        }
    }

    /// <summary>Makes the node a button. Its content is in the middle of the face, so half an edge above the node's middle.</summary>
    public static RaisedButton On(
        Node node,
        ButtonKind kind,
        string text,
        TextStyle style,
        MaterialIconKind? sign = null,
        float lip = 0,
        float corner = 0
    )
    {
        var height = node.Box.Size.Y;
        var slab = new RaisedButton { _kind = kind };
        slab._lip =
            lip > 0 ? lip
            : height <= 72 ? 6
            : 8;
        slab._corner =
            corner > 0 ? corner
            : height <= 56 ? 18
            : 24;
        var face = node.Fill("Face");
        slab._box = face.Add<Box>();
        slab.Click = node.Add<ClickReaction>();
        slab.Click.Scaled = node;
        slab._content = new Node("Content", face);
        slab._content.Box.Stretch();
        var row = slab._content.Add<Row>();
        row.Align = Corner.Middle;
        row.Spacing = style.Size * 0.3f;
        if (sign is { } kindOfSign)
        {
            var side =
                text.Length == 0
                    ? height * (kindOfSign is MaterialIconKind.ChevronLeft or MaterialIconKind.ChevronRight ? 0.78f : 0.56f)
                    : style.Size * 1.25f;
            slab.Sign = slab._content.Sign(kindOfSign, Look.Ink, 0, 0, side);
        }
        if (text.Length > 0)
        {
            slab.Label = new Node("Label", slab._content).Write(text, style, Align.Middle);
            slab.Label.Wrap = false;
        }
        slab.Dress();
        // Added last: on a visible page, the component starts at once.
        node.Add(slab);
        return slab;
    }

    protected override void OnCreate()
    {
        Click.Held += held =>
        {
            _held = held;
            Dress();
        };
        Click.InteractableChanged += _ => Dress();
        Dress();
    }

    /// <summary>Adds a price after the text.</summary>
    public RaisedButton Price(string currency, string amount)
    {
        var side = Label!.Size * 1.4f;
        _content.Sprite(currency, 0, 0, side, side);
        Amount = new Node("Amount", _content).Write(amount, new TextStyle(Label.Face, Label.Size, Label.LineHeight), Align.Middle);
        Amount.Wrap = false;
        Dress();
        return this;
    }

    /// <summary>
    /// The cost of a press, on a bright tag after the text. A coin would not be visible on a golden button. 0 hides the tag.
    /// </summary>
    public long Cost
    {
        set
        {
            if (value > 0 && _tag == null)
                AddTag();
            if (_tag == null)
                return;
            _tag.On = value > 0;
            _cost!.Text = $"{value:N0}";
        }
    }

    private void AddTag()
    {
        var size = Label!.Size * 0.9f;
        _tag = new Node("Price", _content);
        _tag.Box.Size = new(0, size * 1.6f);
        _tag.AddBox(new BoxStyle { Fill = Look.Cream, Corner = 12 }).Hits = false;
        var row = _tag.Add<Row>();
        (row.Align, row.Spacing, row.Padding) = (Corner.Middle, size * 0.25f, new(10, 14, 0, 0));
        _tag.Sprite("icons/coin-1", 0, 0, size * 1.3f, size * 1.3f);
        _cost = new Node("Amount", _tag).Write("", new TextStyle(Label.Face, size, Label.LineHeight), Align.Middle).Tone(Look.Ink);
        _cost.Wrap = false;
        _tag.Add(new FitContent { Width = true, Height = false });
    }

    private void Dress()
    {
        var off = !Click.Interactable && !Busy;
        var lip = _held ? 2 : _lip;
        var style = StyleOf(_kind, lip, _corner, off);
        _box.Style = _color is { } color && !off ? style with { Fill = color, LipColor = Shade(color) } : style;
        _box.Node.Box.InsetMax = new(0, lip - _lip);
        _content.Box.InsetMin = new(0, lip);
        var ink = off ? "#AAB3E8" : InkOf(_kind);
        if (Label != null)
            Label.Color = ink;
        if (Amount != null)
            Amount.Color = ink;
        if (Sign != null)
            Sign.Color = off ? ink : _signColor ?? (_kind == ButtonKind.OnBright ? Look.Gold : ink);
    }

    /// <summary>The colour of the lower edge for a face: darker and more saturated.</summary>
    internal static Rgba Shade(Rgba face)
    {
        return new(Channel(face.R), Channel(face.G), Channel(face.B), face.A);
        static float Channel(float x) => x * (0.3f + 0.45f * x);
    }

    public static Rgba InkOf(ButtonKind kind) => kind is ButtonKind.Secondary or ButtonKind.OnBright ? Look.Cream : Look.Ink;

    public static BoxStyle StyleOf(ButtonKind kind, float lip, float corner, bool off = false)
    {
        if (Dresses.TryGetValue((kind, lip, corner, off), out var known))
            return known;
        (Rgba Face, Rgba Lip, float Light) look = off
            ? ("#343C82", "#262D6A", 0)
            : kind switch
            {
                ButtonKind.Primary => (Look.Gold, Look.GoldLip, 0.5f),
                ButtonKind.Positive => (Look.Mint, Look.MintLip, 0.5f),
                ButtonKind.Secondary => ("#4350A8", "#252C70", 0.14f),
                ButtonKind.OnBright => (Look.Night7, "#10143C", 0.14f),
                ButtonKind.Light => (Look.Cream, Look.CreamLip, 0.5f),
                _ => (Look.Coral, Look.CoralLip, 0.5f),
            };
        return Dresses[(kind, lip, corner, off)] = new BoxStyle
        {
            Fill = look.Face,
            Lip = lip,
            LipColor = look.Lip,
            Corner = corner,
            TopLight = look.Light > 0 ? 3 : 0,
            TopLightAlpha = look.Light,
            Shadow = off ? null : Styles.ButtonShadow,
        };
    }
}
