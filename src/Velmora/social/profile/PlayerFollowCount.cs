/*
 * Shows how many followers a player has or how many players they follow, and opens the matching
 * list on a tap. On fixes the type when the row is built. ApplyContext picks the count by that
 * type and keeps the player, whose id ShowList hands to the panel.
 */
namespace Velmora;

/// <summary>The number of followers or followed players. A tap lists them.</summary>
public sealed class PlayerFollowCount : Component, IPlayerContextual
{
    [Inject]
    private readonly DisplayManager _displayManager = null!;

    private FollowListType _type;
    private Label _countLabel = null!,
        _wordLabel = null!;
    private IPlayer? _player;

    public void ApplyContext(IPlayer player)
    {
        _player = player;
        var count = _type == FollowListType.FOLLOWERS ? player.followers : player.following;
        _countLabel.Text = $"{count}";
        // Only the follower count has a singular: 1 gives "Follower", 0 and 2 give "Followers".
        _wordLabel.Text =
            _type == FollowListType.FOLLOWING ? "Following"
            : count == 1 ? "Follower"
            : "Followers";
    }

    private void ShowList()
    {
        // A tap before the first ApplyContext has no player and does nothing.
        if (_player != null)
            _displayManager.PushGeneric<FollowListPanel>().Init(_player.velmoraID, _type);
    }

    public static void On(Node node, FollowListType type)
    {
        var row = node.Add<Row>();
        (row.Align, row.Spacing) = (Corner.Left, 8);
        node.Add<TapArea>();
        var count = node.Add<PlayerFollowCount>();
        (count._type, count._countLabel) = (type, Word("", TextStyle.Number));
        count._wordLabel = Word("", TextStyle.Label.At(22)).Tone(Look.Mist);
        node.Add<ClickReaction>().Clicked += count.ShowList;

        Label Word(string text, TextStyle style)
        {
            var word = new Node("Word", node).Write(text, style);
            word.Wrap = false;
            return word;
        }
    }
}
