using Material.Icons;

namespace Velmora;

/// <summary>
/// For new players who came by a friend's link to a game. They can play that game at once and repeatedly, and then see the other games.
/// </summary>
public sealed class FTUE_DeepLink : GuidedStep
{
    private const float Wide = 686,
        Half = 335;

    [Inject]
    private readonly ISocial _social = null!;

    [Inject]
    private readonly MiniGameManager _games = null!;

    private RaisedButton _playButton = null!,
        _exploreButton = null!;
    private Label _points = null!;
    private bool _needsPlay = true;
    private string? _linked;

    // This rank puts it before the steps for a game that the player has picked.
    public FTUE_DeepLink() => overlayType = OverlayTypes.FTUE_Explore;

    // Keep the link with which the step began: the player may open another one before the step ends.
    private string? LinkedGame => _linked ?? _social.LoginContext?.MinigameKey;

    public override bool shouldShow =>
        base.shouldShow
        && _localUser.iq <= 1
        && LinkedGame is { } game
        && rootPanel is GameDetailsPanel page
        && (page.MinigameKey ?? game) == game;

    protected override void PresentOverlay()
    {
        base.PresentOverlay();
        _linked = LinkedGame;
        _exploreButton.Node.On = !_needsPlay;
        (_playButton.Text, _playButton.Kind) = _needsPlay ? ("Play", ButtonKind.Primary) : ("Play again", ButtonKind.Secondary);
        _playButton.Node.At(Look.SheetMargin, 54, _needsPlay ? Wide : Half, 88);
        ShowHand((_needsPlay ? _playButton : _exploreButton).Node, 142, -30);
    }

    private async void PlayGame()
    {
        if (LinkedGame is not { } game)
            return;
        await TutorialGate.Read(game, _games, _displayManager);
        // The player has gone back, or tapped twice.
        if (_displayManager.CurrentPanel is not GameDetailsPanel)
            return;
        _needsPlay = false;
        ClientAnalytics.SendFtueEvent("Deeplink Play", game);
        var host = _displayManager.PushGeneric<DeepLinkGameController>();
        host.SetPlacement("FtueDeepLink");
        host.Run(game, () => ShowPoints(host.Points));
    }

    // Shows the points of the round, which counts for no leaderboard.
    private void ShowPoints(int points)
    {
        _points.Node.Parent!.On = points > 0;
        _points.Text = $"{VelmoraPrefs.FormatScoreForDisplay(points)} points, just for practice!";
    }

    private void LaunchFTUE()
    {
        _social.ClearLoginContext(LoginContextField.Minigame);
        _displayManager.SetRootPanelGeneric<PvpGameSelectorPanel>().ShowFirstGames();
    }

    public static void On(Node page)
    {
        var step = On<FTUE_DeepLink>(page);
        // Covers the page's own buttons.
        var footer = step.Node.Put("Buttons", 0, Look.Height - 170, Look.Width, 170);
        footer.AddFade(30 - Kit.ListEnd);
        footer.Put("Ground", 0, 30, Look.Width, 140).AddBox(Kit.Floor);
        var points = footer.Put("Points", Look.SheetMargin, -44, Wide, 76);
        points.AddBox(Styles.Paper with { Corner = 26, Lip = 8 });
        points.On = false;
        step._points = points.Text("", TextStyle.Strong.At(28), 20, 0, Wide - 40, 68, Align.Middle).Tone(Look.Ink).OneLine();
        step._playButton = footer.AddButton("Play", ButtonKind.Primary, Look.SheetMargin, 54, Wide, 88, MaterialIconKind.Play);
        step._playButton.Clicked += step.PlayGame;
        step._exploreButton = footer.AddButton("More games", ButtonKind.Primary, Look.Width - Look.SheetMargin - Half, 54, Half, 88);
        step._exploreButton.Clicked += step.LaunchFTUE;
    }
}
