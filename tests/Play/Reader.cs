/*
 * Finds words in a picture by running the tesseract program, and looks up a wanted text among
 * them. Words makes a dark and a light pass at the same time; each one reduces the picture to
 * black shapes on white, hashes them, and starts tesseract only when the shared cache has no
 * result for that hash. Find works on the resulting list, joining neighbouring words of one line
 * and tolerating a few misread letters. Positions are in pixels of the picture passed in, because
 * the enlargement for recognition is divided out again.
 */
using System.Collections.Concurrent;
using System.Diagnostics;
using System.Globalization;
using System.Security.Cryptography;
using SkiaSharp;

namespace Velmora.Play;

/// <summary>A word on the screen and its position in pixels.</summary>
internal readonly record struct Word(string Text, SKRect Place, string Line);

/// <summary>Reads dark and light words in a picture, on any background.</summary>
internal static class Reader
{
    /// <summary>
    /// A picture 750 pixels wide is enlarged 1.44 times to reach 1080. One of 200 would need 5.4
    /// and stops at 3, and one wider than 1080 shrinks.
    /// </summary>
    private const float WidthToRead = 1080,
        MaxEnlarged = 3;
    private const int TallestLetter = 80;

    // Results by picture. Text recognition is slow, so the same letters are read only once, even if the background has changed.
    private static readonly ConcurrentDictionary<string, List<Word>> Known = new();

    public static List<Word> Words(SKBitmap picture)
    {
        // Mid tones belong to neither pass: a grey of 100 is too light for the first and too dark
        // for the second. The higher limit for blue lets navy text count as dark.
        var dark = Task.Run(() => Recognise(picture, "dark", static c => c.Red < 95 && c.Green < 95 && c.Blue < 125));
        var light = Recognise(picture, "light", static c => Math.Min(c.Red, Math.Min(c.Green, c.Blue)) > 120);
        return [.. light, .. dark.Result];
    }

    /// <summary>
    /// Finds a text and returns its position. Of several matches it returns the largest. Up to one in six letters may be misread, but an
    /// exact match comes first. Null when the text is not found.
    /// </summary>
    public static SKRect? Find(List<Word> words, string text)
    {
        // A text without letters or digits becomes empty here, so the inner loop never runs and
        // the result is null.
        var wanted = Plain(text);
        (int Misread, SKRect Place)? best = null;
        for (var first = 0; first < words.Count; first++)
        {
            var joined = "";
            var place = words[first].Place;
            for (var i = first; i < words.Count && words[i].Line == words[first].Line && joined.Length < wanted.Length; i++)
            {
                joined += Plain(words[i].Text);
                place.Union(words[i].Place);
                var misread = Differences(joined, wanted);
                // The division rounds down: 13 letters allow 2 errors, and fewer than 6 allow
                // none. A poor match continues, because the next word of the line may complete the
                // text.
                if (misread > wanted.Length / 6)
                    continue;
                // Tuples compare from the left, so fewer errors win first and the negated height
                // then prefers larger text. On a tie the earlier match stays.
                if (best is not { } other || (misread, -place.Height).CompareTo((other.Misread, -other.Place.Height)) < 0)
                    best = (misread, place);
                break;
            }
        }
        return best?.Place;
    }

    // Letters and digits only. Characters that look alike are replaced by the same one.
    private static string Plain(string text) =>
        string.Concat(
            text.ToLowerInvariant()
                .Where(char.IsLetterOrDigit)
                .Select(c =>
                    c switch
                    {
                        'i' or '1' => 'l',
                        '0' => 'o',
                        _ => c,
                    }
                )
        );

    /// <summary>
    /// Edit distance with a single row: inserting, deleting or replacing a letter costs 1, so "tap"
    /// and "top" differ by 1. The tuple assignment reads the old row[k] and diagonal before
    /// overwriting them.
    /// </summary>
    private static int Differences(string a, string b)
    {
        var row = Enumerable.Range(0, b.Length + 1).ToArray();
        for (var i = 1; i <= a.Length; i++)
        {
            var diagonal = row[0];
            row[0] = i;
            for (var k = 1; k <= b.Length; k++)
                (diagonal, row[k]) = (row[k], Math.Min(Math.Min(row[k], row[k - 1]) + 1, diagonal + (a[i - 1] == b[k - 1] ? 0 : 1)));
        }
        return row[b.Length];
    }

    private static List<Word> Recognise(SKBitmap picture, string tone, Func<SKColor, bool> isInk)
    {
        using var letters = Letters(picture, isInk);
        // The tone is part of the key because the cached words carry it in their Line.
        return Known.GetOrAdd(tone + Convert.ToHexString(SHA256.HashData(letters.GetPixelSpan())), _ => Recognise(letters, tone));
    }

    private static List<Word> Recognise(SKBitmap letters, string tone)
    {
        var enlarged = Math.Min(WidthToRead / letters.Width, MaxEnlarged);
        using var large = letters.Resize(
            new SKImageInfo((int)(letters.Width * enlarged), (int)(letters.Height * enlarged)),
            new SKSamplingOptions(SKCubicResampler.Mitchell)
        );
        using var png = large.Encode(SKEncodedImageFormat.Png, 100);
        var start = new ProcessStartInfo("tesseract", ["stdin", "stdout", "--dpi", "200", "--psm", "11", "tsv"])
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
            RedirectStandardError = true,
        };
        start.Environment["OMP_THREAD_LIMIT"] = "1";
        using var reader = Process.Start(start)!;
        // Error output must be drained in the background, or a full pipe could block tesseract
        // while this method waits for its results.
        reader.BeginErrorReadLine();
        png.SaveTo(reader.StandardInput.BaseStream);
        // Closing the input marks the end of the image; tesseract would otherwise keep waiting for
        // more.
        reader.StandardInput.Close();
        var words = new List<Word>();
        foreach (var cells in reader.StandardOutput.ReadToEnd().Split('\n').Skip(1).Select(line => line.Split('\t')))
        {
            // Rows for pages, blocks and lines have no text, and the last line after the split has
            // a single cell.
            if (cells.Length < 12 || Plain(cells[11]).Length == 0)
                continue;
            float Number(int cell) => float.Parse(cells[cell], CultureInfo.InvariantCulture) / enlarged;
            // Block, paragraph and line number together with the tone identify a line, so Find
            // cannot join dark words with light ones.
            words.Add(
                new(cells[11], SKRect.Create(Number(6), Number(7), Number(8), Number(9)), $"{tone} {cells[2]} {cells[3]} {cells[4]}")
            );
        }
        return words;
    }

    // Draws all shapes with the colour of text in black on white. Shapes larger than a letter are left out, such as backgrounds and
    // frames.
    private static SKBitmap Letters(SKBitmap picture, Func<SKColor, bool> isInk)
    {
        int width = picture.Width,
            height = picture.Height;
        var pixels = picture.Pixels;
        var ink = Array.ConvertAll(pixels, c => isInk(c));
        var result = new SKColor[pixels.Length];
        Array.Fill(result, SKColors.White);
        var shape = new List<int>();
        for (var start = 0; start < ink.Length; start++)
        {
            if (!ink[start])
                continue;
            shape.Clear();
            shape.Add(start);
            ink[start] = false;
            // The scan runs row by row, so the first pixel found lies in the topmost row of its
            // shape and top needs no update.
            int left = width,
                right = 0,
                top = start / width,
                bottom = top;
            for (var i = 0; i < shape.Count; i++)
            {
                int x = shape[i] % width,
                    y = shape[i] / width;
                (left, right, bottom) = (Math.Min(left, x), Math.Max(right, x), Math.Max(bottom, y));
                Take(x > 0, shape[i] - 1);
                Take(x < width - 1, shape[i] + 1);
                Take(y > 0, shape[i] - width);
                Take(y < height - 1, shape[i] + width);
            }
            if (bottom - top > TallestLetter || right - left > TallestLetter)
                continue;
            foreach (var at in shape)
                result[at] = SKColors.Black;

            void Take(bool inside, int at)
            {
                if (!inside || !ink[at])
                    return;
                // Clearing the pixel when it is queued adds it only once; otherwise neighbours
                // would queue each other forever.
                ink[at] = false;
                shape.Add(at);
            }
        }
        return new SKBitmap(width, height) { Pixels = result };
    }
}
