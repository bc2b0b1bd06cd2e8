/*
 * Shows the result of a round while RoundsPlayed is 1 and awards its XP on a press of the claim
 * button. SetMinigameResult stores the callback and shows the round; the click then runs that
 * callback before AwardXp.
 */
namespace Velmora;

/// <summary>The result of the player's very first round.</summary>
[Screen("Practice")]
public sealed class SoloGameXpPopup : RoundResultPopup
{
    private RaisedButton claimButton = null!;
    private Action? _submittedCallback;

    public SoloGameXpPopup() => overlayType = OverlayTypes.FTUE_GameCompleted1;

    public override bool shouldShow => base.shouldShow && RoundsPlayed == 1;

    /// <param name="claimed">Runs when the player claims the XP.</param>
    public void SetMinigameResult(GameRound gameRound, Action claimed)
    {
        _submittedCallback = claimed;
        Show(gameRound);
    }

    protected override void OnStart()
    {
        base.OnStart();
        claimButton.Clicked += OnPracticeSubmitted;
    }

    private void OnPracticeSubmitted()
    {
        // Disabled before anything else, so a second tap cannot claim again; ResetVisuals enables
        // it for the next showing.
        claimButton.Interactable = false;
        _submittedCallback?.Invoke();
        AwardXp();
    }

    protected override void ResetVisuals()
    {
        base.ResetVisuals();
        claimButton.Interactable = true;
        // Dropped so that a later showing cannot run the callback of an earlier round.
        _submittedCallback = null;
    }

    [Template]
    private static Node Build()
    {
        var popup = Build<SoloGameXpPopup>(96, out var buttons);
        popup.claimButton = buttons.AddButton("Claim", ButtonKind.Primary, 0, 0, 554, 96);
        return popup.Node;
    }
}
