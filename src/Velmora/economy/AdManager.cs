namespace Velmora;

/// <summary>Decides when an advertisement is due between two screens. None is shown on the desktop.</summary>
public partial class AdManager
{
    /// <summary>True when an advertisement opens now; the change of screens is repeated when it has closed.</summary>
    public bool showInterstitialIfNeeded(Action retry) => false;
}
