/*
 * Forwards every colour, time format, title-casing and hex conversion to VelmoraPrefs and keeps no
 * values of its own, so a change there reaches the minigames too. The colours are properties, read
 * again on each access.
 */
namespace Velmora;

/// <summary>Formats times and names for the minigames and lists their named colours. All match the rest of the app.</summary>
public static class FrameworkPrefs
{
    public static Rgba colorRed => VelmoraPrefs.colorRed;
    public static Rgba colorGreen => VelmoraPrefs.colorGreen;
    public static Rgba colorOrange => VelmoraPrefs.colorOrange;
    public static Rgba colorBlue => VelmoraPrefs.colorBlue;
    public static Rgba colorYellow => VelmoraPrefs.colorYellow;
    public static Rgba colorDarkGrey => VelmoraPrefs.colorDarkGrey;
    public static Rgba colorMidGrey => VelmoraPrefs.colorMidGrey;
    public static Rgba colorLightGrey => VelmoraPrefs.colorLightGrey;
    public static Rgba colorPurple => VelmoraPrefs.colorPurple;

    public static string FormattedMilliSeconds(int totalMS) => VelmoraPrefs.FormattedMilliSeconds(totalMS);

    /// <summary>
    /// The argument's type picks the overload, and each passes its type on unchanged, so 1500.5f
    /// arrives with its fraction.
    /// </summary>
    public static string FormattedMilliSeconds(float totalMS) => VelmoraPrefs.FormattedMilliSeconds(totalMS);

    public static string ToTitleCase(string text) => VelmoraPrefs.ToTitleCase(text);

    public static Rgba hexToColor(string hexColor) => VelmoraPrefs.hexToColor(hexColor);
}
