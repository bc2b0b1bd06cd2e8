/*
 * Shows the local player's solo best for one game and keeps it current while visible. On builds
 * the parts on a node, ApplyContext then picks the game and draws its stored info, and later
 * signals for that game redraw it. Until ApplyContext has run, signals and taps have no effect.
 */
namespace Velmora;

/// <summary>The player's all-time best score in a game when playing alone. A tap opens the game's leaderboard.</summary>
public sealed class MinigameBestScoreButton : Component, IMinigameContextual
{
    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    private Avatar _playerWidget = null!;
    private Label _bestScoreLabel = null!;
    private MinigameDetails? _details;

    protected override void OnShow() =>
        _signalBus
            .Subscribe<PlayerMinigameInfoSignal>(signal =>
            {
                // The signal may concern another game, so its key is compared with the one shown.
                if (_details != null && signal.info.minigame == _details.key)
                    Draw(signal.info);
            })
            .In(UntilHidden);

    public void ApplyContext(MiniGameContext context, MinigameDetails gameDetails, IPlayer? opponent, PingPongGame? pingPongGame)
    {
        _details = gameDetails;
        Draw(_localUser.GetPlayerMinigameInfo(gameDetails.key));
    }

    private void Draw(PlayerMinigameInfo? info)
    {
        _playerWidget.Show(_localUser);
        // Missing info and scores below 1 count as no score and give dashes.
        var known = info is { bestScore: >= 1 };
        _bestScoreLabel.Text = known ? "Solo best " + VelmoraPrefs.FormatScoreForDisplay(info!.bestScore) : "-------";
        _bestScoreLabel.Color = known ? Look.Gold : Look.Cream;
    }

    public static MinigameBestScoreButton On(Node node)
    {
        var (width, height) = (node.Box.Size.X, node.Box.Size.Y);
        var button = node.Add<MinigameBestScoreButton>();
        node.AddBox(Styles.OwnRow with { Corner = height / 2 });
        // The face is a square inset by 4: on a node 60 high it is 52 wide, and the label starts
        // at 64.
        button._playerWidget = Avatar.On(node.Put("Face", 4, 4, height - 8, height - 8), "avatars/default-player");
        button._bestScoreLabel = node.Text("", TextStyle.Number, height + 4, 0, width - height - 22, height, Align.End)
            .Tone(Look.Gold)
            .OneLine();
        node.Add<ClickReaction>().Clicked += () =>
        {
            // Read at the time of the tap, so the popup opens for the game set last.
            if (button._details is { } details)
                button._displayManager.OpenPopup<MinigameBestScorePopup>().Setup(details);
        };
        return button;
    }
}
