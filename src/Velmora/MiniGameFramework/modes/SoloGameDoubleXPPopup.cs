/*
 * Offers two ways to take the XP of a practice round: claim it as it is, or watch a video first to
 * double it. Either button goes through Once, which locks both, and ends in OnPracticeSubmitted,
 * which settles the amount before the base class animates it and closes the popup.
 */
using Material.Icons;

namespace Velmora;

/// <summary>The result of a practice round. The player can double the XP by watching a video.</summary>
[Screen("Practice")]
public sealed class SoloGameDoubleXPPopup : RoundResultPopup
{
    private RaisedButton doubleXPButton = null!,
        claimDefaultButton = null!;

    public SoloGameDoubleXPPopup() => overlayType = OverlayTypes.block;

    /// <summary>The first round ever has its own result popup.</summary>
    public override bool shouldShow => base.shouldShow && RoundsPlayed > 1;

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
        // Locks before answering, because the video reports back later and a second tap meanwhile
        // would award the XP again. ResetVisuals unlocks the buttons.
        doubleXPButton.Interactable = claimDefaultButton.Interactable = false;
        answer();
    }

    public void OnClick_WatchVideoClaim() =>
        _signalBus.Fire(
            new RewardedVideoSignal
            {
                from = "DoubleSoloReward",
                placement = "soloplay_double",
                adClosedCallback = reward => OnPracticeSubmitted(reward > 0),
            }
        );

    public void OnPracticeSubmitted(bool doubleXP)
    {
        // With 40 XP, a reward above 0 makes it 80, while a reward of 0 leaves 40. The doubling
        // must come before AwardXp, which reads _xpAwarded.
        if (doubleXP && _xpAwarded > 0)
        {
            _xpAwarded *= 2;
            ShowXp();
            xpLBL.Node.PunchScale(0.3f, 0.5f, 2, 0.5f);
        }
        AwardXp();
    }

    [Template]
    private static Node Build()
    {
        var popup = Build<SoloGameDoubleXPPopup>(208, out var buttons);
        popup.doubleXPButton = buttons.AddButton("Double it", ButtonKind.Primary, 0, 0, 554, 96, MaterialIconKind.PlayBox);
        popup.claimDefaultButton = buttons.AddButton("Claim", ButtonKind.Secondary, 0, 120, 554, 88);
        return popup.Node;
    }
}
