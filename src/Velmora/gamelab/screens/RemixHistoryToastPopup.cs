/*
 * Shows a game at the top and, below it, the games it came from. The public Setup notes where to
 * go back to, and the private one loads the details and fills the main item and the list. The key
 * and the previous popup survive hiding, so OnShow can load the same history again when the player
 * returns. A click on a row opens that game's page, if its details are loaded and it is not
 * hidden.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Shows the games that a game was remixed from, the latest first.</summary>
[Screen("PVP")]
public sealed class RemixHistoryToastPopup : Popup
{
    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    private readonly Latest _latest;
    private RaisedButton _backButton = null!;
    private Label _title = null!;
    private RemixHistoryListItem _mainItem = null!;
    private RemixHistoryList _historyList = null!;
    private string? _gameKey;
    private bool _isSetup;
    private Popup? _previousPopup;

    public RemixHistoryToastPopup() => _latest = new(this);

    /// <param name="previousPopup">Opened by the back button. Null to show a close button instead.</param>
    public void Setup(string targetGameKey, Popup? previousPopup)
    {
        // Has to come before the private Setup, which chooses between the back and the close
        // button by it.
        _previousPopup = previousPopup;
        Setup(targetGameKey);
    }

    private async void Setup(string targetGameKey)
    {
        _gameKey = targetGameKey;
        _backButton.Node.On = _previousPopup != null;
        _dismissButton!.Node.On = _previousPopup == null;
        // The title makes room for the back button at 112, or moves to 36 when the button is off.
        _title.Node.At(_backButton.Node.On ? 112 : 36, 34, 480, 56);
        var token = _latest.Begin();
        // Without a record, or when a newer call has begun, the items stay as they are and
        // _isSetup stays false, so the next show tries again.
        if (await _miniGameManager.GetMinigameDetails(targetGameKey) is not { } details || token.Stale)
            return;
        _mainItem.SetData(targetGameKey);
        // The details hold the oldest game first. A missing history gives an empty list.
        _historyList.Init((details.remixHistory ?? []).Reverse(), OnHistoryItemClicked);
        _isSetup = true;
    }

    // Nobody calls Setup when the player returns from a game, so do it here.
    protected override void OnShow() =>
        Frames.NextLate(() =>
        {
            // Waits until late in the next frame, so that an opener can call Setup first. If that
            // load is still running, a second one starts here and the token makes the first give
            // up.
            if (!_isSetup && ActiveAndEnabled && _gameKey != null)
                Setup(_gameKey);
        });

    protected override void OnHide()
    {
        base.OnHide();
        // Clears just the flag. Without the key, OnShow would have nothing to load on return.
        _isSetup = false;
    }

    private void OnHistoryItemClicked(string gameKey)
    {
        // The item can be null when the row is not drawn, and its details are null until they have
        // loaded. The pattern fails for both, so such a click does nothing.
        if (_historyList.GetListItemForData(gameKey)?.GameDetails is { state: not MinigameState.Hidden })
            _displayManager.PushGeneric<GameDetailsPanel>().Setup(gameKey, MiniGameContext.Discover);
    }

    protected override void HandleDismiss()
    {
        if (_previousPopup is { } previous)
            previous.Open();
        else
            Close();
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<RemixHistoryToastPopup>(1160, out var card);
        popup._title = card.Text("Where it comes from", TextStyle.Title.At(46), 112, 34, 480, 56).Shrink(34).OneLine();
        popup._mainItem = RemixHistoryListItem.Main(card.Put("Game", 32, 120, 586, 240));
        popup._historyList = RemixHistoryList.On(card.Put("History", 0, 352, 650, 768));
        popup.AddClose();
        popup._backButton = card.AddIconButton(MaterialIconKind.ChevronLeft, ButtonKind.Secondary, 28, 30, 64);
        // The back button takes the same way as any other dismissal, so HandleDismiss alone
        // decides between going back and closing.
        popup._backButton.Clicked += popup.HandleDismiss;
        return popup.Node;
    }
}

/// <summary>A list of game keys, drawn on a thread.</summary>
public sealed class RemixHistoryList : InfiniteList<string, RemixHistoryListItem>
{
    protected override void InitLayoutElement(string data, InfiniteLayoutElement layoutElement) =>
        layoutElement.minHeight = RemixHistoryListItem.Height;

    public static RemixHistoryList On(Node node)
    {
        node.AddScrollingColumn(padding: new(32, 32, 0, 24));
        return node.Add<RemixHistoryList>();
    }
}
