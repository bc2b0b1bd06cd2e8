namespace Velmora;

/// <summary>Fades out the top of a wall that is taller than the screen. These bubbles become visible as the wall scrolls.</summary>
public sealed class WallEnd : Component
{
    /// <summary>Distance from the top of the screen to the lower edge of a bubble or the ceiling.</summary>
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
