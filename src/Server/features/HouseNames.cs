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

    public static bool IsIn(string name) => Own.Any(Look(name).Contains);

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
