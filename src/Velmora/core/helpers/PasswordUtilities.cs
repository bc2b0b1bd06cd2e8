namespace Velmora;

public static class PasswordUtilities
{
    public const int MinimumPasswordLength = 8;
    public const char PaddingChar = '0';

    /// <summary>Pads a short password to the minimum length. The server stores it in this form, so every sign-in must pad it too.</summary>
    public static string SafePassword(string password) => password.PadRight(MinimumPasswordLength, PaddingChar);

    public static bool IsValidPassword(string password) => password.Length >= MinimumPasswordLength;
}
