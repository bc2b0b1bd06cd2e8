/*
 * Builds the titled genre row: a window 58 below the top that scrolls sideways, with one button
 * per genre. Visibility is calculated only horizontally, because the tiles never move vertically
 * inside the window.
 */
namespace Velmora;

/// <summary>A row of genres, below all other rows.</summary>
public sealed class MinigameGenreList : InfiniteList<MinigameGenre, MinigameGenreButton>
{
    public static MinigameGenreList On(Node node)
    {
        node.Text("By kind", TextStyle.Head, Look.Margin, 0, 500, 48).OneLine();
        var window = node.Put("Window", 0, 58, Look.Width, MinigameGenreButton.Height + 10);
        window.AddScrollingRow(new(MinigameGenreButton.Width, MinigameGenreButton.Height), 16);
        var list = window.Add<MinigameGenreList>();
        (list.CalculateVisibilityVertical, list.CalculateVisibilityHorizontal) = (false, true);
        return list;
    }
}
