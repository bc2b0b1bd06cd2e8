namespace Velmora;

/// <summary>The name of the button on the same node for analytics. It sends nothing itself.</summary>
public sealed class TrackClick : Component
{
    private const double CLICK_COOLDOWN = 1;

    private double _nextClickTime;

    public string eventName { get; set; } = "";
    public string location { get; set; } = "";

    /// <summary>Counts clicks within the cooldown as one.</summary>
    public bool _forceSingleClick { get; set; } = true;

    protected override void OnCreate() =>
        Node.Get<ClickReaction>()!.Clicked += () =>
        {
            if (_forceSingleClick && App.Clock.RawTime < _nextClickTime)
                return;
            _nextClickTime = App.Clock.RawTime + CLICK_COOLDOWN;
        };
}
