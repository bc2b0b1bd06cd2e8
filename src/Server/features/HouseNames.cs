using System.Text;

namespace Velmora.Server;

/// <summary>Names may be the same, but whoever reads like the fair itself or one of its robots would speak for them.</summary>
internal static class HouseNames
{
    /// <summary>Each letter of the house's names with those of all alphabets that look like it, in capitals or not.</summary>
    private static readonly string[] LookAlikes =
    [
        "aаαɑᴀАΑ",
        "bвьβʙВΒ",
        "cсϲᴄСϹ",
        "dԁᴅ",
        "eеεᴇЕΕ",
        "gɡɢց",
        "iіιıɪІΙlʟӏǀӀ1|",
        "kкκᴋКΚ",
        "mмᴍМΜ",
        "nпηɴոΝ",
        "oоοօᴏОΟ0",
        "pрρᴘРΡ",
        "rгʀ",
        "sѕꜱЅ",
        "tтτᴛТΤ",
        "uυսᴜ",
        "vνѵᴠѴ",
        "wԝᴡԜ",
        "yуγʏУΥ",
        "zᴢΖ",
    ];

    public static bool Has(Database database, string name)
    {
        var look = Look(name);
        return database
            .All("SELECT name FROM robot CROSS JOIN player ON player.id = robot.player", r => r.GetString(0))
            .Append(House.Maker)
            .Append(nameof(Velmora))
            .Any(own => Look(own) == look);
    }

    /// <summary>What is left of a name for whoever glances at it: letters without accents, nothing between them.</summary>
    private static string Look(string name)
    {
        var look = new StringBuilder();
        foreach (var rune in name.Normalize(NormalizationForm.FormKD).EnumerateRunes().Where(Texts.IsVisible))
        {
            var (letter, small) = (rune.ToString(), Rune.ToLowerInvariant(rune).ToString());
            if (Array.Find(LookAlikes, letters => letters.Contains(letter) || letters.Contains(small)) is { } alike)
                look.Append(alike[0]);
            else if (Rune.IsLetterOrDigit(rune))
                look.Append(small);
        }
        return look.Replace("rn", "m").Replace("vv", "w").ToString();
    }
}
