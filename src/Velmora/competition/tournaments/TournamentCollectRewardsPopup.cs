/*
 * Reminds the player of unclaimed tournament prizes and leads to them. shouldShow lets the popup
 * appear only while the manager reports at least one. OnShow writes the count and starts the
 * trophy animation and the confetti, and OnHide removes the confetti. The button runs Collect,
 * which opens the leaderboard of the first completed room, where the prize itself is claimed.
 * Build creates the nodes and fills the fields that the other methods use.
 */
namespace Velmora;

/// <summary>Reminds the player to claim the prizes of finished tournaments.</summary>
[Screen("Tournaments")]
public sealed class TournamentCollectRewardsPopup : ConditionalPopup
{
    private const float LandTime = 0.3f;

    [Inject]
    private readonly TournamentManager _tournamentManager = null!;

    private Label _rewardCountLabel = null!;
    private RaisedButton _continueCollect = null!;
    private Node _trophy = null!;
    private Node? _confetti;

    public TournamentCollectRewardsPopup() => overlayType = OverlayTypes.Popup_TournamentComplete;

    public override bool shouldShow => base.shouldShow && _tournamentManager.unclaimedRewardCount > 0;

    protected override void OnStart()
    {
        base.OnStart();
        _continueCollect.Clicked += Collect;
    }

    protected override void OnShow()
    {
        base.OnShow();
        // The count is read at each showing, so it follows claims made since the last one. One
        // gives "1 Tournament", three give "3 Tournaments".
        var count = _tournamentManager.unclaimedRewardCount;
        _rewardCountLabel.Text = $"{count} Tournament{(count >= 2 ? "s" : "")}";
        // The trophy waits for animDuration, then grows from scale 0.2 to 1 in 0.3 seconds.
        // OutBack carries it slightly past full size before it settles.
        _trophy.ScaleTo(1, LandTime).From(new(0.2f)).Delay(animDuration).Ease(Ease.OutBack);
        _confetti = Confetti.Throw(Node, 70);
    }

    protected override void OnHide()
    {
        base.OnHide();
        _confetti?.Destroy();
    }

    private void Collect()
    {
        // The pattern takes the first room and fails for an empty list. The popup then just
        // closes, as there is nothing left to collect.
        if (_tournamentManager.GetCompletedTournaments() is not [var room, ..])
        {
            Close();
            return;
        }
        _displayManager.PushGeneric<TournamentLeaderboardPanel>().Show(room, enableBack: true);
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<TournamentCollectRewardsPopup>(510, out var card, "#E37DF5");
        card.Box.Place = new(0, -130);
        card.Sprite("icons/coin-7", 95, -58, 160, 160);
        card.Sprite("icons/gem-7", 395, -58, 160, 160);
        popup._trophy = card.Sprite("icons/trophy", 105, -346, 440, 440).Node;
        popup._rewardCountLabel = card.Text("", TextStyle.Hero.At(88), 30, 128, 590, 96, Align.Middle).Shrink(44);
        popup._rewardCountLabel.Wrap = false;
        card.Text("Your prizes are waiting.", TextStyle.Body.At(28), 40, 236, 570, 50, Align.Middle).Tone(Look.Mist);
        popup._continueCollect = card.AddButton("Collect", ButtonKind.Primary, 48, 366, 554, 96);
        popup.AddClose();
        return popup.Node;
    }
}
