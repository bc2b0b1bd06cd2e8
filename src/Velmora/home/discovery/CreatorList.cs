namespace Velmora;

/// <summary>A row of the players that the local player follows. Without any it takes no room.</summary>
public sealed class CreatorList : InfiniteList<IPlayer, CreatorListItem>
{
    [Inject]
    private readonly ISocial _social = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly PlayerManager _playerManager = null!;

    public async void Init(Action<IPlayer> onItemClicked)
    {
        var ids = await _social.GetSocialList(_localUser.velmoraID, FollowListType.FOLLOWING);
        if (!ActiveAndEnabled)
            return;
        // Keep the current list when the request has failed.
        if (ids != null)
            Init(_playerManager.Get(ids), onItemClicked);
        Show(Node.Parent!, Data is { Count: > 0 });
    }

    // A hidden row overlaps other rows, so it must not take their taps.
    private static void Show(Node row, bool shown)
    {
        row.GetOrAdd<LayoutElement>().Ignore = !shown;
        var group = row.GetOrAdd<OpacityGroup>();
        (group.Alpha, group.BlocksHits) = (shown ? 1 : 0, shown);
    }

    public static CreatorList On(Node node)
    {
        Show(node, false);
        node.Text("Players you follow", TextStyle.Head, Look.Margin, 0, 600, 48).OneLine();
        var window = node.Put("Window", 0, 58, Look.Width, CreatorListItem.Height);
        window.AddScrollingRow(new(CreatorListItem.Width, CreatorListItem.Height), 16);
        var list = window.Add<CreatorList>();
        (list.CalculateVisibilityVertical, list.CalculateVisibilityHorizontal) = (false, true);
        return list;
    }
}
