/*
 * Leads to the tournaments, or explains why they are closed. The card stays in the row below the
 * required level and shows a lock instead.
 */
namespace Velmora;

/// <summary>Opens the tournaments. Locked until the player's level is high enough.</summary>
public sealed class TournamentCarouselCard : ActivityCarouselCard
{
    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly Config _config = null!;

    private Node _lockedIcon = null!;

    private bool Locked => _localUser.iq < _config.iqToUnlockTournaments;

    protected override void OnShow()
    {
        ShowLock();
        // The subscription ends when the card is hidden, so it is made again on every show, after
        // the lock is set for the present level.
        _signalBus.Subscribe<LocalUserLevelUpSignal>(ShowLock).In(UntilHidden);
    }

    private void ShowLock() => _lockedIcon.On = Locked;

    protected override void Act()
    {
        // Reads the level at the tap and does not depend on the icon. Reaching the configured
        // level exactly unlocks.
        if (Locked)
            _displayManager.OpenPopup<TournamentUnavailablePopup>();
        else
            _displayManager.SetRootPanelGeneric<TournamentListPanel>();
    }

    public static TournamentCarouselCard On(Node parent)
    {
        var card = Build<TournamentCarouselCard>(parent, Pair.Tournaments, "#8A2470", "Win the\ntrophy", "Tournaments", "Join");
        Sway(card.Face.Sprite("icons/trophy", 232, 34, 196, 196).Node, -6);
        card._lockedIcon = card.Face.Sprite("icons/lock", 344, 158, 92, 92).Node;
        return card;
    }
}
