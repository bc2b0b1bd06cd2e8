/*
 * Splits label text into spans that each have one look, a gap or a sprite. Read scans the
 * characters and hands whatever stands between angle brackets to Apply, which changes the current
 * look, adds a span or refuses the tag. Apply also keeps the list of open tags, from which a
 * closing tag takes back the earlier setting. Looks are immutable and copied on change, so
 * finished spans keep theirs while reading goes on. All state is local to one Read call.
 */
using System.Globalization;
using System.Text;

namespace Engine;

/// <summary>The look of a part of a text, as set by the tags.</summary>
internal sealed record TextLook
{
    public bool Bold { get; init; }
    public bool Underline { get; init; }
    /// <summary>
    /// Null leaves the label's own colour. A colour set here affects only the letters, not the
    /// shadow or outline.
    /// </summary>
    public Rgba? Color { get; init; }
    public float Alpha { get; init; } = 1;

    /// <summary>Multiple of the label's font size.</summary>
    public float Size { get; init; } = 1;

    /// <summary>Distance above the baseline in em.</summary>
    public float Rise { get; init; }

    /// <summary>Fixed width of every character in em. 0 for the font's own widths.</summary>
    public float Mono { get; init; }
    public bool NoBreak { get; init; }
    public string? Link { get; init; }
}

/// <summary>A part of a text with one look: characters, a gap or an inline sprite.</summary>
internal readonly record struct TextSpan(string Text, TextLook Look, float Gap = 0, int Sprite = -1);

/// <summary>
/// Reads the markup of labels. Tags can be nested and ignore case. Unclosed tags apply to the end, closing tags without an
/// opening one are removed, and unknown tags are shown as text.
/// </summary>
internal static class Markup
{
    public static List<TextSpan> Plain(string text) => [new(text, new TextLook())];

    /// <summary>
    /// An empty text gives one empty span, but a text made only of tags such as b gives an empty
    /// list.
    /// </summary>
    public static List<TextSpan> Read(string text, float labelSize)
    {
        if (!text.Contains('<'))
            return Plain(text);
        var spans = new List<TextSpan>();
        var open = new List<(string Tag, TextLook Before)>();
        var look = new TextLook();
        var words = new StringBuilder();
        for (var i = 0; i < text.Length; i++)
        {
            var end = text[i] == '<' ? text.IndexOf('>', i) : -1;
            if (end < 0)
            {
                words.Append(text[i]);
                continue;
            }
            var tag = text[(i + 1)..end];
            var before = look;
            if (!Apply(tag, labelSize, ref look, open, out var span))
            {
                // Only the bracket becomes text, and scanning goes on right behind it. In "1 < 2"
                // followed by a real tag, the first attempt reaches to that tag's end and is
                // refused, yet the tag itself is still found later. Label.Literal relies on
                // refusal too: its invisible character makes the name unknown.
                words.Append(text[i]);
                continue;
            }
            // The collected characters precede the tag, so they get the look from before Apply
            // changed it.
            if (words.Length > 0)
                spans.Add(new(words.ToString(), before));
            words.Clear();
            if (span is { } extra)
                spans.Add(extra);
            i = end;
        }
        if (words.Length > 0)
            spans.Add(new(words.ToString(), look));
        return spans;
    }

    /// <summary>
    /// Returns false, with the look and the open tags unchanged, if the tag must be shown as text.
    /// The span is set only for gaps and sprites.
    /// </summary>
    private static bool Apply(string tag, float labelSize, ref TextLook look, List<(string Tag, TextLook Before)> open, out TextSpan? span)
    {
        span = null;
        if (tag.StartsWith('/'))
        {
            var name = tag[1..].Trim().ToLowerInvariant();
            if (name is not ("b" or "u" or "color" or "alpha" or "size" or "voffset" or "mspace" or "nobr" or "link"))
                return false;
            var at = open.FindLastIndex(o => o.Tag == name);
            if (at < 0)
                return true;
            // Tags may overlap, so only the closed tag's own property is restored. With b, u, then
            // closing b, the underline stays; closing u later does not bring bold back, although
            // its saved look has it.
            var closed = open[at].Before;
            open.RemoveAt(at);
            look = name switch
            {
                "b" => look with { Bold = closed.Bold },
                "u" => look with { Underline = closed.Underline },
                "color" => look with { Color = closed.Color, Alpha = closed.Alpha },
                "alpha" => look with { Alpha = closed.Alpha },
                "size" => look with { Size = closed.Size },
                "voffset" => look with { Rise = closed.Rise },
                "mspace" => look with { Mono = closed.Mono },
                "nobr" => look with { NoBreak = closed.NoBreak },
                _ => look with { Link = closed.Link },
            };
            return true;
        }
        var sign = tag.IndexOf('=');
        var key = (sign < 0 ? tag : tag[..sign]).Trim().ToLowerInvariant();
        var value = sign < 0 ? "" : tag[(sign + 1)..].Trim().Trim('"');
        var was = look;
        if (key.StartsWith('#'))
        {
            var color = Rgba.Parse(key);
            if (color == default)
                return false;
            look = look with { Color = color };
            // Stored under this name so that the closing color tag finds it.
            key = "color";
        }
        else
        {
            switch (key)
            {
                case "b":
                    look = look with { Bold = true };
                    break;
                case "u":
                    look = look with { Underline = true };
                    break;
                case "nobr":
                    look = look with { NoBreak = true };
                    break;
                case "link":
                    look = look with { Link = value };
                    break;
                case "color" when Rgba.Parse(value) is var color && color != default:
                    look = look with { Color = color };
                    break;
                case "alpha" when int.TryParse(value.TrimStart('#'), NumberStyles.HexNumber, CultureInfo.InvariantCulture, out var alpha):
                    look = look with { Alpha = alpha / 255f };
                    break;
                // Here em counts from the surrounding size: 0.5em inside 2em gives 1. The other
                // lengths count it from the label's size.
                case "size" when Length(value, labelSize, look.Size, out var size):
                    look = look with { Size = size };
                    break;
                case "voffset" when Length(value, labelSize, 1, out var rise):
                    look = look with { Rise = rise };
                    break;
                case "mspace" when Length(value, labelSize, 1, out var mono):
                    look = look with { Mono = mono };
                    break;
                // Gaps and sprites return early because they stay out of the open tags and have no
                // closing form.
                case "space" when Length(value, labelSize, 1, out var gap):
                    span = new("", look, Gap: gap);
                    return true;
                case "sprite" when int.TryParse(value, out var sprite):
                    span = new("", look, Sprite: sprite);
                    return true;
                // A known name with an unreadable value also ends here, because its guard fails.
                default:
                    return false;
            }
        }

        open.Add((key, was));
        return true;
    }

    // Reads a length in units, in "%" of the label's size or in "em". Returns it as a multiple of the label's size.
    private static bool Length(string value, float labelSize, float em, out float factor)
    {
        // For a label size of 24, "12" and "12px" give 0.5, and "150%" gives 1.5.
        factor = 0;
        var (number, unit) =
            value.EndsWith('%') ? (value[..^1], 0.01f)
            : value.EndsWith("em", StringComparison.OrdinalIgnoreCase) ? (value[..^2], em)
            : value.EndsWith("px", StringComparison.OrdinalIgnoreCase) ? (value[..^2], 1 / labelSize)
            : (value, 1 / labelSize);
        if (!float.TryParse(number, NumberStyles.Float, CultureInfo.InvariantCulture, out var parsed))
            return false;
        factor = parsed * unit;
        return true;
    }
}
