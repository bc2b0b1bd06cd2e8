using Material.Icons;

namespace Velmora;

/// <summary>The result of a practice round. A video doubles its XP.</summary>
[Screen("Practice")]
public sealed class SoloGameDoubleXPPopup : RoundResultPopup
{
    private const string Placement = "soloplay_double";

    [Inject] private readonly MiniGameManager _miniGameManager = null!;

    private Slab doubleXPButton = null!, claimDefaultButton = null!;
    private string _roundId = "";

    public SoloGameDoubleXPPopup() => overlayType = OverlayTypes.block;

    /// <summary>The very first round has a result of its own.</summary>
    public override bool shouldShow => base.shouldShow && RoundsPlayed > 1;

    public override void Show(GameRound round)
    {
        base.Show(round);
        _roundId = round.RoundId;
    }

    protected override void ResetVisuals()
    {
        base.ResetVisuals();
        doubleXPButton.Interactable = claimDefaultButton.Interactable = true;
    }

    protected override void OnStart()
    {
        base.OnStart();
        doubleXPButton.Clicked += () => Once(OnClick_WatchVideoClaim);
        claimDefaultButton.Clicked += () => Once(() => OnPracticeSubmitted(false));
    }

    private void Once(Action answer)
    {
        doubleXPButton.Interactable = claimDefaultButton.Interactable = false;
        answer();
    }

    public void OnClick_WatchVideoClaim() => _signalBus.Fire(new RewardedVideoSignal
    {
        from = "DoubleSoloReward",
        placement = Placement,
        adClosedCallback = reward => OnPracticeSubmitted(reward > 0),
    });

    public void OnPracticeSubmitted(bool doubleXP)
    {
        if (doubleXP && _xpAwarded > 0)
        {
            _miniGameManager.DoubleXP(_roundId, Placement);
            _xpAwarded *= 2;
            ShowXp();
            xpLBL.Node.PunchScale(0.3f, 0.5f, 2, 0.5f);
        }
        AwardXp();
    }

    [Template("Injected/Panels/Practice/SoloGameDoubleXPPopup")]
    private static Node Build()
    {
        var popup = Build<SoloGameDoubleXPPopup>(266, out var card);
        popup.doubleXPButton = card.AddSlab("Double it", SlabKind.Primary, 48, 664, 554, 96, MaterialIconKind.PlayBox);
        popup.claimDefaultButton = card.AddSlab("Claim", SlabKind.Secondary, 48, 786, 554, 80);
        return popup.Node;
    }
}
