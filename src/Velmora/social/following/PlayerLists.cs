namespace Velmora;

/// <summary>Shared parts of player lists: the scrolling column, and rows that react to taps as a whole.</summary>
public static class PlayerLists
{
    private const int Gap = 12;

    /// <param name="below">Space at the end for controls that float above the page.</param>
    public static TList On<TList, TItem>(Node window, int below = 40)
        where TList : InfiniteList<IPlayer, TItem>, new()
        where TItem : InfiniteListItem<IPlayer>
    {
        window.AddScrollingColumn(Gap, new((int)Look.Margin, (int)Look.Margin, 6, below));
        return window.Add<TList>();
    }

    public static Node Row(string name, float height)
    {
        var row = new Node(name);
        row.Box.Size = new(Look.Content, height);
        row.AddBox(Styles.Row);
        return row;
    }
}
