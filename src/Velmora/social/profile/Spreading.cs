namespace Velmora;

public static class Spreading
{
    /// <summary>Places the visible nodes side by side with equal widths. Their heights do not change.</summary>
    public static void Spread(this IReadOnlyCollection<Node> nodes, float width, float gap)
    {
        var shown = nodes.Where(node => node.On).ToList();
        var each = (width - gap * (shown.Count - 1)) / shown.Count;
        for (var i = 0; i < shown.Count; i++)
            shown[i].At(i * (each + gap), 0, each, shown[i].Box.Size.Y);
    }
}
