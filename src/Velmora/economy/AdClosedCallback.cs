namespace Velmora;

public partial class AdManager
{
    /// <summary>Called after a rewarded video: above 0 when the reward was earned, 0 when not.</summary>
    public delegate void AdClosedCallback(int reward);
}
