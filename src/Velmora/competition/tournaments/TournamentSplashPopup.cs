/*
 * Explains tournaments in a popup, by passing an icon, a title, a text and a button label to
 * Build.
 */
namespace Velmora;

[Screen("Tournaments")]
public sealed class TournamentSplashPopup : AFeatureUnavailablePopup
{
    [Template]
    private static Node Build() =>
        Build<TournamentSplashPopup>(
            "icons/trophy",
            "Tournaments",
            "Everybody plays the same games. The best total wins the trophy.",
            "Got it"
        );
}
