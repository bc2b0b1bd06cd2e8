/*
 * Draws a number for the card and four consecutive tile values that include it, then writes each
 * value in a form chosen by the code strings of the config. Next does the drawing, while TopText
 * and TileText turn numbers into text through VelmoraMath.ToComplicatedForm and try again when it
 * returns an empty one.
 */
using System.Globalization;

namespace Velmora;

/// <summary>Draws questions of the kind "which tile equals the number above?".</summary>
public sealed class Reflex2Questions(LegacyGameConfig config, ISeededRandom random, ISeededRandom forms)
{
    public const int Tiles = 4;
    private const int MaxDraws = 20;
    private const int MaxTileForms = 10;

    private readonly int _maxNumberRange = config.z;
    private readonly string _topCodes = config.a!;
    private readonly string _tileCodes = config.b!;
    /// <summary>
    /// Lower than any number drawn, so the first question never counts as a repeat.
    /// </summary>
    private int _prevNumber = -999;

    /// <param name="Number">Value of the card and the right tile.</param>
    public readonly record struct Question(string Top, IReadOnlyList<string> Tiles, int Correct, int Number)
    {
        /// <summary>
        /// Tile values rise by one from left to right in the list: with Number 7 and Correct 2,
        /// tile 0 is worth 5 and tile 3 is worth 8.
        /// </summary>
        public int Worth(int tile) => Number - Correct + tile;
    }

    public Question Next(int index)
    {
        var number = random.Range(1, _maxNumberRange);
        // The limit ends the search when the range holds too few numbers to avoid a repeat.
        for (var draws = 1; number == _prevNumber && draws < MaxDraws; draws++)
            number = random.Range(1, _maxNumberRange);
        _prevNumber = number;

        var top = TopText(number);
        // The tiles have four consecutive values, the lowest at least 1.
        var correct = Math.Min(random.Range(0, Tiles), number - 1);
        var code = index + random.Range(1, _tileCodes.Length);
        var tiles = new string[Tiles];
        // For number 2 a drawn slot of 3 is cut to 1, which gives the tiles 1, 2, 3 and 4.
        for (var i = 0; i < Tiles; i++)
            tiles[i] = TileText(number - correct + i, code + i, top);
        return new Question(top, tiles, correct, number);
    }

    private string TopText(int number)
    {
        var text = "";
        for (var i = 0; i < MaxDraws && text == ""; i++)
        {
            var code = _topCodes[(i + random.Range(0, _topCodes.Length)) % _topCodes.Length];
            text = VelmoraMath.ToComplicatedForm(number, code, false, false, forms);
        }
        return text;
    }

    private string TileText(int number, int firstCode, string top)
    {
        var text = "";
        // Looks for a text unlike the card's, so that the right tile can't be found by its looks
        // alone. If all tries fail, the last text stays, or plain digits if it is empty.
        for (var i = 0; i < MaxTileForms; i++)
        {
            text = VelmoraMath.ToComplicatedForm(number, _tileCodes[(firstCode + i) % _tileCodes.Length], false, false, forms);
            if (text != "" && text != top)
                break;
        }
        return text == "" ? number.ToString(CultureInfo.InvariantCulture) : text;
    }
}
