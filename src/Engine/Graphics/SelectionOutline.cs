/*
 * Draws the target subtree a second time into a layer whose paint widens the result and turns it
 * one colour, so the subtree drawn on top leaves just a rim visible.
 */
using SkiaSharp;

namespace Engine;

/// <summary>
/// Draws an outline in one colour around a subtree. Put it behind the subtree, on a node with the same place and size.
/// </summary>
public sealed class SelectionOutline : Graphic
{
    private readonly SKPaint _paint = new();
    private (float, Rgba) _made;
    private bool _drawing;

    public SelectionOutline() => Hits = false;

    public Node? Of { get; set; }
    public float Width { get; set; } = 6;
    public override float Overflow => Width;

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        // The flag ends the recursion if drawing the subtree reaches this outline again.
        if (_drawing || Of is not { } node || !node.Exists())
            return;
        if (_made != (Width, Color))
        {
            _made = (Width, Color);
            using var wide = SKImageFilter.CreateDilate(Width, Width);
            using var tone = SKColorFilter.CreateBlendMode(Color.ToSkColor(), SKBlendMode.SrcIn);
            // Widening runs first; SrcIn then keeps the widened alpha and replaces the colours.
            _paint.ImageFilter = SKImageFilter.CreateColorFilter(tone, wide);
        }
        _drawing = true;
        // The filter is applied at Restore. For 100 by 50 and Width 6, the bounds run from -6 to
        // 106 and -6 to 56.
        canvas.SaveLayer(new SKRect(-Width, -Width, width + Width, height + Width), _paint);
        try
        {
            Renderer.DrawInside(canvas, node, new SKRect(0, 0, width, height), alpha);
        }
        finally
        {
            canvas.Restore();
            _drawing = false;
        }
    }

    protected override void OnDestroy() => _paint.Dispose();
}
