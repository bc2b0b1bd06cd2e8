namespace Velmora;

/// <summary>A scroll view that is only as wide as its content while that is narrower than the parent.</summary>
public sealed class ScrollrectWidthController : Component
{
    // The content is filled and laid out first.
    private const float Settling = 0.3f;

    public Node Content { get; set; } = null!;

    protected override void OnShow() =>
        App
            .Timers.After(
                Settling,
                () =>
                {
                    if (Node.Parent?.Rect is not { Size.X: > 0 } parent)
                        return;
                    Node.Box.AnchorMax = Node.Box.AnchorMax with { X = MathF.Min(1, Content.Box.Width / parent.Size.X) };
                }
            )
            .In(UntilHidden);
}
