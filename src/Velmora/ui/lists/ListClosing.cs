namespace Velmora;

/// <summary>
/// Fills the free space below a short list with a friendly face, a short text and a button for the next step. It disappears when the
/// list needs the space.
/// </summary>
public sealed class ListClosing : Component
{
    private const float Edge = 48,
        MinHeight = 300,
        MinBeside = 130,
        MaxBeside = 220,
        // Without a button, this much space stays free below the text for the picture in the background.
        Fair = 200;

    private InfiniteLayoutGroup _rows = null!;
    private Func<float, Node> _build = null!;
    private Node _window = null!;
    private Node? _shown;
    private float _minHeight;
    private (float, float, int) _seen;

    /// <param name="window">The node made by <see cref="ListTemplates.AddScrolling{T}"/>.</param>
    /// <param name="lead">Text of a button for the next step; empty for none.</param>
    public static ListClosing On(Node window, string face, string head, string line, string lead = "", Action? onLead = null)
    {
        var rows = window.Get<ScrollView>()!.Content.Get<InfiniteLayoutGroup>()!;
        // A child of the rows, so that it scrolls with them.
        var closing = rows.Node.Fill("Closing").Add<ListClosing>();
        (closing._window, closing._rows) = (window, rows);
        closing._minHeight = lead.Length > 0 ? MinHeight : MinHeight + Fair;
        closing._build = height =>
        {
            var place = closing.Node.Put("Next", 0, 0, window.Box.CurrentSize.X, height);
            if (height <= MaxBeside)
                place.AddEmptyBeside(face, head, line);
            else
                place.AddEmpty(face, head, line, lead, ButtonKind.Secondary, height)?.Clicked += () => onLead?.Invoke();
            return place;
        };
        return closing;
    }

    protected override void OnLaidOut()
    {
        var now = (_rows.preferredHeight, _window.Box.CurrentSize.Y, _rows.FootRoom);
        if (now == _seen)
            return;
        _seen = now;
        _shown?.Destroy();
        _shown = null;
        var (all, window, foot) = now;
        var padding = _rows.padding;
        var room = window - all - 2 * Edge;
        // An empty list has its own notice, and with a foot more rows will be loaded.
        if (all <= padding.Top + padding.Bottom || foot > 0 || room < MinBeside)
            return;
        Node.At(0, all - padding.Bottom + Edge, _window.Box.CurrentSize.X, room);
        _shown = _build(room < _minHeight ? Math.Min(room, MaxBeside) : Math.Max(Math.Min(room, 480), room * 0.9f));
    }
}
