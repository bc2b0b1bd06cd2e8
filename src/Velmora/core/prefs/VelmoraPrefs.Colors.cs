namespace Velmora;

public static partial class VelmoraPrefs
{
    public const string hexRed = "ff6d63";
    public const string hexGreen = "00CB72";
    public const string hexOrange = "FFAF58";
    public const string hexBlue = "405dbc";
    public const string hexYellow = "ffaf59";
    public const string hexDarkGrey = "333333";
    public const string hexMidGrey = "808080";
    public const string hexLightGrey = "cccccc";
    public const string hexPurple = "808fff";

    public static readonly Rgba colorRed = hexToColor(hexRed);
    public static readonly Rgba colorGreen = hexToColor(hexGreen);
    public static readonly Rgba colorOrange = hexToColor(hexOrange);
    public static readonly Rgba colorBlue = hexToColor(hexBlue);
    public static readonly Rgba colorYellow = hexToColor(hexYellow);
    public static readonly Rgba colorDarkGrey = hexToColor(hexDarkGrey);
    public static readonly Rgba colorMidGrey = hexToColor(hexMidGrey);
    public static readonly Rgba colorLightGrey = hexToColor(hexLightGrey);
    public static readonly Rgba colorPurple = hexToColor(hexPurple);

    /// <summary>The colour palette of the app.</summary>
    public static readonly string[] ZWcolors =
    [
        "9a8fd4",
        "8477ca",
        "6657bb",
        "5143ab",
        "8ca2dd",
        "748ed5",
        "5372c9",
        "405dbc",
        "afbbff",
        "9dadff",
        "8496ff",
        "6f82ff",
        "77d5e4",
        "59ccde",
        "36bdd4",
        "27aec8",
        "72adb8",
        "539ca8",
        "358a99",
        "308291",
        "9cd1db",
        "87c7d4",
        "6ab7c7",
        "55a6b9",
        "9ad8c1",
        "84cfb4",
        "66c19f",
        "51b38c",
        "ba8cdd",
        "ab74d5",
        "9453c9",
        "8040bc",
        "e6aeef",
        "e09ceb",
        "d783e5",
        "cd6ede",
        "ffada6",
        "ff9c93",
        "ff8278",
        "ff6d63",
        "b8acbe",
        "a99bb0",
        "92819a",
        "887690",
        "f2cdca",
        "efc2be",
        "eab0ac",
        "e49f9a",
        "ffc3a8",
        "ffb695",
        "ffa27a",
        "ff8f65",
        "ffd298",
        "ffc882",
        "ffb864",
        "ffaf59",
        "e6e6e6",
        "cccccc",
        "999999",
        "808080",
        "bbb3ff",
        "8e80ff",
        "7767ff",
        "c0f3ff",
        "8de9ff",
        "74e4ff",
        "dfc2ff",
        "c48fff",
        "b675ff",
        "e5b0fe",
        "d67bff",
        "ce62ff",
        "f0a6fd",
        "ea80fc",
        "e46dfb",
        "febcea",
        "ff9ae0",
        "ff80d7",
        "c5ffe6",
        "92ffd1",
        "79ffc6",
        "ffe0d6",
        "ffd3c5",
        "ffc8b8",
    ];

    /// <summary>
    /// Range over which <see cref="ZWcolorArray"/> spreads its colours. It exceeds the palette a little, so the last colours
    /// start again at the beginning.
    /// </summary>
    public const int ZWcolorCount1 = 86;

    /// <summary>Parses a hex colour. Grey if the text is invalid.</summary>
    public static Rgba hexToColor(string hex) => Rgba.Parse("#" + hex + "FF", new Rgba(0.5f, 0.5f, 0.5f));

    /// <summary>A colour of the palette. If a range is given, the index is first scaled from it to the whole palette.</summary>
    public static Rgba ZWcolor(int index, int indexRange = -1)
    {
        if (indexRange > 0 && indexRange < ZWcolors.Length)
            index = (int)((float)index * ZWcolors.Length / indexRange);
        return hexToColor(ZWcolors[index % ZWcolors.Length]);
    }

    public static Rgba[] ZWcolorArray(int count) => [.. Enumerable.Range(0, count).Select(i => ZWcolor(i * ZWcolorCount1 / count))];

    /// <summary>A random colour, or the one at the position <c>k</c> from 0 to 1.</summary>
    public static Rgba randomColor(float k = -1) =>
        ZWcolor(k < 0 ? Random.Shared.Next(ZWcolors.Length) : (int)(Math.Min(k, 1) * ZWcolors.Length));
}
