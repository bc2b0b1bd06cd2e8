/*
 * Converts between JSON text and plain values by recursion in both directions. To passes one
 * StringBuilder through Write, which picks the form of a value and calls WriteMap or WriteList,
 * and these call Write for their contents. From creates a Reader for a single text. Its methods
 * share the position _at, which only moves forward: Peek skips white space and shows the next
 * character, ReadValue chooses a method by it, and that method consumes what it accepts. GiveUp
 * sets _unreadable, which discards the whole result at the end.
 */
using System.Collections;
using System.Globalization;
using System.Runtime.CompilerServices;
using System.Text;

namespace Velmora;

/// <summary>
/// Reads and writes the JSON of the game server. Objects become ordered maps, arrays become lists and numbers become doubles. The
/// reader never throws: invalid text gives null.
/// </summary>
public static class RLJson
{
    /// <summary>
    /// The valid text "null" gives null too, so a caller cannot tell it from unreadable text.
    /// </summary>
    public static object? From(string? text) => text is null ? null : new Reader(text).ReadText();

    public static string To(object? value)
    {
        var json = new StringBuilder();
        Write(json, value);
        return json.ToString();
    }

    private static void Write(StringBuilder json, object? value)
    {
        // The order of the cases matters. A string and a map are also IEnumerable, so they must
        // come before the list case, or they would be written as arrays. The checks for infinity
        // and NaN must come before the general number case.
        switch (value)
        {
            case null:
                json.Append("null");
                break;
            case string text:
                WriteText(json, text);
                break;
            case bool flag:
                json.Append(flag ? "true" : "false");
                break;
            case IRLData record:
                Write(json, record.BaseData);
                break;
            case IDictionary map:
                WriteMap(json, map);
                break;
            case IEnumerable list:
                WriteList(json, list);
                break;
            // JSON cannot express infinity and NaN.
            case double number when !double.IsFinite(number):
                json.Append("null");
                break;
            case float number when !float.IsFinite(number):
                json.Append("null");
                break;
            case Enum name:
                WriteText(json, name.ToString());
                break;
            case double or float or decimal or long or int or short or sbyte or ulong or uint or ushort or byte:
                // The invariant culture keeps the decimal point. With a German culture, 1.5 would
                // become 1,5, which JSON reads as two values.
                json.Append(((IFormattable)value).ToString(null, CultureInfo.InvariantCulture));
                break;
            default:
                WriteText(json, Convert.ToString(value, CultureInfo.InvariantCulture) ?? "");
                break;
        }
    }

    private static void WriteMap(StringBuilder json, IDictionary map)
    {
        json.Append('{');
        var first = true;
        // Enumerating through IDictionary yields DictionaryEntry whatever the key and value types
        // are. An ordered map keeps its key order in the text.
        foreach (DictionaryEntry entry in map)
        {
            if (!first)
                json.Append(',');
            first = false;
            WriteText(json, Convert.ToString(entry.Key, CultureInfo.InvariantCulture) ?? "");
            json.Append(':');
            Write(json, entry.Value);
        }
        json.Append('}');
    }

    private static void WriteList(StringBuilder json, IEnumerable list)
    {
        json.Append('[');
        var first = true;
        foreach (var item in list)
        {
            if (!first)
                json.Append(',');
            first = false;
            Write(json, item);
        }
        json.Append(']');
    }

    private static void WriteText(StringBuilder json, string text)
    {
        json.Append('"');
        foreach (var c in text)
        {
            switch (c)
            {
                case '"':
                    json.Append("\\\"");
                    break;
                case '\\':
                    json.Append("\\\\");
                    break;
                case '\b':
                    json.Append("\\b");
                    break;
                case '\f':
                    json.Append("\\f");
                    break;
                case '\n':
                    json.Append("\\n");
                    break;
                case '\r':
                    json.Append("\\r");
                    break;
                case '\t':
                    json.Append("\\t");
                    break;
                case < ' ' or > '~':
                    json.Append("\\u").Append(((int)c).ToString("x4", CultureInfo.InvariantCulture));
                    break;
                default:
                    json.Append(c);
                    break;
            }
        }
        json.Append('"');
    }

    private sealed class Reader(string text)
    {
        /// <summary>
        /// Peek returns this after the last character. It starts no JSON value, so the loops in
        /// ReadObject and ReadArray end there.
        /// </summary>
        private const char End = '\0';
        private int _at;
        private bool _unreadable;

        public object? ReadText()
        {
            // Reads one value only. Text after it is ignored, so "{} x" gives an empty map.
            var value = ReadValue(out _);
            return _unreadable ? null : value;
        }

        /// <param name="known">False if the text has ended or contains an invalid word.</param>
        private object? ReadValue(out bool known)
        {
            known = true;
            var c = Peek();
            // Each level of nesting uses more of the stack, and a stack overflow would end the
            // process because it cannot be caught. Very deep text is therefore given up while
            // there is still room.
            if (c is '{' or '[' && !RuntimeHelpers.TryEnsureSufficientExecutionStack())
            {
                GiveUp();
                return null;
            }
            switch (c)
            {
                case '{':
                    return ReadObject();
                case '[':
                    return ReadArray();
                case '"':
                    return ReadString();
                case '-' or (>= '0' and <= '9'):
                    // Every number becomes a double, so whole numbers are exact only up to 2^53.
                    // The invariant culture makes "1.5e3" 1500 on any device. A word that starts
                    // like a number but does not parse, such as "1-2", gives 0.
                    return double.TryParse(ReadWord(), NumberStyles.Any, CultureInfo.InvariantCulture, out var number) ? number : 0.0;
                case ',' or ':' or ']' or '}':
                    // Steps over the stray character. ReadArray would otherwise meet the same one
                    // again, for example in "[:]", and never end.
                    _at++;
                    return null;
            }
            switch (ReadWord())
            {
                case "true":
                    return true;
                case "false":
                    return false;
                case "null":
                    return null;
            }
            // Null alone is not enough here, since it is also a valid value. ReadArray needs the
            // flag to stop at the end of the text instead of adding nulls forever.
            known = false;
            return null;
        }

        private OrderedDictionary<string, object?>? ReadObject()
        {
            var map = new OrderedDictionary<string, object?>();
            _at++;
            while (true)
            {
                switch (Peek())
                {
                    case ',':
                        // Commas are merely skipped, so a trailing or doubled one adds no entry.
                        _at++;
                        continue;
                    case '}':
                        _at++;
                        return map;
                    case '"':
                        break;
                    default:
                        return null;
                }
                var key = ReadString();
                if (Peek() != ':')
                    return null;
                _at++;
                // A repeated key takes the last value but keeps its first position:
                // {"a":1,"b":2,"a":3} gives a = 3, then b = 2.
                map[key] = ReadValue(out _);
            }
        }

        private List<object?>? ReadArray()
        {
            var list = new List<object?>();
            _at++;
            while (true)
            {
                switch (Peek())
                {
                    case ',':
                        _at++;
                        continue;
                    case ']':
                        _at++;
                        return list;
                }
                var item = ReadValue(out var known);
                if (!known)
                    return null;
                list.Add(item);
            }
        }

        private string ReadString()
        {
            // Skips the opening quote. Text without escapes is then cut out in one piece: for "ab"
            // at position 0, start is 1 and the loop stops at 3, so the slice is 1..3 and _at
            // moves on to 4, behind the closing quote.
            var start = ++_at;
            while (_at < text.Length && text[_at] is not ('"' or '\\'))
                _at++;
            if (_at < text.Length && text[_at] == '"')
                return text[start.._at++];

            // Starts with the part before the first backslash, which has already been scanned.
            var value = new StringBuilder(text, start, _at - start, Math.Max(16, _at - start));
            while (_at < text.Length)
            {
                var c = text[_at++];
                if (c == '"')
                    break;
                if (c != '\\')
                    value.Append(c);
                else if (_at < text.Length)
                    ReadEscape(value);
            }
            return value.ToString();
        }

        private void ReadEscape(StringBuilder value)
        {
            // The caller has checked that a character follows the backslash. An escape not listed
            // below adds nothing.
            var c = text[_at++];
            switch (c)
            {
                case '"' or '\\' or '/':
                    value.Append(c);
                    break;
                case 'b':
                    value.Append('\b');
                    break;
                case 'f':
                    value.Append('\f');
                    break;
                case 'n':
                    value.Append('\n');
                    break;
                case 'r':
                    value.Append('\r');
                    break;
                case 't':
                    value.Append('\t');
                    break;
                case 'u':
                    if (
                        _at + 4 <= text.Length
                        && ushort.TryParse(text.AsSpan(_at, 4), NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out var code)
                    )
                    {
                        value.Append((char)code);
                        _at += 4;
                    }
                    else
                    {
                        GiveUp();
                    }

                    break;
            }
        }

        private string ReadWord()
        {
            var start = _at;
            while (_at < text.Length && !char.IsWhiteSpace(text[_at]) && text[_at] is not (',' or ':' or '[' or ']' or '{' or '}' or '"'))
                _at++;
            return text[start.._at];
        }

        private char Peek()
        {
            while (_at < text.Length && char.IsWhiteSpace(text[_at]))
                _at++;
            return _at < text.Length ? text[_at] : End;
        }

        /// <summary>Stops reading. The whole text counts as invalid.</summary>
        private void GiveUp()
        {
            // Moving to the end makes all enclosing loops stop, and the flag makes ReadText drop
            // whatever they return.
            _unreadable = true;
            _at = text.Length;
        }
    }
}
