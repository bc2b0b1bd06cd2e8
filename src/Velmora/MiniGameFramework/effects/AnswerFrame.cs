using SkiaSharp;

namespace Velmora;

/// <summary>The mark around an answer: a mint frame if it is correct, four coral corners if it is wrong.</summary>
public sealed class AnswerFrame : Graphic
{
    private const float Line = 8,
        Halo = 18;
    private static readonly SKPaint Pen = new()
    {
        IsAntialias = true,
        IsStroke = true,
        StrokeCap = SKStrokeCap.Round,
    };

    public AnswerFrame() => Hits = false;

    public bool Correct
    {
        get;
        set => Change(ref field, value);
    }
    public float Corner
    {
        get;
        set => Change(ref field, value);
    } = 58;
    public override float Overflow => Halo;
    protected override bool TellsChanges => true;

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        var corner = MathF.Min(Corner, MathF.Min(width, height) / 2);
        if (Correct)
        {
            // Add a glow, because some boards are almost mint.
            Stroke(Halo, 0.35f);
            Stroke(Line, 1);
            return;
        }
        // Add a cream edge, because some boards are almost coral.
        Corners(Look.Cream, Line * 3);
        Corners(Look.Coral, Line * 1.5f);

        void Corners(Rgba color, float line)
        {
            Pen.Color = color.ToSkColor(alpha);
            Pen.StrokeWidth = line;
            var d = corner * 2;
            canvas.DrawArc(new SKRect(0, 0, d, d), 180, 90, false, Pen);
            canvas.DrawArc(new SKRect(width - d, 0, width, d), 270, 90, false, Pen);
            canvas.DrawArc(new SKRect(width - d, height - d, width, height), 0, 90, false, Pen);
            canvas.DrawArc(new SKRect(0, height - d, d, height), 90, 90, false, Pen);
        }

        void Stroke(float line, float share)
        {
            Pen.Color = Look.MintText.ToSkColor(alpha * share);
            Pen.StrokeWidth = line;
            canvas.DrawRoundRect(0, 0, width, height, corner, corner, Pen);
        }
    }
}
