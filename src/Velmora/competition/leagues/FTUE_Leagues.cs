namespace Velmora;

/// <summary>Points to the leagues once they are unlocked, until the player has visited them.</summary>
public sealed class FTUE_Leagues : GuidedStep
{
    private const int ExperiencedLevel = 10;

    [Inject]
    private readonly Leagues _leagues = null!;

    private Node _button = null!;

    public FTUE_Leagues() => overlayType = OverlayTypes.FTUE_Leagues;

    public override bool shouldShow =>
        base.shouldShow && _leagues.areUnlocked && _localUser.iq < ExperiencedLevel && !_leagues.WereVisited && !WasPutOff;

    protected override void OnCreate()
    {
        base.OnCreate();
        Other.Clicked += PutOff;
    }

    // Celebrations go first. Without duels the button is hidden.
    protected override void OnFrame()
    {
        if (HasSpoken || !IsFree || _button.FindParent<OpacityGroup>() is { Alpha: < 1 })
            return;
        Say("The leagues are open!", "All you play counts there.", other: "Later");
        PointAt(_button, 62, -70);
    }

    public static void On(Node page, Node button) => On<FTUE_Leagues>(page)._button = button;
}
