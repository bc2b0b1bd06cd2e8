using System.Collections.Concurrent;
using System.Text;
using SkiaSharp;

namespace Engine;

/// <summary>The faces that come with the engine.</summary>
public enum Face
{
    Medium,
    SemiBold,
    Bold,
    ExtraBold,
    CondensedBold,
    CondensedExtraBold,
}

/// <summary>Loads faces and finds others on the system for characters that ours lack.</summary>
public static class Fonts
{
    private static readonly string[] Files =
    [
        "OpenSans-Medium",
        "OpenSans-SemiBold",
        "OpenSans-Bold",
        "OpenSans-ExtraBold",
        "OpenSans_Condensed-Bold",
        "OpenSans_Condensed-ExtraBold",
    ];

    private static readonly SKTypeface?[] Loaded = new SKTypeface?[Files.Length];
    private static readonly ConcurrentDictionary<int, SKTypeface?> Others = new();
    private static readonly Lazy<List<string>> SystemFiles = new(FindSystemFiles);
    private static readonly List<SKFont> SystemFaces = [];
    private static int _nextFile;

    /// <summary>All are asked for a character that none has, and somebody may write thousands: the window would stand still meanwhile.</summary>
    private const int MostInVain = 100;
    private static readonly HashSet<SKFont> Useful = [];
    private static (long Frame, int InVain) _looked;

    /// <summary>Skia looks through all fonts of the system before it draws anything. On another thread that can begin early.</summary>
    public static Task Warm() => Task.Run(static () => SKTypeface.Default);

    public static SKTypeface Get(Face face)
    {
        if (Loaded[(int)face] is { } known)
            return known;
        var path = Path.Combine(AppContext.BaseDirectory, "fonts", Files[(int)face] + ".ttf");
        var typeface = File.Exists(path) ? SKTypeface.FromFile(path) : null;
        if (typeface == null)
            Log.Warn($"The font '{Files[(int)face]}' is missing; a plain one is used");
        return Loaded[(int)face] = typeface ?? SKTypeface.Default;
    }

    /// <summary>A face that has the character: the wanted one, else the first of the system's that does.</summary>
    public static SKTypeface? For(Rune rune, SKTypeface wanted) =>
        rune.Value < 0x250 || Directions.Encloses(rune) || TextLayout.FontFor(wanted, 64).ContainsGlyph(rune.Value) ? wanted
        : Others.TryGetValue(rune.Value, out var other) ? other
        : FindOnSystem(rune.Value);

    private static SKTypeface? FindOnSystem(int character)
    {
        lock (SystemFaces)
        {
            if (_looked.Frame != App.Clock.Frame)
                _looked = (App.Clock.Frame, 0);
            // After that only those that have helped before, until the next frame.
            var all = _looked.InVain < MostInVain;
            var font = (all ? SystemFaces.Concat(MoreFaces()) : Useful).FirstOrDefault(font => font.ContainsGlyph(character));
            if (font != null)
                Useful.Add(font);
            else
                _looked.InVain++;
            return font != null || all ? Others[character] = font?.Typeface : null;
        }
    }

    // Font files are opened one by one until a face has the character; most machines have it in the first few.
    private static IEnumerable<SKFont> MoreFaces()
    {
        while (_nextFile < SystemFiles.Value.Count)
        {
            if (SKTypeface.FromFile(SystemFiles.Value[_nextFile++]) is not { } face)
                continue;
            var font = new SKFont(face);
            SystemFaces.Add(font);
            yield return font;
        }
    }

    // Plain cuts are asked before these.
    private static readonly string[] Styled = ["Bold", "Italic", "Oblique", "Light", "Thin", "Black", "Condensed", "Mono", "Serif"];

    private static List<string> FindSystemFiles()
    {
        var home = Environment.GetFolderPath(Environment.SpecialFolder.UserProfile);
        string[] folders =
        [
            "/usr/share/fonts",
            "/usr/local/share/fonts",
            Path.Combine(home, ".local/share/fonts"),
            Path.Combine(home, ".fonts"),
            "/System/Library/Fonts",
            "/Library/Fonts",
            Environment.GetFolderPath(Environment.SpecialFolder.Fonts),
        ];
        var options = new EnumerationOptions { RecurseSubdirectories = true, IgnoreInaccessible = true };
        return folders
            .Where(Directory.Exists)
            .SelectMany(folder => Directory.EnumerateFiles(folder, "*", options))
            .Where(file => Path.GetExtension(file).ToLowerInvariant() is ".ttf" or ".otf" or ".ttc")
            // Emoji and the wide collections first: they answer most questions.
            .OrderByDescending(file => file.Contains("Emoji") || file.Contains("CJK"))
            .ThenBy(file => Styled.Any(Path.GetFileName(file).Contains))
            .ThenBy(file => file, StringComparer.Ordinal)
            .Distinct()
            .ToList();
    }
}
