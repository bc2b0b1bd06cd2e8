namespace Velmora.Server;

/// <summary>The groups that a test launcher can put itself into.</summary>
internal static class Experiments
{
    public const string CallName = "callback_retrieveAppData";

    public static readonly object[] Running =
    [
        new { key = "HomePageSwap", groups = new[] { "Swap" } },
        new { key = "SoloPlaySurfacing", groups = new[] { "Limited" } },
    ];
}
