/*
 * Converts between Gender and one-letter codes. Reading ignores case, and null, "N" or an unknown
 * text gives Unknown, which is written as "N".
 */
namespace Velmora;

public static class GenderUtilities
{
    public static string ToRLGender(this Gender gender) =>
        gender switch
        {
            Gender.Male => "M",
            Gender.Female => "F",
            _ => "N",
        };

    public static Gender GenderFromRLGender(string? text) =>
        text?.ToUpperInvariant() switch
        {
            "M" => Gender.Male,
            "F" => Gender.Female,
            _ => Gender.Unknown,
        };
}
