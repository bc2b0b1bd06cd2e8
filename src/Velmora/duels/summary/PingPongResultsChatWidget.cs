namespace Velmora;

/// <summary>The result of a week between two players, as it stands in their chat.</summary>
public sealed class PingPongResultsChatWidget : AbstractInjectableWidget
{
    [WidgetPool("Social/ChatBubbles/PingPongResultsChatWidget")]
    public sealed class Factory : WidgetFactory<PingPongResultsChatWidget>;

    private static readonly Rgba _defaultColor = Look.Cream, _winnerColor = "#FFAD40";

    [Inject] private readonly PlayerManager _playerManager = null!;
    [Inject] private readonly ILocalUser _localUser = null!;

    private Avatar _playerWidget = null!;
    private Label _playerName = null!, _playerScore = null!, _opponentName = null!, _opponentScore = null!;
    private Node _playerCrown = null!, _opponentCrown = null!;

    /// <param name="text">The message behind its mark.</param>
    public void Show(string text)
    {
        var result = WeekResult.Read(text).SeenBy(_localUser.velmoraID);
        IPlayer? Player(string id) => id == _localUser.velmoraID ? _localUser : _playerManager.Get(id);
        _playerName.Text = Player(result.OneId)?.shortenedName ?? "";
        _opponentName.Text = Player(result.OtherId)?.shortenedName ?? "";
        (_playerScore.Text, _opponentScore.Text) = (result.OneScore, result.OtherScore);
        _playerScore.Color = result.Winner > 0 ? _winnerColor : _defaultColor;
        _opponentScore.Color = result.Winner < 0 ? _winnerColor : _defaultColor;
        (_playerCrown.On, _opponentCrown.On) = (result.Winner > 0, result.Winner < 0);
        var winner = Player(result.Winner < 0 ? result.OtherId : result.OneId);
        _playerWidget.Node.On = result.Winner != 0 && winner != null;
        if (_playerWidget.Node.On) _playerWidget.Show(winner!);
    }

    public override void Reset() => _playerWidget.Node.On = false;

    [Template("Injected/Widgets/Social/ChatBubbles/PingPongResultsChatWidget")]
    private static Node Build()
    {
        var node = new Node("WeekResult");
        node.Box.Size = new(480, 250);
        var widget = node.Add<PingPongResultsChatWidget>();
        var card = node.Put("Card", 0, 40, 480, 210);
        card.Dress(Styles.Card);
        widget._playerWidget = Avatar.On(node.Put("Winner", 190, 0, 100, 100), "");
        (widget._playerName, widget._playerScore, widget._playerCrown) = Side(card, 16);
        (widget._opponentName, widget._opponentScore, widget._opponentCrown) = Side(card, 244);
        card.Put("Dash", 229, 136, 22, 9).Dress(new BoxStyle { Fill = Look.Line, Corner = 4 });
        return node;
    }

    private static (Label Name, Label Score, Node Crown) Side(Node card, float x) => (
        card.Text("", TextStyle.Name, x + 10, 62, 200, 34, Align.Middle).OneLine(),
        card.Text("", TextStyle.Hero, x + 10, 100, 200, 86, Align.Middle).Shrink(30).OneLine(),
        card.Sprite("icons/crown", x + 78, 8, 64, 56).Node
    );
}
