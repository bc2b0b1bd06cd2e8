/*
 * Shows the comments on one game and lets the player add a text or an emoji. Setup starts two
 * loads: _answer fetches pages through CommentsManager for _commentsList, while the game's details
 * go to _game. SubmitComment puts a new comment at the top before the server has answered, then
 * keeps it or takes it out again. After that wait, _gameKey tells whether the popup still shows
 * the same game, and _othersAreHere whether a page from the server has reached the list.
 */
using Material.Icons;

namespace Velmora;

/// <summary>The comments on a game, and a field to write one.</summary>
[Screen("Social")]
public sealed class GameCommentsToastPopup : Popup
{
    /// <summary>
    /// ListTop and BarTop are distances from the top of the sheet, which is why BarTop also takes
    /// SheetTop off the screen height.
    /// </summary>
    private const float SheetTop = 190,
        ListTop = 172,
        BarTop = Look.Height - SheetTop - 122;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly CommentsManager _commentsManager = null!;

    [Inject]
    private readonly ChatManager _chatManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly Config _config = null!;

    private readonly Latest _latest;
    private CommentsGameInfoWidget _game = null!;
    private FromServer _answer = null!;
    private CommentsList _commentsList = null!;
    private InputField _inputField = null!;
    private RaisedButton _submitButton = null!;
    private Node _inputBlocker = null!;
    private EmojiToaster _emojiToaster = null!;
    private string _gameKey = "";
    private Popup? _previousPopup;
    private bool _othersAreHere;

    public GameCommentsToastPopup() => _latest = new(this);

    /// <param name="previousPopup">Opened again after this popup closes.</param>
    public async void Setup(string targetGameKey, Popup? previousPopup)
    {
        (_gameKey, _previousPopup, _othersAreHere) = (targetGameKey, previousPopup, false);
        _answer.Ask(
            _commentsList,
            here => _commentsManager.GetComments(targetGameKey, older: here.Count > 0),
            page =>
            {
                _commentsList.Init(page.Entries);
                _othersAreHere = true;
            },
            about: targetGameKey
        );
        // Removes the previous game's title while the details load; the header stays empty if none
        // come back.
        _game.Clear();
        var token = _latest.Begin();
        if (await _miniGameManager.GetMinigameDetails(targetGameKey) is { } details && !token.Stale)
            _game.Show(details);
    }

    protected override void OnShow()
    {
        _inputBlocker.On = !_chatManager.IsChatAvailable;
        // Load the comments again after the player has blocked an author, because the server leaves those out.
        _signalBus
            .Subscribe<PlayerProfileUpdateSignal>(signal =>
            {
                // A reload is needed only when the blocked player wrote one of the comments now in
                // the list.
                if (
                    signal.player.IsChatGeneralBlocked
                    && _commentsList.Data?.Any(comment => comment.senderId == signal.player.velmoraID) == true
                )
                {
                    _answer.Refresh();
                }
            })
            .In(UntilHidden);
    }

    protected override void OnHide()
    {
        base.OnHide();
        _inputField.Text = "";
    }

    protected override void HandleDismiss()
    {
        // Opening the previous popup takes the place of Close here.
        if (_previousPopup is { } previous)
            previous.Open();
        else
            Close();
    }

    // ---- writing

    private async void SubmitComment(string message)
    {
        message = message.Trim();
        if (message.Length == 0)
            return;
        // Kept in a local, because Setup may switch to another game during the wait; the result
        // must then leave the new game's list alone.
        var game = _gameKey;
        // serverTime is in milliseconds, createTime in seconds.
        var comment = new Comment { senderId = _localUser.velmoraID, createTime = _config.serverTime / 1000 };
        comment.content.message = message;
        // Emptied before sending, so a second tap on the send button finds no text and sends
        // nothing.
        _inputField.Text = "";
        // Without comments on show, the new one starts from an empty list; Arrived then reports
        // that there is content before the comment is added.
        if (_answer.Shows != FromServer.Showing.Content)
            _commentsList.Init([]);
        _answer.Arrived(any: true);
        _commentsList.AddItem(comment, index: 0);
        _commentsList.ScrollRect!.Offset = default;
        var said = await _commentsManager.AddComment(game, comment);
        if (_gameKey != game)
            return;
        if (said)
        {
            // The loaded comments may lack the new one, so load them again.
            if (!_othersAreHere || _commentsList.Data?.Contains(comment) != true)
                _answer.Refresh();
            return;
        }
        // Put the text back into the input field.
        _commentsList.RemoveItem(comment);
        // The removed comment may have been the sole one, so report whether the list still has
        // entries.
        _answer.Arrived(_commentsList.Data is { Count: > 0 });
        // It is still unknown whether there are other comments.
        if (!_othersAreHere)
            _answer.Lost();
        // Text typed in the meantime is kept, and an emoji is not put back because its "::" text
        // was not typed. When the request got no answer, sending the restored text unchanged lets
        // AddComment find the same id again.
        if (_inputField.Text.Length == 0 && comment.Emoji == null)
            _inputField.Text = message;
    }

    private void OnClick_OpenEmoji()
    {
        _emojiToaster.Init(OnClick_EmojiItem, null);
        _emojiToaster.OpenEmojiToaster(emoji: true);
    }

    private void OnClick_EmojiItem(EmojiButton emojiButton)
    {
        // The key "7" is sent as the message "::7". SubmitComment returns at its first wait, so
        // the toaster closes without waiting for the server.
        SubmitComment(Comment.EmojiMark + emojiButton.attachedEmoji!.key);
        _emojiToaster.Close();
    }

    private void ExplainLock() => _displayManager.OpenAbove<ChatUnavailablePopup>();

    // ---- template

    [Template]
    private static Node Build()
    {
        var popup = SheetFrame.Build<GameCommentsToastPopup>(SheetTop, out var sheet);
        popup._game = CommentsGameInfoWidget.On(sheet.Put("Game", 32, 36, 686, 126));
        popup._answer = FromServer.On(
            sheet.Put("Comments", 0, ListTop, Look.Width, BarTop - ListTop),
            "critters/koala",
            "Nobody has said anything yet",
            "Be the first: how do you like the game?",
            rowHeight: 104
        );
        popup._commentsList = CommentsList.On(popup._answer.Content);

        var bar = sheet.Put("Bar", 0, BarTop, Look.Width, 170);
        var emoji = RaisedButton.On(bar.Put("Emoji", 25, 25, 72, 72), ButtonKind.Secondary, "", TextStyle.Button, corner: 26);
        emoji.Node.Sprite(EmojiManager.SpriteOf("7"), 11, 8, 50, 50);
        emoji.Clicked += popup.OnClick_OpenEmoji;
        // When the input field grows, the comments area loses the same height, so the two do not
        // overlap.
        popup._inputField = bar.AddMessageInput(
            113,
            520,
            growth => popup._answer.Node.At(0, ListTop, Look.Width, BarTop - ListTop - growth)
        );
        popup._inputField.Limit = Limits.Comment.Typed;
        popup._inputField.Submitted += popup.SubmitComment;
        popup._submitButton = bar.AddIconButton(MaterialIconKind.Send, ButtonKind.Primary, 649, 23, 76);
        popup._submitButton.Clicked += () => popup.SubmitComment(popup._inputField.Text);
        // Added after the bar's other parts to lie over them and take their taps while chat is
        // unavailable.
        popup._inputBlocker = bar.Fill("Locked");
        popup._inputBlocker.Add<TapArea>();
        popup._inputBlocker.Add<ClickReaction>().Clicked += popup.ExplainLock;
        popup._emojiToaster = EmojiToaster.On(sheet.Parent!, gifts: false);
        return popup.Node;
    }
}
