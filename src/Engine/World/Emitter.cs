using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>A range from which each particle gets a random value.</summary>
public readonly record struct Span(float From, float To)
{
    public static implicit operator Span(float value) => new(value, value);

    public float Draw() => float.Lerp(From, To, Random.Shared.NextSingle());
}

/// <summary>
/// Creates particles such as smoke, snow or sparks, continuously or in bursts. Particles stay in place in the world when the
/// node moves, and disappear when it is deactivated. They use their own random numbers, so that seeded rounds stay the same.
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
    /// Particles that one emitter may have while new ones are added, several times what any effect needs. A node that is moved
    /// very far in one frame would otherwise leave thousands on its path.
    /// </summary>
    private const int MaxPieces = 300;

    /// <summary>
    /// Particles of all emitters that are drawn in a frame, more than any game needs. Hundreds of simultaneous bursts would be
    /// too slow without graphics hardware.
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

    /// <summary>Particles per second.</summary>
    public float Rate { get; set; }

    /// <summary>Particles for each unit that the node moves.</summary>
    public float PerUnit { get; set; }

    /// <summary>Seconds until a particle disappears.</summary>
    public Span Life { get; set; } = 0.5f;

    /// <summary>Units per second.</summary>
    public Span Speed { get; set; }

    /// <summary>Degrees, counter-clockwise from the right. Rotates with the node.</summary>
    public Span Direction { get; set; } = new(0, 360);

    /// <summary>Acceleration of all particles in units per second, each second.</summary>
    public Vector2 Pull { get; set; }

    /// <summary>Diameter at the start. At the end it is multiplied by <see cref="Growth"/>.</summary>
    public Span Size { get; set; } = 12;
    public float Growth { get; set; }

    /// <summary>Maximum distance from the node's middle at which a particle starts.</summary>
    public float Spread { get; set; }
    public IReadOnlyList<Rgba> Colors { get; set; } = [Rgba.White];

    /// <summary>Rotation in degrees per second, for particles with a sprite.</summary>
    public Span Spin { get; set; }

    /// <summary>Share of its life in which a particle fades in.</summary>
    public float FadeIn { get; set; }

    /// <summary>Opacity of a particle at its end.</summary>
    public float EndAlpha { get; set; }

    /// <summary>Look of the particles. Null for dots.</summary>
    public Sprite? Sprite { get; set; }

    /// <summary>Whether new particles are added. Existing ones continue when it is off.</summary>
    public bool Playing
    {
        get;
        set
        {
            // No particles are added for the distance that the node has moved in the meantime.
            _resumes |= value && !field;
            field = value;
        }
    } = true;

    public int Count => _pieces.Count;

    // Negative means unlimited: particles may fly anywhere.
    public override float Overflow => -1;
    protected override bool TellsChanges => Count == 0;

    /// <summary>Adds this many particles at once.</summary>
    public void Burst(int count)
    {
        var transform = WorldDrawing.ToPlace(Node);
        for (var i = 0; i < count; i++)
            Add(transform, transform.Translation);
    }

    /// <summary>Adds one particle with this position and speed, relative to the node.</summary>
    public void Throw(Vector2 from, Vector2 speed)
    {
        var transform = WorldDrawing.ToPlace(Node);
        Add(Vector2.Transform(from, transform), Vector2.TransformNormal(speed, transform));
    }

    public void Clear() => _pieces.Clear();

    /// <summary>Adds no more particles, and destroys the node after the last one has disappeared.</summary>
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
        var transform = WorldDrawing.ToPlace(Node);
        var place = transform.Translation;
        if (_resumes)
            (_last, _resumes) = (place, false);
        var gained = Rate * App.Clock.Delta + PerUnit * Vector2.Distance(_last, place);
        var count = (int)MathF.Min(_owed + gained, Math.Max(0, MaxPieces - _pieces.Count));
        // Spread the new particles along the path of this frame, instead of putting all at its end.
        for (var i = 1; i <= count; i++)
            Add(transform, Vector2.Lerp(_last, place, Math.Clamp((i - _owed) / gained, 0, 1)));
        // Particles beyond the limit are dropped.
        _owed = _owed + gained - count is < 1 and var rest ? rest : 0;
        _last = place;
    }

    private void Add(in Matrix3x2 transform, Vector2 place)
    {
        var (sin, cos) = MathF.SinCos(Direction.Draw() * MathF.PI / 180);
        var direction = Vector2.TransformNormal(new(cos, sin), transform);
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
