/*
 * Offers one stock picture for each digit a board can show and registers the template that draws
 * it. Presets and templates get their keys from ItemKey over the same range, so each listed key
 * has a template behind it.
 */
using System.Globalization;

namespace Velmora;

/// <summary>The digits that the cells show if the maker chose no shapes.</summary>
public sealed class LatinNumbers : StockCollection
{
    public override string Key => "Collection_LatinNumbers";

    public override IReadOnlyList<ConfigurableMinigameAssetPreset> Presets =>
        [.. Enumerable.Range(0, MG_latinSquares.colors.Length).Select(i => new ConfigurableMinigameAssetPreset { key = ItemKey(i) })];

    /// <summary>
    /// Takes a number counted from 0 and gives a key counted from 1, so 0 becomes "LatinNumber_1".
    /// </summary>
    public static string ItemKey(int number) => "LatinNumber_" + (number + 1).ToString(CultureInfo.InvariantCulture);

    protected override void RegisterTemplates()
    {
        for (var i = 0; i < MG_latinSquares.colors.Length; i++)
        {
            var digit = (i + 1).ToString(CultureInfo.InvariantCulture);
            Templates.Register(ItemKey(i), () => Build(digit));
        }
    }

    private static Node Build(string digit)
    {
        var node = PictureAsset.Square(out ConfigurableMinigameAsset asset);
        node.Fill("Digit").Write(digit, TextStyle.Board.At(84), Align.Middle).Tone(Look.Cream).Wrap = false;
        asset.DetectSpriteRenderers();
        return node;
    }
}
