using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>A value for each piece, drawn between two.</summary>
public readonly record struct Span(float From, float To)
{
    public static implicit operator Span(float value) => new(value, value);

    public float Draw() => float.Lerp(From, To, Random.Shared.NextSingle());
}

/// <summary>
/// Leaves small pieces behind, again and again or all at once: smoke, snow, sparks. They stay in the world while the node moves
/// on and go with it when it is switched off. Its chance never touches a round's.
/// </summary>
public sealed class Emitter : Graphic
{
    private readonly record struct Piece(
        Vector2 Place,
        Vector2 Way,
        float Turn,
        float Spin,
        float Size,
        float Life,
        Rgba Color,
        double Born
    );

    /// <summary>
    /// Pieces that there are while new ones come, several times as many as anything leaves that can be followed. Whoever is put far away,
    /// or flies without measure, leaves no more on the way, however long that is.
    /// </summary>
    private const int Most = 300;

    /// <summary>
    /// Pieces of all emitters that a frame shows, more than any game needs. Hundreds of things that each burst at once are too much for a
    /// device without graphics hardware.
    /// </summary>
    private const int MaxShown = 1000;

    private static readonly SKPaint Paint = new() { IsAntialias = true };
    private static (long Frame, int Pieces) _shown;

    private readonly List<Piece> _pieces = [];
    private SpriteImage _image;
    private Vector2 _last;
    private float _owed;
    private bool _dying,
        _resumes;

    public Emitter() => Hits = false;

    /// <summary>Pieces a second.</summary>
    public float Rate { get; set; }

    /// <summary>Pieces for each unit of the way that the node goes.</summary>
    public float PerUnit { get; set; }

    /// <summary>Seconds that a piece lasts.</summary>
    public Span Life { get; set; } = 0.5f;

    /// <summary>Units a second.</summary>
    public Span Speed { get; set; }

    /// <summary>Degrees, counter-clockwise from the right, turning with the node.</summary>
    public Span Direction { get; set; } = new(0, 360);

    /// <summary>Added to the speed of every piece each second.</summary>
    public Vector2 Pull { get; set; }

    /// <summary>Diameter at first; <see cref="Growth"/> says how many times as large it is at the end.</summary>
    public Span Size { get; set; } = 12;
    public float Growth { get; set; }

    /// <summary>How far from the node's middle a piece may start.</summary>
    public float Spread { get; set; }
    public IReadOnlyList<Rgba> Colors { get; set; } = [Rgba.White];

    /// <summary>Degrees a second that a piece with a picture turns.</summary>
    public Span Spin { get; set; }

    /// <summary>Share of its life in which a piece comes into sight.</summary>
    public float FadeIn { get; set; }

    /// <summary>How much of a piece still shows at its end.</summary>
    public float EndAlpha { get; set; }

    /// <summary>What a piece looks like; without one it is a dot.</summary>
    public Sprite? Sprite { get; set; }

    /// <summary>Off, no new pieces come; those that fly fly on.</summary>
    public bool Playing
    {
        get;
        set
        {
            // The way gone meanwhile stays clean.
            _resumes |= value && !field;
            field = value;
        }
    } = true;

    public int Count => _pieces.Count;

    // The pieces fly as far as they like.
    public override float Overflow => -1;
    protected override bool TellsChanges => Count == 0;

    /// <summary>That many at once.</summary>
    public void Burst(int count)
    {
        var way = WorldDrawing.ToPlace(Node);
        for (var i = 0; i < count; i++)
            Add(way, way.Translation);
    }

    /// <summary>One piece with a place and a speed of its own, as seen from the node.</summary>
    public void Throw(Vector2 from, Vector2 speed)
    {
        var way = WorldDrawing.ToPlace(Node);
        Add(Vector2.Transform(from, way), Vector2.TransformNormal(speed, way));
    }

    public void Clear() => _pieces.Clear();

    /// <summary>Nothing new comes, and with the last piece the node goes too.</summary>
    public void FadeAway() => (Playing, _dying) = (false, true);

    protected override void OnShow()
    {
        _pieces.Clear();
        _last = WorldDrawing.ToPlace(Node).Translation;
        _owed = 0;
    }

    protected override void OnLate()
    {
        var now = App.Clock.Time;
        for (var i = _pieces.Count - 1; i >= 0; i--)
        {
            if (now - _pieces[i].Born < _pieces[i].Life)
                continue;
            _pieces[i] = _pieces[^1];
            _pieces.RemoveAt(_pieces.Count - 1);
        }
        if (Playing)
            Emit();
        else if (_dying && _pieces.Count == 0)
            Node.Destroy();
    }

    private void Emit()
    {
        var way = WorldDrawing.ToPlace(Node);
        var place = way.Translation;
        if (_resumes)
            (_last, _resumes) = (place, false);
        var gained = Rate * App.Clock.Delta + PerUnit * Vector2.Distance(_last, place);
        var count = (int)MathF.Min(_owed + gained, Math.Max(0, Most - _pieces.Count));
        // They lie along the way of this frame, not in a heap at its end.
        for (var i = 1; i <= count; i++)
            Add(way, Vector2.Lerp(_last, place, Math.Clamp((i - _owed) / gained, 0, 1)));
        // What is owed beyond them is forgotten.
        _owed = _owed + gained - count is < 1 and var rest ? rest : 0;
        _last = place;
    }

    private void Add(in Matrix3x2 way, Vector2 place)
    {
        var (sin, cos) = MathF.SinCos(Direction.Draw() * MathF.PI / 180);
        var direction = Vector2.TransformNormal(new(cos, sin), way);
        var scale = direction.Length();
        if (scale > 0)
            direction /= scale;
        Add(place + direction * (Spread * Random.Shared.NextSingle() * scale), direction * Speed.Draw());
    }

    private void Add(Vector2 place, Vector2 speed) =>
        _pieces.Add(
            new(
                place,
                speed,
                Sprite == null ? 0 : Random.Shared.Next(360),
                Spin.Draw(),
                Size.Draw(),
                Life.Draw(),
                Colors[Random.Shared.Next(Colors.Count)],
                App.Clock.Time
            )
        );

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        if (_pieces.Count == 0 || !WorldDrawing.Enter(canvas, Node))
            return;
        var seen = canvas.LocalClipBounds;
        if (_shown.Frame != App.Clock.Frame)
            _shown = (App.Clock.Frame, 0);
        foreach (var piece in _pieces)
        {
            var age = (float)(App.Clock.Time - piece.Born);
            var share = Math.Clamp(age / piece.Life, 0, 1);
            var place = piece.Place + piece.Way * age + Pull * (age * age / 2);
            var size = piece.Size * float.Lerp(1, Growth, share);
            if (size <= 0.2f || !seen.IntersectsWith(SKRect.Create(place.X - size, place.Y - size, 2 * size, 2 * size)))
                continue;
            if (++_shown.Pieces > MaxShown)
                break;
            var shown = alpha * (share < FadeIn ? share / FadeIn : float.Lerp(1, EndAlpha, (share - FadeIn) / (1 - FadeIn)));
            if (Sprite == null)
            {
                Paint.Color = (piece.Color * Color).ToSkColor(shown);
                canvas.DrawCircle(place.X, place.Y, size / 2, Paint);
                continue;
            }
            canvas.Save();
            canvas.Translate(place.X, place.Y);
            canvas.RotateDegrees(piece.Turn + piece.Spin * age);
            canvas.Scale(size / piece.Size, -size / piece.Size);
            var half = piece.Size / 2;
            Sprite.Draw(canvas, new SKRect(-half, -half, half, half), ref _image, shown, piece.Color * Color);
            canvas.Restore();
        }
        canvas.Restore();
    }
}
