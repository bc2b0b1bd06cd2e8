using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>A filled outline of any form, such as a polygon.</summary>
public class Shape : Graphic
{
    private static readonly SKPaint Paint = new() { IsAntialias = true };

    private OutlineCache _path;
    private Gradient? _gradient;
    private SKShader? _shader;
    private float _shaded;

    /// <summary>Returns the outline for a width and height, in units from the upper left corner with y downwards.</summary>
    public Func<float, float, SKPath>? Outline
    {
        get => _path.Make;
        set
        {
            _path.Make = value;
            Touch();
        }
    }

    /// <summary>Runs from top to bottom. Null for the plain colour.</summary>
    public Gradient? Gradient
    {
        get => _gradient;
        set
        {
            _gradient = value;
            _shader = null;
            Touch();
        }
    }

    /// <summary>Width of a line along the outline. 0 for none.</summary>
    public float Border
    {
        get;
        set => Change(ref field, value);
    }
    public Rgba BorderColor
    {
        get;
        set => Change(ref field, value);
    } = Rgba.White;

    public override float Overflow => Border;
    protected override bool TellsChanges => true;

    /// <summary>Call when <see cref="Outline"/> would return a different path for the same size.</summary>
    public void Redraw()
    {
        _path.Forget();
        Touch();
    }

    /// <summary>An outline through these corners, given as shares (0 to 1) of the size from the upper left.</summary>
    public static Func<float, float, SKPath> Polygon(params Vector2[] corners) =>
        (width, height) =>
        {
            using var path = new SKPathBuilder();
            path.AddPoly(Array.ConvertAll(corners, corner => new SKPoint(corner.X * width, corner.Y * height)), close: true);
            return path.Detach();
        };

    public override bool Contains(Vector2 local) => base.Contains(local) && (Outline == null || _path.Contains(Node.Box.Area, local));

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        if (Outline == null)
            return;
        var path = _path.Get(width, height);
        if (_gradient != null && (_shader == null || _shaded != height))
            (_shader, _shaded) = (_gradient.Down(canvas, height), height);
        Paint.Shader = _shader;
        Paint.Color = _shader == null ? Color.ToSkColor(alpha) : Rgba.White.ToSkColor(alpha * Color.A);
        canvas.DrawPath(path, Paint);
        Paint.Shader = null;
        if (Border <= 0)
            return;
        Paint.Color = BorderColor.ToSkColor(alpha);
        Paint.IsStroke = true;
        Paint.StrokeWidth = Border;
        Paint.StrokeJoin = SKStrokeJoin.Round;
        canvas.DrawPath(path, Paint);
        Paint.IsStroke = false;
    }
}

/// <summary>A sector of a disc, as on a clock. A full turn gives an ellipse.</summary>
public sealed class Sector : Graphic
{
    private static readonly SKPaint Paint = new() { IsAntialias = true };

    /// <summary>Share of a full turn that is drawn, 0 to 1, clockwise.</summary>
    public float Arc
    {
        get;
        set => Change(ref field, value);
    } = 1;

    /// <summary>Start as a share of a full turn, clockwise from the top.</summary>
    public float From
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>Width of the line when only a ring is drawn; 0 for a filled sector.</summary>
    public float Ring
    {
        get;
        set => Change(ref field, value);
    }
    protected override bool TellsChanges => true;

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        if (Arc <= 0)
            return;
        Paint.Color = Color.ToSkColor(alpha);
        var oval = new SKRect(0, 0, width, height);
        if (Ring > 0)
        {
            oval.Inflate(-Ring / 2, -Ring / 2);
            Paint.IsStroke = true;
            Paint.StrokeWidth = Ring;
        }
        if (Arc >= 1)
            canvas.DrawOval(oval, Paint);
        else
            canvas.DrawArc(oval, From * 360 - 90, Arc * 360, useCenter: Ring <= 0, Paint);
        Paint.IsStroke = false;
    }
}

/// <summary>A line through points in the node's own coordinates, with round ends and corners.</summary>
public sealed class LineStrip : Graphic
{
    private static readonly SKPaint Paint = new()
    {
        IsAntialias = true,
        IsStroke = true,
        StrokeCap = SKStrokeCap.Round,
        StrokeJoin = SKStrokeJoin.Round,
    };

    private readonly List<Vector2> _points = [];
    private SKPath? _path;
    private SKShader? _shader;
    private Rgba _shadedFrom,
        _shadedTo;
    private SKPathEffect? _dots;
    private float _dotted;

    public LineStrip() => Hits = false;

    public float Width
    {
        get;
        set => Change(ref field, value);
    } = 8;

    /// <summary>Draws a row of round dots instead of the line.</summary>
    public bool Dotted
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>Colour at the end of a gradient along the line. Null for one colour.</summary>
    public Rgba? EndColor
    {
        get;
        set => Change(ref field, value);
    }

    public IReadOnlyList<Vector2> Points => _points;

    // Negative means unlimited: the points may lie anywhere.
    public override float Overflow => -1;
    protected override bool TellsChanges => true;

    public void Set(params ReadOnlySpan<Vector2> points)
    {
        _points.Clear();
        _points.AddRange(points);
        _path = null;
        _shader = null;
        Touch();
    }

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        if (_points.Count < 2)
            return;
        _path ??= Trace();
        Paint.StrokeWidth = Width;
        Paint.Color = Color.ToSkColor(alpha);
        if (Dotted)
        {
            if (_dotted != Width)
                (_dots, _dotted) = (SKPathEffect.CreateDash([0.01f, Width * 2], 0), Width);
            Paint.PathEffect = _dots;
        }
        if (EndColor is { } end)
        {
            if (_shader == null || _shadedFrom != Color || _shadedTo != end)
            {
                (_shadedFrom, _shadedTo) = (Color, end);
                _shader = SKShader.CreateLinearGradient(
                    At(_points[0]),
                    At(_points[^1]),
                    [Color.ToSkColor(), end.ToSkColor()],
                    SKShaderTileMode.Clamp
                );
            }
            Paint.Shader = _shader;
            Paint.Color = Rgba.White.ToSkColor(alpha);
        }
        var area = Node.Rect?.Area ?? default;
        canvas.Save();
        canvas.Translate(-area.X, area.Top);
        canvas.DrawPath(_path, Paint);
        canvas.Restore();
        Paint.Shader = null;
        Paint.PathEffect = null;
    }

    private static SKPoint At(Vector2 point) => new(point.X, -point.Y);

    private SKPath Trace()
    {
        using var path = new SKPathBuilder();
        path.MoveTo(At(_points[0]));
        for (var i = 1; i < _points.Count; i++)
            path.LineTo(At(_points[i]));
        return path.Detach();
    }
}
