/*
 * Draws a night-coloured layer over its node with a round hole in it. `Open` places the hole and
 * starts two tweens, one for the darkness and one for the radius; `Draw` paints from the values
 * they change, and `Close` stops them and resets both.
 */
using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>Darkens the board except for a round spot.</summary>
public sealed class Spotlight : Graphic
{
    private static readonly Rgba Night = "#7C6AD8";

    // Multiply keeps the colours of things as if at night, and white changes nothing.
    private static readonly SKPaint Paint = new() { BlendMode = SKBlendMode.Multiply, IsAntialias = true };

    private readonly SKRoundRect _light = new();
    private float _dark,
        _radius;
    private Vector2 _place;

    public Spotlight() => Hits = false;

    protected override bool TellsChanges => true;

    /// <param name="place">Centre of the spot in world coordinates.</param>
    public void Open(Vector2 place, float radius, float duration)
    {
        var local = Node.ToLocal(place);
        // Canvas coordinates start at the top left and grow downwards, so the height is measured
        // from the top edge.
        _place = new(local.X - Node.Box.Area.X, Node.Box.Area.Top - local.Y);
        Node.On = true;
        TweenExtensions.Value(this, () => 0, dark => Change(ref _dark, dark), 1, 0.2f);
        TweenExtensions.Value(this, () => 0, size => Change(ref _radius, size), radius, duration).Ease(Ease.OutBack);
    }

    public void Close()
    {
        // Both tweens belong to `this`. They must stop before the reset, or they would write new
        // values over the zeros.
        Tweens.Kill(this);
        Node.On = false;
        (_dark, _radius) = (0, 0);
    }

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        _light.SetOval(new(_place.X - _radius, _place.Y - _radius, _place.X + _radius, _place.Y + _radius));
        // The paint is shared, so its colour is set at each draw. Fading moves it towards white,
        // which multiplies to no change.
        Paint.Color = Rgba.Lerp(Rgba.White, Night, _dark * alpha).ToSkColor();
        canvas.Save();
        canvas.ClipRoundRect(_light, SKClipOperation.Difference, antialias: true);
        canvas.DrawRect(0, 0, width, height, Paint);
        canvas.Restore();
    }
}
