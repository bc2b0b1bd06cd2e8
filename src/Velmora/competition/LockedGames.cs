namespace Velmora;

/// <summary>Handles taps on games that the leagues have not unlocked yet.</summary>
public static class LockedGames
{
    /// <summary>Tells how to unlock the game and offers to open the leagues.</summary>
    public static void OfferLeagues(this DisplayManager display, ILeagues leagues, SignalBus signals) =>
        signals.Fire(
            new QueryAlertSignal(
                "This game unlocks in Leagues",
                "Go",
                "",
                answer =>
                {
                    if (answer != 0)
                        return;
                    if (leagues.areUnlocked)
                        display.SetRootPanelGeneric<LeaguesMainPanel>();
                    else
                        display.OpenPopup<LeaguesSplashPopup>();
                },
                popup => popup.SetDismissable()
            )
        );
}
