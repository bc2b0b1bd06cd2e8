namespace Velmora;

/// <summary>
/// Sets the font size of the label on the same node to the height of its rectangle, within the limits. A limit of 0 is none.
/// </summary>
public sealed class HeightToFontSize : Component
{
    private const float Unchanged = 0.1f;

    private float _lastProcessedHeight;

    public float MinFontSize { get; set; }
    public float MaxFontSize { get; set; }

    protected override void OnShow()
    {
        if (Node.Get<Label>() is { } label)
            label.SmallestSize = 0;
        OnResize();
    }

    protected override void OnHide() => _lastProcessedHeight = -1;

    protected override void OnResize()
    {
        var height = Node.Box.CurrentSize.Y;
        if (!ActiveAndEnabled || Node.Get<Label>() is not { } label || MathF.Abs(height - _lastProcessedHeight) < Unchanged)
            return;
        var size = MathF.Max(height, MinFontSize);
        label.Size = MaxFontSize > 0 ? MathF.Min(size, MaxFontSize) : size;
        _lastProcessedHeight = height;
    }
}
