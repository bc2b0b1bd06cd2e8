/*
 * Shows the player's best score in a game above a short preview of its weekly board. Setup must be
 * called with a game: it stores the details that the signal handler and the button read later,
 * then draws from the local user's stored info. While the popup is shown, a signal with newer info
 * for the same game runs the same Draw, so both paths give the same layout. The button leads on to
 * the full leaderboard panel.
 */
namespace Velmora;

/// <summary>The player's best score in a game, and the top of this week's leaderboard.</summary>
[Screen("Minigame")]
public sealed class MinigameBestScorePopup : Popup
{
    private const int Rows = 4;
    private const float Width = 650,
        FaceRoom = 132;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly MinigameRankWidget.Factory _rankWidgets = null!;

    private readonly Node[] _places = new Node[Rows];
    private readonly MinigameRankWidget[] _minigameRankWidgets = new MinigameRankWidget[Rows];
    private Node _playerBestScoreGroup = null!,
        _emptyRowWidget = null!;
    private Avatar _localPlayerWidget = null!;
    private Label _title = null!,
        _bestScoreName = null!,
        _localPlayerBestScore = null!,
        _boardName = null!;
    private RaisedButton _viewMoreButton = null!;
    private MinigameDetails? _details;

    protected override void OnCreate()
    {
        base.OnCreate();
        // Build is static and can only make the empty places. The rows need the injected factory,
        // so they are created here, one for each place.
        for (var i = 0; i < Rows; i++)
        {
            _minigameRankWidgets[i] = _rankWidgets.Create(_places[i]);
            _minigameRankWidgets[i].FitInto(_places[i]);
        }
        // The handler reads _details at the time of the click, so it follows the latest Setup and
        // does nothing before the first one.
        _viewMoreButton.Clicked += () =>
        {
            if (_details is { } details)
                _displayManager.PushGeneric<MinigameLeaderboardPanel>().Setup(details.key);
        };
    }

    protected override void OnShow()
    {
        base.OnShow();
        // Every show subscribes anew, and UntilHidden ends the subscription. Without it, handlers
        // would pile up and one signal would draw several times. Signals for other games are
        // ignored.
        _signalBus
            .Subscribe<PlayerMinigameInfoSignal>(signal =>
            {
                if (_details != null && signal.info.minigame == _details.key)
                    Draw(signal.info);
            })
            .In(UntilHidden);
    }

    public void Setup(MinigameDetails gameDetails)
    {
        _details = gameDetails;
        _title.Text = gameDetails.ShownTitle;
        Draw(_localUser.GetPlayerMinigameInfo(gameDetails.key));
    }

    private void Draw(PlayerMinigameInfo? info)
    {
        var best = info?.bestScore ?? 0;
        // No info and a best score of 0 look the same: face and score are hidden.
        _playerBestScoreGroup.On = best > 0;
        _localPlayerWidget.Show(_localUser);
        _localPlayerBestScore.Text = VelmoraPrefs.FormatScoreForDisplay(best);
        // Centre face and score as one group.
        var wide = FaceRoom + MathF.Max(_localPlayerBestScore.Measure().X, _bestScoreName.Measure().X);
        // If the wider text measures 200, wide is 132 + 200 = 332 and the group starts at (650 -
        // 332) / 2 = 159. The text must be set before it is measured.
        _playerBestScoreGroup.At((Width - wide) / 2, 186, wide, 120);
        var entries = info?.LeaderboardData ?? [];
        for (var i = 0; i < Rows; i++)
        {
            // Places beyond the entries are switched off, and their rows keep their old data
            // unseen.
            _places[i].On = i < entries.Count;
            if (i < entries.Count)
                _minigameRankWidgets[i].SetData(entries[i]);
        }
        _emptyRowWidget.On = entries.Count == 0;
        _boardName.Node.On = entries.Count > 0;
        // The server sends the top three and the player's own entry. With four entries, or three of others, there may be more.
        _viewMoreButton.Node.On =
            entries.Count == Rows || entries.Count == Rows - 1 && entries.All(entry => entry.UserId != _localUser.velmoraID);
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<MinigameBestScorePopup>(930, out var card, Look.Mint);
        popup._title = card.Text("", TextStyle.Title, 40, 96, 570, 70, Align.Middle).Shrink(34);
        var best = popup._playerBestScoreGroup = card.Put("Best", 48, 186, 554, 120);
        popup._localPlayerWidget = Avatar.On(best.Put("Face", 0, 6, 108, 108), "avatars/default-player");
        popup._bestScoreName = best.Text("Your solo best", TextStyle.Label.At(24), FaceRoom, 14, 380, 32).Tone(Look.Mist);
        popup._localPlayerBestScore = best.Text("", TextStyle.BigNumber.At(64), FaceRoom, 44, 380, 72).Tone(Look.Gold).OneLine();
        popup._boardName = card.Text("Best this week", TextStyle.Label.At(24), 48, 316, 554, 32).Tone(Look.Mist);
        // The places start at 356, 462, 568 and 674. The last ends at 774, just above the button
        // at 794.
        for (var i = 0; i < Rows; i++)
            popup._places[i] = card.Put("Place", 33, 356 + i * 106, 584, 100);
        popup._emptyRowWidget = card.Put("Nobody", 25, 340, 600, 400);
        popup._emptyRowWidget.AddEmpty(
            "icons/trophy",
            "The board is empty",
            "Each week begins anew: play a round to get on the board.",
            height: 360
        );
        popup._viewMoreButton = card.AddButton("View more", ButtonKind.Primary, 48, 794, 554, 88);
        popup.AddClose(beside: true);
        return popup.Node;
    }
}
