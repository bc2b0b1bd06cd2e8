using System.Diagnostics;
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
    private static readonly Dictionary<int, SKTypeface?> Others = [];
    private static readonly Lazy<List<string>> SystemFiles = new(FindSystemFiles);
    private static readonly List<SKFont> SystemFaces = [];
    private static int _nextFile;

    private static readonly TimeSpan UntilAppStands = TimeSpan.FromSeconds(5),
        SearchInFrame = TimeSpan.FromSeconds(0.1);
    private static readonly HashSet<SKFont> Useful = [];
    private static readonly Stopwatch Search = new();
    private static long _frame;

    /// <summary>
    /// Skia looks through all fonts of the system before it draws anything. On another thread that can begin early. Once the app stands, the
    /// files are opened too: a letter that few fonts have would wait for them.
    /// </summary>
    public static async Task Warm()
    {
        await Task.Run(static () => SKTypeface.Default).ConfigureAwait(false);
        await Task.Delay(UntilAppStands).ConfigureAwait(false);
        for (var i = 0; SystemFace(i) != null; i++) { }
    }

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

    // All are asked for a character that none has, and somebody may write thousands: the window would stand still meanwhile.
    private static SKTypeface? FindOnSystem(int character)
    {
        if (_frame != App.Clock.Frame)
        {
            _frame = App.Clock.Frame;
            Search.Reset();
        }
        Search.Start();
        try
        {
            for (var i = 0; Search.Elapsed < SearchInFrame; i++)
            {
                var font = SystemFace(i);
                if (font?.ContainsGlyph(character) == false)
                    continue;
                if (font != null)
                    Useful.Add(font);
                return Others[character] = font?.Typeface;
            }
        }
        finally
        {
            Search.Stop();
        }
        // Until the next frame only those are asked that have helped before.
        return Useful.FirstOrDefault(font => font.ContainsGlyph(character))?.Typeface;
    }

    // Font files are opened one by one until a face has the character; most machines have it in the first few.
    private static SKFont? SystemFace(int index)
    {
        lock (SystemFaces)
        {
            while (index >= SystemFaces.Count && _nextFile < SystemFiles.Value.Count)
            {
                if (SKTypeface.FromFile(SystemFiles.Value[_nextFile++]) is { } face)
                    SystemFaces.Add(new SKFont(face));
            }
            return index < SystemFaces.Count ? SystemFaces[index] : null;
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
