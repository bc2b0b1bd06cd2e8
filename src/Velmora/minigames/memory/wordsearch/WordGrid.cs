using System.Globalization;
using System.Text;

namespace Velmora;

/// <summary>A grid of letters with hidden words. Cells are counted row by row from the upper left corner.</summary>
public sealed class WordGrid
{
    public const int Size = 11;
    private const int Tries = 10,
        Attempts = 100,
        MinToCompare = 3;

    private static readonly int[] Steps = [1, Size, Size + 1, 1 - Size];

    private readonly char[] _letters = new char[Size * Size];
    private readonly int[] _wordOf = new int[Size * Size];
    private readonly StringBuilder _placed = new();
    private readonly string?[] _words;
    private readonly (int, int)[] _ends;
    private readonly ISeededRandom _random;
    private readonly int _directions;
    private readonly bool _reversed;
    private int _direction;

    /// <param name="wanted">Words to hide in place of drawn ones. An empty entry is drawn as usual.</param>
    public WordGrid(int count, IReadOnlyList<string?>? wanted, bool reversed, bool diagonal, ISeededRandom random)
    {
        (_random, _reversed, _directions) = (random, reversed, diagonal ? 4 : 2);
        (_words, _ends) = (new string?[count], new (int, int)[count]);
        Array.Fill(_wordOf, -1);
        _direction = random.Next(4);
        for (var i = 0; i < count; i++)
        {
            var own = wanted?.ElementAtOrDefault(i)?.Trim().ToUpperInvariant();
            // If a wanted word does not fit, hide a drawn one, so that the round can be won.
            _words[i] =
                Place(TextUtilities.LongestWord - i, i, own) ?? (own == null ? null : Place(TextUtilities.LongestWord - i, i, null));
        }
        for (var cell = 0; cell < _letters.Length; cell++)
        {
            if (_wordOf[cell] < 0)
                _letters[cell] = (char)random.Range('A', 'Z' + 1);
        }
    }

    /// <summary>The hidden words; null for one that did not fit.</summary>
    public IReadOnlyList<string?> Words => _words;

    /// <summary>First and last cell of each word.</summary>
    public IReadOnlyList<(int From, int To)> Ends => _ends;

    public IReadOnlyList<char> Letters => _letters;

    /// <summary>Index of the last word that was written through the cell; -1 for none.</summary>
    public int WordOf(int cell) => _wordOf[cell];

    private string? Place(int longest, int index, string? own)
    {
        for (var length = longest; length > 0; length--)
        {
            for (var i = 0; i < Tries; i++)
            {
                _direction++;
                for (var attempt = 0; attempt < Attempts; attempt++)
                {
                    var word = Draw(length);
                    if (!string.IsNullOrEmpty(own))
                        word = own;
                    if (TryToPlace(word, index))
                        return word;
                }
            }
        }
        return null;
    }

    /// <summary>Draws a word that is not part of a word hidden before.</summary>
    private string Draw(int length)
    {
        var word = TextUtilities.RandomWord(length, _random);
        if (length < MinToCompare)
            return word;
        var placed = _placed.ToString();
        for (var i = 0; i < Attempts && placed.Contains(word, StringComparison.Ordinal); i++)
            word = TextUtilities.RandomWord(length, _random);
        return word;
    }

    private bool TryToPlace(string word, int index)
    {
        if (word.Length > Size)
            return false;
        var backwards = Reversed(word);
        var written = _reversed && _random.Next(2) == 0 ? backwards : word;
        var room = Size - word.Length;
        var direction = _direction % _directions;
        var x = _random.Next(direction == 1 ? Size : room);
        var y = direction switch
        {
            0 => _random.Next(Size),
            3 => _random.Range(word.Length, Size),
            _ => _random.Next(room),
        };
        // The longest words don't fit in the upward direction.
        if (y == Size)
            return false;
        var (start, step) = (x + Size * y, Steps[direction]);
        for (var i = 0; i < written.Length; i++)
        {
            var cell = start + i * step;
            if (_wordOf[cell] >= 0 && _letters[cell] != written[i])
                return false;
        }
        for (var i = 0; i < written.Length; i++)
            (_letters[start + i * step], _wordOf[start + i * step]) = (written[i], index);
        _ends[index] = (start, start + (written.Length - 1) * step);
        _placed.Append(CultureInfo.InvariantCulture, $"{word} {backwards} ");
        return true;
    }

    public static string Reversed(string word)
    {
        var letters = word.ToCharArray();
        Array.Reverse(letters);
        return new(letters);
    }

    /// <summary>The cells of the straight line that is closest to the line between two cells, in the order of the grid.</summary>
    public static List<int> Line(int from, int to)
    {
        var (x, y) = (from % Size, from / Size);
        var (dx, dy) = (to % Size - x, to / Size - y);
        var (wide, high) = (Math.Abs(dx), Math.Abs(dy));
        var (stepX, stepY) = (Math.Sign(dx), Math.Sign(dy));
        if (2 * high < wide)
            stepY = 0;
        else if (2 * wide < high)
            stepX = 0;
        var line = new List<int>();
        for (var i = 0; i <= Math.Max(wide, high); i++)
        {
            var (column, row) = (x + i * stepX, y + i * stepY);
            if (column is >= 0 and < Size && row is >= 0 and < Size)
                line.Add(column + Size * row);
        }
        line.Sort();
        return line;
    }
}
