namespace Velmora;

/// <summary>Enters a tournament: charges the price and opens its first game.</summary>
[Service(InMainScene = true)]
public sealed class TournamentEntrance(TournamentManager tournaments, CurrencyGateWidget currencyGate, Lazy<DisplayManager> displayManager)
{
    /// <param name="button">The price rises from this button.</param>
    /// <param name="entered">Runs after the player has entered. After a failure the player is told why.</param>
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
