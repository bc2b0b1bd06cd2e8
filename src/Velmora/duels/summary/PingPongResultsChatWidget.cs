/*
 * Shows a week's final score in a chat bubble: a column with name and score for each player, and
 * between them the winner's crowned avatar or a dash. Refresh parses the message text with
 * WeekResult, turns it so that a local player who took part is on the left, and looks up both
 * players by id. Build lays out the nodes, and Reset hides the avatar until the next Refresh.
 */
namespace Velmora;

/// <summary>The result of a week between two players, as a chat bubble.</summary>
public sealed class PingPongResultsChatWidget : ChatBubbleWidget
{
    [WidgetPool("Social/ChatBubbles/PingPongResultsChatWidget")]
    public sealed class Factory : WidgetFactory<PingPongResultsChatWidget>;

    private static readonly Rgba _defaultColor = Look.Cream,
        _winnerColor = Look.Gold;

    [Inject]
    private readonly PlayerManager _playerManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    private Avatar _playerWidget = null!;
    private Label _playerName = null!,
        _playerScore = null!,
        _opponentName = null!,
        _opponentScore = null!;
    private Node _crown = null!,
        _dash = null!;

    public override void Refresh()
    {
        if (Data == null)
            return;
        // SeenBy swaps the sides unless the local player is already first. For a:3:b:5 read by b,
        // the left column shows b with 5, and Winner is above 0.
        var result = WeekResult.Read(Data.pingpongWeekResults).SeenBy(_localUser.velmoraID);
        IPlayer? Player(string id) => id == _localUser.velmoraID ? _localUser : _playerManager.Get(id);
        _playerName.Text = Player(result.OneId)?.shortenedName ?? "";
        _opponentName.Text = Player(result.OtherId)?.shortenedName ?? "";
        (_playerScore.Text, _opponentScore.Text) = (result.OneScore, result.OtherScore);
        _playerScore.Color = result.Winner > 0 ? _winnerColor : _defaultColor;
        _opponentScore.Color = result.Winner < 0 ? _winnerColor : _defaultColor;
        // The winner is in the middle with the crown.
        var winner = Player(result.Winner < 0 ? result.OtherId : result.OneId);
        // A draw also finds a player in the line above, hence the test for 0. When the winner's id
        // finds no player, the dash is shown although one score is gold.
        _crown.On = _playerWidget.Node.On = result.Winner != 0 && winner != null;
        _dash.On = !_crown.On;
        if (_crown.On)
            _playerWidget.Show(winner!);
        BubbleWidth = WideBubble;
        base.Refresh();
    }

    public override void Reset()
    {
        base.Reset();
        _playerWidget.Node.On = false;
    }

    [Template("Injected/Widgets/Social/ChatBubbles/PingPongResultsChatWidget")]
    private static Node Build()
    {
        var widget = Build<PingPongResultsChatWidget>();
        var sign = widget.Bubble.Put("Sign", 16, 16, 472, 222);
        sign.Add<ScoreSign>();
        (widget._playerName, widget._playerScore) = Side(sign, 36);
        (widget._opponentName, widget._opponentScore) = Side(sign, 304);
        // Avatar, crown and dash share the centre x = 236 of the 472 wide sign (183 + 53, 197 +
        // 39, 220 + 16). Refresh turns on either the first two or the dash.
        widget._playerWidget = Avatar.On(sign.Put("Winner", 183, 76, 106, 106), "");
        widget._crown = sign.Sprite("icons/crown", 197, 24, 78, 78).Node;
        widget._dash = sign.Put("Dash", 220, 124, 32, 11);
        widget._dash.AddBox(new BoxStyle { Fill = Look.Line, Corner = 5 });
        return widget.Node;
    }

    private static (Label Name, Label Score) Side(Node sign, float x) =>
        (
            sign.Text("", TextStyle.Name, x, 48, 140, 34, Align.Middle).Shrink(20).OneLine(),
            sign.Text("", TextStyle.Hero.At(88), x, 84, 140, 90, Align.Middle).Shrink(30).OneLine()
        );
}
