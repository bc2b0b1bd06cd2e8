/*
 * Shows one tournament room with its leaderboard and a single main button, which re-enters a
 * running room or claims the prize of a finished one. The opener calls Show, and UpdateDisplay
 * then sets the buttons and loads the board. Claim asks the server, starts the currency animation
 * and afterwards offers the next prize or returns to the list. OnHide remembers the room and
 * clears the display, so that OnShow can tell a new room from a return to the old one.
 * _rewardClaimed guards the button from the tap on Claim until the room changes or the claim
 * fails.
 */
using Material.Icons;

namespace Velmora;

/// <summary>The leaderboard of a room. The player can enter again while it is running, and claims the prize when it has ended.</summary>
[Screen("Tournaments")]
public sealed class TournamentLeaderboardPanel : AppPanel
{
    private const float SheetTop = 434,
        AlertSeconds = 2,
        CloseAfter = 1.5f,
        SlideTime = 0.25f;

    [Inject]
    private readonly TournamentManager _tournamentManager = null!;

    [Inject]
    private readonly TournamentEntrance _entrance = null!;

    [Inject]
    private readonly Lazy<CurrencyBar> _curencyBar = null!;

    private TournamentDisplay _tournamentDisplay = null!;
    private TournamentLeaderboard _tournamentLeaderboard = null!;
    private Node _content = null!;
    private RaisedButton _details = null!,
        _back = null!,
        _home = null!,
        _next = null!,
        _actionButton = null!,
        _nextRewardButton = null!;
    /// <summary>
    /// The room and back setting at the last hiding, used when the panel returns without an opener
    /// that sets a room.
    /// </summary>
    private (ITournament? Room, bool EnableBack) _previous;
    /// <summary>
    /// _rewardClaimed is already true while the request runs, not only after its success. It blocks
    /// further taps and keeps UpdateDisplay from resetting the button.
    /// </summary>
    private bool _enableBack,
        _rewardClaimed;

    public override string AnalyticsName => "TournamentLeaderboardPanel";
    public override bool wantsNavBar => false;
    public override bool wantsTopBar => false;

    public ITournament? representedTournament => _tournamentDisplay.tournament;

    /// <param name="enableBack">
    /// Show a back button, because another screen is below. Otherwise there are buttons to the home screen and the list.
    /// </param>
    public void Show(ITournament? room, bool enableBack)
    {
        _enableBack = enableBack;
        _tournamentDisplay.tournament = room;
        if (ActiveAndEnabled)
            UpdateDisplay();
    }

    /// <summary>
    /// The back button gets no handler here, because Build gives it the Pop action.
    /// </summary>
    protected override void OnCreate()
    {
        base.OnCreate();
        _actionButton.Clicked += Act;
        _nextRewardButton.Clicked += ShowNextReward;
        _next.Clicked += ShowList;
        _home.Clicked += () => _displayManager.GoHome();
        _details.Clicked += () => _displayManager.OpenPopup<TournamentDetailsToastPopup>().tournament = representedTournament;
    }

    protected override void OnShow()
    {
        _tournamentManager.OnTournamentUpdated += OnUpdated;
        _curencyBar.Value.RequestDisplayCurrencyBar(Node, false);
        // The opener sets the room right after this. When the player returns to the screen, the last room is shown again.
        Frames.NextLate(() =>
        {
            if (!ActiveAndEnabled || representedTournament != null)
                return;
            if (_previous.Room == null)
                ShowList();
            else
                Show(_previous.Room, _previous.EnableBack);
        });
        if (representedTournament != null)
            UpdateDisplay();
    }

    /// <summary>
    /// The order matters: _previous has to be saved before the room and _enableBack are cleared.
    /// Clearing the room also ends the display's timer and lets the next OnShow see that no new
    /// room was set.
    /// </summary>
    protected override void OnHide()
    {
        base.OnHide();
        _tournamentManager.OnTournamentUpdated -= OnUpdated;
        _previous = (representedTournament, _enableBack);
        _tournamentDisplay.tournament = null;
        _enableBack = _rewardClaimed = _actionButton.Busy = false;
        _actionButton.Interactable = true;
    }

    /// <summary>
    /// Redraws only for the room on screen and keeps the back setting that the opener chose.
    /// </summary>
    private void OnUpdated(ITournament room)
    {
        if (room.tournamentId == representedTournament?.tournamentId)
            Show(room, _enableBack);
    }

    private void UpdateDisplay()
    {
        if (representedTournament is not { } room)
            return;
        // Back and home lie at the same place, so exactly one of them is on.
        _back.Node.On = _enableBack;
        _home.Node.On = !_enableBack;
        _next.Node.On = !_enableBack && !room.isComplete;
        _details.Node.On = !room.isComplete;
        // Without the time left beside it, the text moves to the left.
        _tournamentDisplay._playerLimit!.Node.At(room.isComplete ? 34 : 274, 360, 240, 36);
        // Runs before the early return, so the standings reload even while a claim is in progress
        // or done. The return leaves the buttons as Claim has set them.
        _tournamentLeaderboard.KickLeaderboard(room);
        if (_rewardClaimed)
            return;
        _nextRewardButton.Node.On = false;
        // A running room offers "Re-enter" with its price. A finished one offers "Claim" at no
        // cost if the player has a reward, and otherwise no button.
        _actionButton.Node.On = !room.isComplete || room.GetLocalPlayerReward() != null;
        _actionButton.Text = room.isComplete ? "Claim" : "Re-enter";
        _actionButton.Cost = room.isComplete ? 0 : room.coinCostForLocalPlayerToEnter;
    }

    private void ShowList() => _displayManager.SetRootPanelGeneric<TournamentListPanel>();

    /// <summary>
    /// A reward decides for the claim. Without one the tap means another entry, because
    /// UpdateDisplay hides the button for finished rooms that have no reward.
    /// </summary>
    private void Act()
    {
        if (_rewardClaimed)
            return;
        if (representedTournament?.GetLocalPlayerReward() is { } reward)
            Claim(reward);
        else
            _entrance.Enter(representedTournament, _actionButton);
    }

    private async void Claim(ITournamentReward reward)
    {
        // Set before the wait, so that a second tap cannot send the claim again.
        _rewardClaimed = _actionButton.Busy = true;
        var error = await _tournamentManager.ClaimReward(reward);
        // Being active is not enough, since the panel may show another room by now. Only if the
        // claimed room is still on screen may the code below touch the buttons.
        var here = ActiveAndEnabled && representedTournament?.tournamentId == reward.tournamentId;
        // Credit the prize even if the player has left the screen.
        if (error == null)
            Fly(reward, here ? _actionButton.Node : null);
        if (!here)
            return;
        _actionButton.Busy = false;
        if (error != null)
        {
            // Makes the button work again, so the player can repeat the claim.
            _rewardClaimed = false;
            _signalBus.TellWhyNot(error, "Your prize did not come.\nPlease try again later.", safe: Refusals.RewardIsSafe);
            return;
        }
        _actionButton.Interactable = false;
        // Counted after the claim. If more prizes wait, the second button takes the place of the
        // first, otherwise the list opens after 1.5 seconds. UntilHidden binds that delay to this
        // showing, so it does not pull a player who has left back to the list.
        if (_tournamentManager.unclaimedRewardCount > 0)
            (_actionButton.Node.On, _nextRewardButton.Node.On) = (false, true);
        else
            App.Timers.After(CloseAfter, ShowList).In(UntilHidden);
    }

    /// <summary>
    /// Sends one signal for each currency with an amount above zero. A prize of 500 coins and 5
    /// gems sends two. A null node means that the button is no longer the starting point.
    /// </summary>
    private void Fly(ITournamentReward reward, Node? from)
    {
        foreach (
            var (currency, amount) in new[]
            {
                (Wallet.CurrencyType.ReplayToken, reward.tokenReward),
                (Wallet.CurrencyType.Gems, reward.gemReward),
                (Wallet.CurrencyType.Coins, reward.coinReward),
                (Wallet.CurrencyType.Xp, reward.xpReward),
            }
        )
        {
            if (amount > 0)
                _signalBus.Fire(new AnimateCurrencySignal(currency, amount, from, true));
        }
    }

    /// <summary>Shows the next room with a prize, sliding in from the right.</summary>
    private void ShowNextReward()
    {
        // Takes the first room that is still completed, and goes to the list if there is none.
        if (_tournamentManager.GetCompletedTournaments() is not [var room, ..])
        {
            ShowList();
            return;
        }
        // Must be cleared before Show, because UpdateDisplay would otherwise return early and
        // leave "Next prize" in place of "Claim".
        _rewardClaimed = false;
        _actionButton.Interactable = true;
        Show(room, _enableBack);
        _content.MoveTo(default, SlideTime).From(new(Look.Width, 0));
    }

    [Template]
    private static Node Build()
    {
        var page = new Node("TournamentLeaderboardPanel");
        page.Ground();
        page.Add<OpacityGroup>();
        var panel = page.Add<TournamentLeaderboardPanel>();
        var content = panel._content = page.Fill("Content");
        // The head reaches 60 below the top edge of the sheet, so the two overlap instead of
        // meeting at a line.
        var head = content.Put("Head", 0, 0, Look.Width, SheetTop + 60);
        var display = panel._tournamentDisplay = TournamentDisplay.On(head, new BoxStyle(), 606, 316, 465, 300);
        display.AddPicture(494, 204, 224);
        display._nameLabel = display.Word(TextStyle.Title.At(54), 120, 28, 420, 62).OneLine().Shrink(34);
        display._playerRank = display.Word(TextStyle.Title, 32, 208, 440, 134).Shrink(36);
        display.AddTimer(32, 356);
        display._playerLimit = display.Word(TextStyle.Strong.At(22), 274, 360, 240, 36);

        var sheet = content.PutSheet(SheetTop, FarView.Carousel);
        // The position is relative to the sheet. Subtracting SheetTop and the 6 above the list
        // makes the list end at Kit.MainTop on the page.
        panel._tournamentLeaderboard = TournamentLeaderboard.On(
            sheet.Put("Standings", 0, 6, Look.Width, Kit.MainTop - SheetTop - 6),
            Kit.FooterRoom
        );
        content.AddFooter();
        // This button and the next one share the same rectangle, so only one may be on.
        // UpdateDisplay switches the second off, and Claim swaps them.
        panel._actionButton = content.AddButton("Re-enter", ButtonKind.Primary, Look.Margin, Kit.MainTop, Look.Content, 88);
        panel._nextRewardButton = content.AddButton("Next prize", ButtonKind.Primary, Look.Margin, Kit.MainTop, Look.Content, 88);

        panel._back = page.AddIconButton(MaterialIconKind.ChevronLeft, ButtonKind.OnBright, Look.Margin, 24);
        panel._back.Leads(InjectedNavigationButton.ActionType.Pop);
        panel._home = page.AddIconButton(MaterialIconKind.Home, ButtonKind.OnBright, Look.Margin, 24);
        panel._next = page.AddIconButton(MaterialIconKind.FormatListBulleted, ButtonKind.OnBright, 569, 24);
        panel._details = page.AddIconButton(MaterialIconKind.Information, ButtonKind.OnBright, 653, 24);
        return page;
    }
}
