/*
 * Celebrates a game that has just been published and offers the next steps. Setup stores the game
 * and fills the tile, OnShow plays the entrance, and OnHide drops the game and the confetti.
 * Sharing uses the stored game, while the button for a duel relies on the context that Setup
 * applies to the node and on the handlers added in Build.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Shown after a game was published. Lets its maker share it or start a duel with it.</summary>
[Screen("GameLab")]
public sealed class PublishGameSuccessPopup : Popup
{
    private const string Placement = "GameLab";
    private const float TileSide = 340;

    [Inject]
    private readonly ISocial _social = null!;

    private CustomGameWidget _game = null!;
    private Node _tile = null!,
        _awning = null!;
    private Node? _confetti;
    private MinigameDetails? _gameDetails;

    public void Setup(MinigameDetails gameDetails)
    {
        _gameDetails = gameDetails;
        _game.ShowGame(gameDetails);
        Node.ApplyContext(MiniGameContext.Discover, gameDetails);
    }

    protected override void OnShow()
    {
        base.OnShow();
        _confetti = Confetti.Throw(Node, 74);
        // The awning unrolls from no height between 0.1 and 0.4 seconds. The tile follows from 0.2
        // to 0.7 seconds, and its tilt and size are set at once below, so that it does not stand
        // there full size during its delay.
        _awning.ScaleTo(1, 0.3f).From(new(1, 0)).Ease(Ease.OutBack).Delay(0.1f);
        (_tile.Angle, _tile.Scale) = (-14, new(0.4f));
        _tile.SpinTo(4, 0.5f).Ease(Ease.OutBack).Delay(0.2f);
        _tile.ScaleTo(1, 0.5f).Ease(Ease.OutBack).Delay(0.2f);
    }

    protected override void OnHide()
    {
        base.OnHide();
        // From here on a late press on Share finds no game and does nothing.
        _gameDetails = null;
        _confetti?.Destroy();
    }

    private async void OnClick_Share()
    {
        if (_gameDetails is not { } game)
            return;
        _displayManager.OpenPopup<ShareGameToastPopup>().SetUp(game, this);
        // The toast is already open when this waits for the link, so a slow answer delays the log
        // line and not the player.
        Log.Info($"***** GameShareLink: {game.key} - {await _social.GetMinigameShareLink(game.key)} *****");
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<PublishGameSuccessPopup>(566, out var card, Look.Coral);
        // The tree was just built by the frame, so its awning is taken from there. The "!" relies
        // on the frame having one; OnShow needs its node.
        popup._awning = card.FindChild<Awning>()!.Node;
        card.Put("Light", -110, -600, 870, 870).Add<Lamp>().Tone = "#FFD9A0";
        // Centred on the card: 155 + 340 + 155 = 650. It begins 290 above the card's top edge and
        // reaches 50 into it.
        popup._tile = card.Put("Tile", 155, -290, TileSide, TileSide);
        var words = card.Text("", TextStyle.Body.At(26), 30, 204, 590, 40, Align.Middle).Tone(Look.Mist).OneLine();
        popup._game = CustomGameWidget.On(popup._tile, TileSide, words);
        card.Text("Your stall is open!", TextStyle.Title.At(68), 24, 124, 602, 78, Align.Middle).Shrink(40).OneLine();
        var opponent = card.AddButton("Pick opponent", ButtonKind.Primary, 48, 308, 554, 96, MaterialIconKind.SwordCross);
        // Runs before the button opens the list of opponents, so that the duel is counted as started here.
        opponent.Clicked += () => popup._signalBus.Fire(new GameSelectionSourceSignal { PlacementId = Placement });
        PickOpponentButton.On(opponent);
        card.AddButton("Share", ButtonKind.Secondary, 48, 430, 554, 88, MaterialIconKind.Share).Clicked += popup.OnClick_Share;
        popup.AddClose();
        return popup.Node;
    }
}
