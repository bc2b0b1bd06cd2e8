/*
 * Explains why a tournament is locked: the caller passes the text to Init after opening, and Build
 * enables rich text so bold tags work.
 */
namespace Velmora;

/// <summary>Tells which level is needed for a tournament.</summary>
[Screen("Tournaments")]
public sealed class TournamentLockedPopup : AFeatureUnavailablePopup
{
    public void Init(string message) => _lockedMessage.Text = message;

    [Template]
    private static Node Build()
    {
        var popup = Build<TournamentLockedPopup>("icons/lock", "Not yet", "", "Keep playing");
        popup.Get<TournamentLockedPopup>()!._lockedMessage.Rich = true;
        return popup;
    }
}
