/*
 * Animates a burst of pieces inside one graphic instead of giving each piece a node. Fly stores
 * the pieces and starts a tween that advances one shared clock. Draw derives the place and size of
 * each piece from that clock, so pieces hold no changing state. Call Fly with at least one piece,
 * because Max throws on an empty array.
 */
using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>Draws all pieces of one burst. It is destroyed when the last piece has disappeared.</summary>
public sealed class Particles : Graphic
{
    /// <param name="Peak">Maximum scale, or the diameter of a ring.</param>
    /// <param name="Delay">Seconds before the piece starts.</param>
    public readonly record struct Piece(Rgba Color, Vector2 Start, Vector2 Goal, float Turn, float Peak, float Delay, bool Ring = false);

    private const float Grown = 0.3f,
        RingLine = 0.1f,
        RingAlpha = 0.6f;
    private static readonly SKPaint Paint = new() { IsAntialias = true };

    private Graphic? _template;
    private Piece[] _pieces = [];
    private float _time,
        _duration;

    public Particles() => Hits = false;

    // The pieces may leave the rectangle of the node.
    public override float Overflow => -1;

    public void Fly(Graphic? template, Piece[] pieces, float duration)
    {
        (_template, _pieces, _duration) = (template, pieces, duration);
        Order = template?.Order ?? 0;
        // The last piece decides the end: a duration of 1 and a longest delay of 0.5 give 1.5
        // seconds.
        var end = duration + pieces.Max(piece => piece.Delay);
        TweenExtensions.Value(this, () => _time, time => _time = time, end, end).Ease(Ease.Linear).OnEnd(Node.Destroy);
    }

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        foreach (var piece in _pieces)
        {
            // Progress of this piece from 0 to 1. Outside that range it has not started or has
            // already finished, so it is skipped.
            var time = (_time - piece.Delay) / _duration;
            if (time is <= 0 or >= 1)
                continue;
            var place = Vector2.Lerp(piece.Start, piece.Goal, Ease.OutQuad.At(time));
            // Grows to Peak in the first 30% and then shrinks to 0. At 0.15 the size is 75% of
            // Peak, at 0.65 it is 50%.
            var size = piece.Peak * (time < Grown ? Ease.OutQuad.At(time / Grown) : 1 - Ease.InOutSine.At((time - Grown) / (1 - Grown)));
            canvas.Save();
            // Places are relative to the centre with y pointing up, but the canvas counts y
            // downwards.
            canvas.Translate(width / 2 + place.X, height / 2 - place.Y);
            if (piece.Ring)
            {
                DrawRing(canvas, piece, size, alpha);
            }
            else
            {
                canvas.RotateDegrees(piece.Turn);
                canvas.Scale(size);
                DrawPiece(canvas, piece.Color, alpha);
            }
            canvas.Restore();
        }
    }

    private static void DrawRing(SKCanvas canvas, in Piece piece, float size, float alpha)
    {
        Paint.Color = piece.Color.ToSkColor(alpha * RingAlpha);
        Paint.IsStroke = true;
        Paint.StrokeWidth = size * RingLine;
        canvas.DrawCircle(0, 0, size / 2, Paint);
        // DrawPiece uses the same paint and expects it to fill.
        Paint.IsStroke = false;
    }

    private void DrawPiece(SKCanvas canvas, Rgba color, float alpha)
    {
        if (_template.Exists())
        {
            var size = _template.Node.Box.Size;
            // The template draws from its top left corner, so shift it by half its size to turn
            // and scale around its centre.
            canvas.Translate(-size.X / 2, -size.Y / 2);
            _template.Color = color;
            _template.Draw(canvas, size.X, size.Y, alpha);
            return;
        }
        Paint.Color = color.ToSkColor(alpha);
        canvas.DrawRoundRect(-26, -16, 52, 32, 10, 10, Paint);
    }
}
