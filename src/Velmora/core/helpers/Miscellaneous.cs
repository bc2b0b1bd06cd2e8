namespace Velmora;

public static class Miscellaneous
{
    /// <summary>"hELLO" becomes "Hello".</summary>
    public static string Capitalize(string? text) => string.IsNullOrEmpty(text) ? "" : text.ToUpper()[0] + text.ToLower()[1..];
}
