/*
 * Fills the locked message with the level set in the config each time the popup shows, before the
 * base class's own show step runs.
 */
namespace Velmora;

[Screen("Popups")]
public sealed class TournamentUnavailablePopup : AFeatureUnavailablePopup
{
    [Inject]
    private readonly Config _config = null!;

    protected override void OnShow()
    {
        _lockedMessage.Text = $"Reach level {_config.iqToUnlockTournaments} to unlock";
        base.OnShow();
    }

    [Template]
    private static Node Build() => Build<TournamentUnavailablePopup>("icons/trophy", "Tournaments", "", "Keep playing");
}
