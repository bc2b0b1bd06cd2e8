using System.Diagnostics;
using System.Text;
using SkiaSharp;

namespace Engine;

/// <summary>The fonts that come with the engine.</summary>
public enum Face
{
    Medium,
    SemiBold,
    Bold,
    ExtraBold,
    CondensedBold,
    CondensedExtraBold,
}

/// <summary>Loads the engine's fonts, and finds system fonts for characters that these lack.</summary>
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
    /// Prepares the fonts on another thread, because Skia searches all system fonts before it draws the first text. The font
    /// files are opened some seconds later, when the app has started, so that rare characters do not have to wait for them.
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

    /// <summary>
    /// A font that has the character: the wanted one, or the first system font with it. Null when none was found.
    /// </summary>
    public static SKTypeface? For(Rune rune, SKTypeface wanted) =>
        rune.Value < 0x250 || Directions.Encloses(rune) || TextLayout.FontFor(wanted, 64).ContainsGlyph(rune.Value) ? wanted
        : Others.TryGetValue(rune.Value, out var other) ? other
        : FindOnSystem(rune.Value);

    // A character that no font has makes us search all of them, and a text may contain thousands. The time limit per frame
    // keeps the window from freezing.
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
        // No time is left in this frame, so try only the fonts that had other missing characters.
        return Useful.FirstOrDefault(font => font.ContainsGlyph(character))?.Typeface;
    }

    // Opens the font files one by one. On most machines one of the first has the character.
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

    // Plain fonts are tried before those with these words in their names.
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
            // Emoji and the large Asian fonts first: they have most of the missing characters.
            .OrderByDescending(file => file.Contains("Emoji") || file.Contains("CJK"))
            .ThenBy(file => Styled.Any(Path.GetFileName(file).Contains))
            .ThenBy(file => file, StringComparer.Ordinal)
            .Distinct()
            .ToList();
    }
}
