using System.Text;

namespace Velmora.Server;

/// <summary>Names may be the same, but whoever reads like the fair itself would speak for it.</summary>
internal static class HouseNames
{
    /// <summary>Each letter of the house's names with those of all alphabets that look like it.</summary>
    private static readonly string[] LookAlikes =
    [
        "aаαɑᴀ",
        "eеεᴇɇ",
        "gɡɢցǥ",
        "iіιıɪɨlʟłӏǀ1|",
        "mмᴍΜ",
        "nпηɴոΝ",
        "oоοօᴏø0",
        "rгʀɍ",
        "sѕꜱ",
        "vνѵᴠ",
        "zᴢƶΖ",
    ];

    private static readonly string[] Own = [Look(House.Maker), Look(nameof(Velmora)), Look("ZingGames")];

    /// <summary>It may be spaced out, but not begin in the middle of one word and go on in the next: Marivel Morales is somebody.</summary>
    public static bool IsIn(string name) =>
        name.Split((char[]?)null).Any(word => Own.Any(Look(word).Contains))
        || Enumerable
            .Range(0, name.Length)
            .Where(i => i == 0 || char.IsUpper(name[i]) || !char.IsLetter(name[i - 1]) && !char.IsLowSurrogate(name[i]))
            .Any(i => Own.Any(own => Look(name[i..]).StartsWith(own, StringComparison.Ordinal)));

    /// <summary>What is left of a name for whoever glances at it: no accents, and nothing between the letters.</summary>
    private static string Look(string name) =>
        string.Concat(
                name.Normalize(NormalizationForm.FormKD)
                    .Select(letter =>
                        Array.Find(LookAlikes, alike => alike.Contains(letter) || alike.Contains(char.ToLowerInvariant(letter)))?[0]
                    )
            )
            .Replace("rn", "m");
}
