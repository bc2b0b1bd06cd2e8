namespace Velmora;

/// <summary>The end of a list that has more pages: a loading sign, or an error with a button to retry.</summary>
public sealed class ListFoot : Component
{
    private const float Height = 80;
    private const int Room = 104;

    private Node _coming = null!,
        _failed = null!;

    /// <summary>Side margin of a list with this width. Only lists as wide as the screen have one.</summary>
    internal static float Margin(float width) => width > Look.Content ? Look.Margin : 0;

    public static ListFoot On(Node place, Action tryAgain)
    {
        var width = place.Box.Size.X;
        var margin = Margin(width);
        var foot = place.Put("Foot", 0, 0, width, Height).Add<ListFoot>();
        foot._coming = foot.Node.Fill("Coming");
        foot._coming.AddLoading();
        var inner = width - 2 * margin;
        foot._failed = foot.Node.AddRow("Missing", margin, 0, inner, Height);
        foot._failed.Text("The rest got lost on the way", TextStyle.Body, 24, 0, inner - 224, Height).OneLine();
        foot._failed.AddButton("Try again", ButtonKind.Secondary, inner - 188, 8, 180, 64).Clicked += tryAgain;
        foot.Node.On = false;
        return foot;
    }

    public void Show(ScrollView? scroll, bool more, bool failed)
    {
        Node.On = more;
        (_coming.On, _failed.On) = (!failed, failed);
        if (scroll?.Content.Get<InfiniteLayoutGroup>() is not { } group)
            return;
        if (group.FootRoom != (more ? Room : 0))
        {
            group.FootRoom = more ? Room : 0;
            group.ForceLayoutCalculations();
        }
        if (!more)
            return;
        Node.SetParent(group.Node, Keep.Local);
        Node.Box.Pin(0.5f, 0, pivotToo: false);
        Node.Box.Place = new(0, group.padding.Bottom + Height / 2);
    }
}
