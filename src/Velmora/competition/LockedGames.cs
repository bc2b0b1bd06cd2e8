namespace Velmora;

/// <summary>A tap on a game that the leagues still have to open.</summary>
public static class LockedGames
{
    /// <summary>Says so, and offers the way there.</summary>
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
