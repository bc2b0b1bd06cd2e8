/*
 * Shows the game from a friend's link and opens its details when Play is clicked. PopupListener
 * calls Offer with the game's key, which loads the tile and the message, and DisplayGame passes
 * the stored key to a GameDetailsPanel. Closing the popup clears the login context that the link
 * came from.
 */
namespace Velmora;

/// <summary>Offers the game of a friend's link that was opened while the app was running.</summary>
[Screen("Social")]
public sealed class DeepLinkPopup : Popup
{
    [Inject]
    private readonly ISocial _social = null!;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    private readonly Latest _latest;
    private MiniGameWidget _tile = null!;
    private Label _message = null!;
    private string _game = "";

    public DeepLinkPopup() => _latest = new(this);

    /// <summary>Offers a game. If another link is opened meanwhile, the popup changes to its game.</summary>
    public async void Offer(string key)
    {
        // The key is stored before the wait, so Play opens the new game even while its tile is
        // loading. The old message is cleared because it names the previous game.
        var token = _latest.Begin();
        (_game, _message.Text) = (key, "");
        // Without details, or after a newer offer, the tile and message are left alone.
        if (await _miniGameManager.GetMinigameDetails(key) is not { } game || token.Stale)
            return;
        _tile.ShowGame(game);
        _message.Text = game.ShownTitle + " has been added to your recent games list.";
    }

    private void DisplayGame()
    {
        // Uses a details panel that is already open and makes a new root panel only if there is
        // none.
        var page = _displayManager.CurrentPanel as GameDetailsPanel ?? _displayManager.SetRootPanelGeneric<GameDetailsPanel>();
        _signalBus.Fire(new GameSelectionSourceSignal { PlacementId = "DeepLink" });
        page.Setup(_game, MiniGameContext.Discover);
        Close();
    }

    public override void OnClose()
    {
        // PopupListener offers a game as long as the context holds its key, so clearing it ends
        // the offer.
        _social.ClearLoginContext(LoginContextField.All);
        base.OnClose();
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<DeepLinkPopup>(616, out var card);
        popup.AddClose(beside: true);
        card.Put("Light", 125, -60, 400, 400).Add<Lamp>().Tone = Look.Gold;
        var tile = card.Put("Tile", 215, 44, 220, 220);
        tile.Angle = -3;
        popup._tile = MiniGameWidget.On<MiniGameWidget>(tile, 220, words: false);
        card.Text("Your friend sent a game", TextStyle.Title.At(48), 40, 292, 570, 64, Align.Middle).Shrink(30).OneLine();
        popup._message = card.Text("", TextStyle.Body, 50, 362, 550, 84, Align.Middle).Tone(Look.Mist);
        card.AddButton("Play", ButtonKind.Primary, 48, 480, 554, 88, Material.Icons.MaterialIconKind.Play).Clicked += popup.DisplayGame;
        return popup.Node;
    }
}
