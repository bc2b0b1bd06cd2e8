/*
 * Compares the wins of the local player with those of the shown player, as a score between two
 * faces. On builds a mirrored row, and ApplyContext fills it from the duel that PingPongManager
 * finds for the opponent. The row hides itself on the local player's own profile, where there is
 * no opponent.
 */
namespace Velmora;

/// <summary>The wins of the local player and another player against each other this week.</summary>
public sealed class RelationshipWinsWidget : Component, IPlayerContextual
{
    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly PingPongManager _pingPongManager = null!;

    private Avatar _you = null!,
        _they = null!;
    private Label yourWinsLabel = null!,
        theirWinsLabel = null!,
        yourPvpNameLabel = null!,
        theirPvpNameLabel = null!;

    public void ApplyContext(IPlayer player)
    {
        Node.On = !player.isLocalPlayer;
        if (!Node.On)
            return;
        var duel = _pingPongManager.GetRelationshipByOpponent(player);
        // Players without a duel show 0 : 0.
        var (yours, theirs) = (duel?.LocalPlayerWinCount ?? 0, duel?.OpponentWinCount ?? 0);
        (yourWinsLabel.Text, theirWinsLabel.Text) = ($"{yours:N0}", $"{theirs:N0}");
        // Only a strict lead turns gold: 3 : 1 colours the left number, and 3 : 3 leaves both
        // cream.
        yourWinsLabel.Color = yours > theirs ? Look.Gold : Look.Cream;
        theirWinsLabel.Color = theirs > yours ? Look.Gold : Look.Cream;
        (yourPvpNameLabel.Text, theirPvpNameLabel.Text) = (_localUser.shortenedName, player.shortenedName);
        _you.Show(_localUser);
        _they.Show(player);
    }

    /// <param name="row">A node of 686 by 112 pixels.</param>
    public static RelationshipWinsWidget On(Node row)
    {
        var widget = row.Add<RelationshipWinsWidget>();
        widget._you = Avatar.On(row.Put("You", 18, 18, 76, 76), "");
        widget.yourPvpNameLabel = row.Text("", TextStyle.Name, 110, 36, 140, 40).OneLine();
        widget.yourWinsLabel = row.Text("", TextStyle.BigNumber.At(64), 238, 20, 80, 72, Align.End);
        // The colon's box runs from 318 to 368, so its centre is 343, half of 686. The left score
        // ends where it starts and the right score begins where it ends.
        row.Text(":", TextStyle.BigNumber, 318, 18, 50, 72, Align.Middle).Tone(Look.Mist);
        widget.theirWinsLabel = row.Text("", TextStyle.BigNumber.At(64), 368, 20, 80, 72);
        widget.theirPvpNameLabel = row.Text("", TextStyle.Name, 436, 36, 140, 40, Align.End).OneLine();
        widget._they = Avatar.On(row.Put("They", 592, 18, 76, 76), "");
        return widget;
    }
}
