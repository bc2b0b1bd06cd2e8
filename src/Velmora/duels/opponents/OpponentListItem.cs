/*
 * Shows one player in a PlayerGrid and passes a tap to the callback given to Setup. The grid takes
 * the item from the factory, calls Place for its size and then Setup, which paints what is known
 * at once and corrects it as the awaited calls return. Items are pooled, so Setup checks a token
 * from _latest after its awaits and drops an answer meant for an earlier player. A busy item still
 * reports taps; the screen behind the callback decides what they do.
 */
using Material.Icons;

namespace Velmora;

/// <summary>A player to challenge. Crossed swords mark an existing duel.</summary>
public sealed class OpponentListItem : AbstractInjectableWidget
{
    private const float Face = 119;

    private static readonly BoxStyle Free = new()
    {
        Fill = Look.PickerCell,
        Corner = 32,
        Lip = 6,
        LipColor = "#242A6C",
    };
    private static readonly BoxStyle Busy = new() { Fill = Look.Night7.WithAlpha(0.5f), Corner = 32 };

    [WidgetPool("PVP/OpponentListItem", 12)]
    public sealed class Factory : WidgetFactory<OpponentListItem>;

    [Inject]
    private readonly PingPongManager _pingPongManager = null!;

    private readonly Latest _latest;
    private Box _ground = null!;
    private Avatar _playerWidget = null!;
    private Label _name = null!;
    private Node _disableGroup = null!;
    private IPlayer? _player;
    private Action<IPlayer>? _onClickCallback;

    public OpponentListItem() => _latest = new(this);

    public async void Setup(IPlayer player, Action<IPlayer> onClickCallback)
    {
        // Makes the token of an earlier Setup stale, so its pending awaits can't paint over this
        // player.
        var token = _latest.Begin();
        (_player, _onClickCallback) = (player, onClickCallback);
        // A reused item may still wear the veil of its last player, so it starts as free.
        ShowBusy(false);
        ShowPlayer(player);
        await player.RefreshPlayer(false);
        if (token.Stale)
            return;
        ShowPlayer(player);
        // Read after the refresh, which may have changed it. Without a duel the item stays free
        // and the second request is saved.
        if (!player.hasPingPongRelationship)
            return;
        await _pingPongManager.RequestPlayerRelationship(player);
        if (!token.Stale)
            ShowBusy(!_pingPongManager.CanChallenge(player));
    }

    /// <param name="columns">Number of players in a row.</param>
    public void Place(int columns, float x, float y)
    {
        // The third value is the height of the face's centre. With four columns the face lands at
        // x (163 - 119) / 2 = 22 and y 67.5 - 59.5 = 8, as in Build. Larger cards keep the box of
        // 119 and scale it, to about 190 for two columns.
        var (width, height, middle, scale) = columns switch
        {
            2 => (342, 284, 120, 1.6f),
            3 => (224, 236, 96, 1.35f),
            _ => (163, 172, 67.5f, 1f),
        };
        Node.At(x, y, width, height);
        foreach (var node in new[] { _playerWidget.Node, _disableGroup })
            node.At((width - Face) / 2, middle - Face / 2, Face, Face);
        _playerWidget.Growth = scale;
        _disableGroup.Scale = new(scale);
        _name.Node.At(6, height - (columns < 4 ? 50 : 43), width - 12, 32);
    }

    private void ShowPlayer(IPlayer player)
    {
        _playerWidget.Introduce(player);
        _name.Text = player.shortenedName;
    }

    private void ShowBusy(bool busy)
    {
        _disableGroup.On = busy;
        _ground.Style = busy ? Busy : Free;
        _name.Color = busy ? Look.Hint : Look.Cream;
    }

    public override void Reset()
    {
        // Ends the running Setup; with the player cleared as well, a tap does nothing.
        _latest.Dispose();
        (_player, _onClickCallback) = (null, null);
    }

    [Template("Injected/Widgets/PVP/OpponentListItem")]
    private static Node Build()
    {
        var node = new Node("Opponent");
        var item = node.Add<OpponentListItem>();
        item._ground = node.AddBox(Free);
        item._playerWidget = Avatar.On(node.Put("Face", 22, 8, Face, Face), "avatars/default-player");
        item._name = node.Text("", TextStyle.Name.At(24), 6, 129, 151, 32, Align.Middle).Shrink(20).OneLine();
        var veil = item._disableGroup = node.Put("Veil", 22, 8, Face, Face);
        veil.AddBox(new BoxStyle { Fill = Look.Night8.WithAlpha(0.55f), Corner = Face / 2 }).Hits = false;
        veil.Fill("Sign", 33).Add(new Glyph { Kind = MaterialIconKind.SwordCross, Color = Look.Cream });
        node.Add<ClickReaction>().Clicked += () =>
        {
            if (item._player is { } player)
                item._onClickCallback?.Invoke(player);
        };
        return node;
    }
}
