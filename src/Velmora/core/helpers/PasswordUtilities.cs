namespace Velmora;

public static class PasswordUtilities
{
    public const int MinimumPasswordLength = 8;
    public const char PaddingChar = '0';

    /// <summary>The form that the server knows: shorter passwords are stored padded, so every sign-in must pad them alike.</summary>
    public static string SafePassword(string password) => password.PadRight(MinimumPasswordLength, PaddingChar);

    public static bool IsValidPassword(string password) => password.Length >= MinimumPasswordLength;
}
