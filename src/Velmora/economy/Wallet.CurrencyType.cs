/*
 * Names the currencies; Wallet also uses these names as keys for stored and server balances.
 */
namespace Velmora;

public partial class Wallet
{
    public enum CurrencyType
    {
        ERROR,
        Coins,
        Lives,
        Hints,
        Freezes,
        Xp,
        Gems,
        ReplayToken,
    }
}
