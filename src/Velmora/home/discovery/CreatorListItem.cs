/*
 * Shows one player as a face with a name below it, for use in a scrolling list. Refresh draws what
 * is already known, then loads the profile and draws again.
 */
namespace Velmora;

public sealed class CreatorListItem : InfiniteListItem<IPlayer>
{
    /// <summary>
    /// CreatorList sizes its window and cells with these values, so Build has to fit its content
    /// into them.
    /// </summary>
    public const float Width = 130,
        Height = 168;

    [WidgetPool("CreatorListItem", 6)]
    public sealed class Factory : WidgetFactory<CreatorListItem>;

    private Avatar _playerWidget = null!;
    private Label _name = null!;

    public override async void Refresh()
    {
        if (Data is not { } player)
            return;
        Introduce(player);
        await player.RefreshPlayer(false);
        // The item may have received another player during the await, or have been destroyed.
        if (Data == player && this.Exists())
            Introduce(player);
    }

    private void Introduce(IPlayer player)
    {
        _playerWidget.Introduce(player);
        _name.Text = player.shortenedName;
    }

    [Template("Injected/Widgets/CreatorListItem")]
    private static Node Build()
    {
        var node = new Node("Creator");
        node.Box.Size = new(Width, Height);
        var item = node.Add<CreatorListItem>();
        item._playerWidget = Avatar.On(node.Put("Face", 5, 4, 120, 120), "avatars/default-player");
        item._name = node.Text("", TextStyle.Name.At(24), 0, 132, Width, 32, Align.Middle).Shrink(20).OneLine();
        node.Add<ClickReaction>();
        return node;
    }
}
