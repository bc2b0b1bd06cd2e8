using SkiaSharp;

namespace Engine;

/// <summary>A soft shadow. Offset and blur are in units.</summary>
public readonly record struct Shadow(float X, float Y, float Blur, Rgba Color);

/// <summary>The look of a rounded rectangle. Only the fill is required.</summary>
public sealed record BoxStyle
{
    public Rgba Fill { get; init; } = Rgba.White;

    /// <summary>Bottom colour of a gradient that starts with <see cref="Fill"/>. Null for a plain fill.</summary>
    public Rgba? FillTo { get; init; }

    /// <summary>A gradient with any number of stops. Replaces <see cref="Fill"/> and <see cref="FillTo"/>.</summary>
    public Gradient? Gradient { get; init; }

    /// <summary>Whether the gradient runs from the upper left to the lower right corner instead of downwards.</summary>
    public bool Diagonal { get; init; }
    public float Corner { get; init; }

    /// <summary>Rounds only the top corners, as for sheets. <see cref="BottomOnly"/> rounds only the bottom ones.</summary>
    public bool TopOnly { get; init; }
    public bool BottomOnly { get; init; }

    /// <summary>Height of the darker edge at the bottom of raised buttons.</summary>
    public float Lip { get; init; }
    public Rgba LipColor { get; init; }

    /// <summary>Height of a white highlight along the inner top edge.</summary>
    public float TopLight { get; init; }
    public float TopLightAlpha { get; init; } = 0.5f;
    public float Border { get; init; }
    public Rgba BorderColor { get; init; }
    public bool Dashed { get; init; }
    public Shadow? Shadow { get; init; }

    /// <summary>A coloured glow around the box, as on selected items.</summary>
    public Shadow? Glow { get; init; }
}

/// <summary>A rounded rectangle.</summary>
public sealed class Box : PaintedGraphic
{
    private BoxStyle _style = new();

    public BoxStyle Style
    {
        get => _style;
        set
        {
            if (ReferenceEquals(_style, value))
                return;
            _style = value;
            Repaint();
        }
    }

    protected override object Look => _style;
    protected override bool PaintsApart => true;

    public override float Overflow => MathF.Max(Reach(_style.Shadow), Reach(_style.Glow));

    private static float Reach(Shadow? shadow) => shadow is { } s ? MathF.Max(MathF.Abs(s.X), MathF.Abs(s.Y)) + s.Blur * 1.5f : 0;

    protected override void Paint(SKCanvas canvas, float width, float height) => Paint(canvas, _style, width, height);

    public static void Paint(SKCanvas canvas, BoxStyle style, float width, float height)
    {
        using var outline = Round(style, 0, 0, width, height);
        using var paint = new SKPaint { IsAntialias = true };
        if (style.Glow is { } glow)
            DrawShadow(canvas, outline, glow, paint);
        if (style.Shadow is { } shadow)
            DrawShadow(canvas, outline, shadow, paint);

        if (style.Lip > 0)
        {
            paint.Color = style.LipColor.ToSkColor();
            canvas.DrawRoundRect(outline, paint);
        }
        var face = height - style.Lip;
        using var front = style.Lip > 0 ? Round(style, 0, 0, width, face) : new SKRoundRect(outline);
        using var shader = Shader(canvas, style, width, face);
        paint.Color = shader != null ? SKColors.White : style.Fill.ToSkColor();
        paint.Shader = shader;
        if (paint.Color.Alpha > 0)
            canvas.DrawRoundRect(front, paint);
        paint.Shader = null;

        if (style.TopLight > 0)
        {
            // Draw the part of the face that an equal, slightly lower face would not cover. So the highlight gets thinner at
            // the corners.
            using var lower = Round(style, 0, style.TopLight, width, face + style.TopLight);
            canvas.Save();
            canvas.ClipRoundRect(lower, SKClipOperation.Difference, antialias: true);
            paint.Color = SKColors.White.WithAlpha((byte)(255 * style.TopLightAlpha));
            canvas.DrawRoundRect(front, paint);
            canvas.Restore();
        }
        if (style.Border > 0)
        {
            var half = style.Border / 2;
            using var line = Round(style, half, half, width - half, height - half, half);
            paint.Color = style.BorderColor.ToSkColor();
            paint.IsStroke = true;
            paint.StrokeWidth = style.Border;
            using var dashes = style.Dashed ? SKPathEffect.CreateDash([style.Border * 3.2f, style.Border * 2.2f], 0) : null;
            paint.PathEffect = dashes;
            canvas.DrawRoundRect(line, paint);
        }
    }

    private static void DrawShadow(SKCanvas canvas, SKRoundRect outline, Shadow shadow, SKPaint paint)
    {
        using var blur = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, MathF.Max(0.1f, shadow.Blur / 2));
        paint.MaskFilter = blur;
        paint.Color = shadow.Color.ToSkColor();
        canvas.Save();
        canvas.Translate(shadow.X, shadow.Y);
        canvas.DrawRoundRect(outline, paint);
        canvas.Restore();
        paint.MaskFilter = null;
    }

    private static SKShader? Shader(SKCanvas canvas, BoxStyle style, float width, float height)
    {
        var gradient = style.Gradient ?? (style.FillTo is { } second ? new Gradient(style.Fill, second) : null);
        return style.Diagonal ? gradient?.Shader(default, new(width, height)) : gradient?.Down(canvas, height);
    }

    private static SKRoundRect Round(BoxStyle style, float left, float top, float right, float bottom, float less = 0)
    {
        var rect = new SKRect(left, top, right, bottom);
        var corner = MathF.Max(0, MathF.Min(style.Corner - less, MathF.Min(rect.Width, rect.Height) / 2));
        var round = new SKRoundRect();
        var up = new SKPoint(style.BottomOnly ? 0 : corner, style.BottomOnly ? 0 : corner);
        var down = new SKPoint(style.TopOnly ? 0 : corner, style.TopOnly ? 0 : corner);
        round.SetRectRadii(rect, [up, up, down, down]);
        return round;
    }
}
