namespace Velmora;

/// <summary>The players that the local player follows, in a row; without any it takes no room.</summary>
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
        // Without an answer what is shown stays.
        if (ids != null)
            Init(_playerManager.Get(ids), onItemClicked);
        Show(Node.Parent!, Data is { Count: > 0 });
    }

    // Unseen it lies over other rows, which are to be tapped.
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
