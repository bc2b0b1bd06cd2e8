namespace Velmora;

/// <summary>A small price tag on the lower edge of an item, as wide as its text.</summary>
public sealed class PriceTag : Component
{
    private const float Height = 36,
        CoinSide = 28,
        Gap = 4,
        Side = 9;

    private static readonly BoxStyle Face = new()
    {
        Fill = Look.Cream,
        Corner = 10,
        Shadow = Styles.ButtonShadow,
    };

    private SpritePicture _coin = null!;
    private Label _words = null!;

    /// <summary>Shows an amount with the icon of its currency.</summary>
    public void Show(int amount, bool inGems)
    {
        _coin.Key = inGems ? "icons/gem-1" : "icons/coin-1";
        Show($"{amount:N0}", Side + CoinSide + Gap);
    }

    /// <summary>Shows a text without an icon.</summary>
    public void Show(string words) => Show(words, Side);

    /// <summary>Shows an empty tag of this width, for other content.</summary>
    public void Clear(float width)
    {
        Show("");
        Node.Box.Width = width;
    }

    private void Show(string words, float left)
    {
        _coin.Node.On = left > Side;
        _words.Text = words;
        _words.Node.Box.InsetMin = new(left, 0);
        Node.Box.Width = MathF.Ceiling(_words.Measure().X) + left + Side;
    }

    /// <summary>Adds a tag to the node's lower edge.</summary>
    public static PriceTag On(Node item)
    {
        var node = new Node("Price", item);
        node.Box.Pin(0.5f, 0, pivotToo: false).Size = new(80, Height);
        node.Box.Place = new(0, 6);
        node.AddBox(Face).Hits = false;
        var tag = node.Add<PriceTag>();
        tag._coin = node.Sprite("icons/coin-1", Side, (Height - CoinSide) / 2, CoinSide, CoinSide);
        var words = node.Fill("Amount");
        words.Box.InsetMax = new(-Side, 0);
        tag._words = words.Write("", TextStyle.Name.At(24)).Tone(Look.Ink);
        tag._words.Wrap = false;
        return tag;
    }
}
