namespace Velmora;

public static class OutsideLinks
{
    /// <summary>Opens an address in the browser. When that fails, an alert shows the address.</summary>
    public static void Open(this ILinks links, string address, SignalBus signals, string please = "Please open it in your browser:")
    {
        if (!links.Open(address))
            signals.Fire(new AlertSignal($"{please}\n{Label.Literal(address)}") { Mood = Mood.Calm });
    }
}
