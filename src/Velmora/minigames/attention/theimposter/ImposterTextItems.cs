/*
 * Supplies the stock collection of look-alike characters and colours its tiles.
 * `ImposterTextItems` lists a preset and registers a builder for each character, and the two are
 * matched by `ItemKey`. `Build` makes a tile with a letter and hands both to an
 * `ImposterCollectionSupport`, which recolours them on `SetColors` and fits them to the node's
 * size whenever it is shown or resized.
 */
using System.Globalization;

namespace Velmora;

/// <summary>Pairs of characters that look similar, each on a tile of its own.</summary>
public sealed class ImposterTextItems : StockCollection
{
    /// <summary>
    /// The order matters: `ImposterQuestions` pairs items 0 and 1, 2 and 3, and so on, so
    /// characters must be added or removed as whole pairs.
    /// </summary>
    public const string Collection = "Collection_ImposterText";

    /// <summary>Each two neighbours are a pair.</summary>
    private const string Characters = "bdpqOQEFMNmnuvijCGPRVY69385S2Z17B8hnceKXHNft()<>";

    public override string Key => Collection;

    public override IReadOnlyList<ConfigurableMinigameAssetPreset> Presets =>
        [.. Characters.Select((character, i) => new ConfigurableMinigameAssetPreset { name = character.ToString(), key = ItemKey(i) })];

    protected override void RegisterTemplates()
    {
        foreach (var (i, character) in Characters.Index())
            Templates.Register(ItemKey(i), () => Build(character));
    }

    /// <summary>
    /// Pads to two digits, so item 7 becomes "ImposterText_07". Presets and templates must both
    /// take their keys from here.
    /// </summary>
    private static string ItemKey(int i) => "ImposterText_" + i.ToString("D2", CultureInfo.InvariantCulture);

    private static Node Build(char character)
    {
        var node = PictureAsset.Square(out ConfigurableMinigameAsset asset);
        var tile = node.Fill("Tile").Add<Box>();
        tile.Hits = false;
        var letter = node.Fill("Letter")
            .Write(character.ToString(), TextStyle.Board.At(ImposterCollectionSupport.Letter), Align.Middle)
            .Shrink(30);
        (letter.Wrap, letter.OutlineColor) = (false, Look.Ink);
        // The targets must be set before `SetColors`, which writes to them at once.
        var support = node.Add<ImposterCollectionSupport>();
        (support._colorOneTarget, support._colorTwoTarget) = (letter, tile);
        // Starting colours only. The game replaces them with those of the question.
        var details = TextCardCollection.TextColorPairs[1];
        support.SetColors(details.fontColor, details.cardColor);
        asset.DetectSpriteRenderers();
        return node;
    }
}

/// <summary>An item in the colours of its question.</summary>
public sealed class ImposterCollectionSupport : Component
{
    internal const float Letter = 216;
    private const float Lip = 16,
        Rim = 4;

    /// <summary>Width and height from which the item has its full size. Smaller ones are scaled down.</summary>
    private const float Usual = 210,
        UsualHeight = 280;

    internal Label _colorOneTarget = null!;
    internal Box _colorTwoTarget = null!;

    /// <summary>
    /// Kept because `Dress` builds a new style, lip shade included, at each change of size.
    /// </summary>
    private Rgba _tile;

    public void SetColors(Rgba colorOne, Rgba color2)
    {
        _colorOneTarget.Color = colorOne;
        _tile = color2;
        Dress();
    }

    protected override void OnShow() => Dress();

    protected override void OnResize() => Dress();

    // Scales the tile down in small places such as a picker.
    private void Dress()
    {
        var room = Node.Box.CurrentSize;
        // The tighter side decides: a node of 105 by 280 gets a scale of 0.5 and a letter of 108.
        // Larger nodes stay at 1.
        var scale = MathF.Min(1, MathF.Min(room.X / Usual, room.Y / UsualHeight));
        _colorOneTarget.Size = Letter * scale;
        _colorOneTarget.Outline = Rim * scale;
        // An inset on one edge moves the middle of the letter by half of it, which is one lip, or
        // 16 at full size.
        _colorOneTarget.Node.Box.InsetMin = new(0, 2 * Lip * scale);
        _colorTwoTarget.Style = new BoxStyle
        {
            Fill = _tile,
            Lip = Lip * scale,
            LipColor = RaisedButton.Shade(_tile),
            Corner = 48 * scale,
            TopLight = 4,
            Shadow = Styles.ButtonShadow,
        };
    }
}
