namespace Velmora;

public static class OutsideLinks
{
    /// <summary>Opens an address in the browser; where the system opens none, the player can read it.</summary>
    public static void Open(this ILinks links, string address, SignalBus signals, string please = "Please open it in your browser:")
    {
        if (!links.Open(address))
            signals.Fire(new AlertSignal($"{please}\n{Label.Literal(address)}") { Mood = Mood.Calm });
    }
}
