namespace Velmora;

/// <summary>Makes a scroll view as wide as its content, at most as wide as the parent.</summary>
public sealed class ScrollrectWidthController : Component
{
    // Seconds to wait until the content is filled and laid out.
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
