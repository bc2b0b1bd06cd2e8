namespace Velmora;

/// <summary>The one way into a tournament: pays for it and leads to its first game.</summary>
[Service(InMainScene = true)]
public sealed class TournamentEntrance(TournamentManager tournaments, CurrencyGateWidget currencyGate, Lazy<DisplayManager> displayManager)
{
    /// <param name="button">The cost is seen rising from it.</param>
    /// <param name="entered">Runs when it has worked. When it has not, the player was told why.</param>
    public void Enter(ITournamentDescriptor? offer, RaisedButton button, Action? entered = null)
    {
        if (offer == null)
            return;
        var cost = offer.coinCostForLocalPlayerToEnter;
        currencyGate.CheckOnly(
            Wallet.Coins,
            cost,
            promptPurchase: true,
            allowStorePanel: true,
            async covered =>
            {
                if (!covered || !await tournaments.EnterTournament(offer.descriptorId))
                    return;
                entered?.Invoke();
                currencyGate.ShowPaid(Wallet.Coins, cost, button.Node);
                displayManager.Value.SwapGeneric<TournamentUpNextPanel>().RepresentedEntry = tournaments.currentEntry;
            },
            TournamentManager.PurchaseOf(offer.descriptorId)
        );
    }
}
