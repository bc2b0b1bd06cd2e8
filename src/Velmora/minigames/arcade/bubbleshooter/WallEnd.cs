namespace Velmora;

/// <summary>A wall that is taller than the screen ends softly below the score; what hangs higher comes into view with the scrolling.</summary>
public sealed class WallEnd : Component
{
    /// <summary>From the upper edge of the screen to the lower edge of a bubble or the ceiling.</summary>
    private const float Gone = 128,
        Whole = 176;

    internal CeilingMinigameAsset _ceiling = null!;

    protected override void OnLate()
    {
        var top = Node.FindParent<WorldRoot>()!.PlaceOf(Node).Y - Look.Height / 2;
        var bubbles = Node.Children;
        for (var i = 0; i < bubbles.Count; i++)
            Show(bubbles[i], bubbles[i].Position.Y - BubbleArt.Size / 2);
        Show(_ceiling.Node, _ceiling.LowerEdge);

        void Show(Node thing, float lowerEdge) =>
            thing.GetOrAdd<OpacityGroup>().Alpha = Math.Clamp((-top - lowerEdge - Gone) / (Whole - Gone), 0, 1);
    }
}
