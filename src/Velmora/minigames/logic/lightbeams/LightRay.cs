/*
 * Draws the beam as stacked lines through the given points and moves a spark along them. Show
 * stores the points, measures them and starts a run; OnFrame then advances the run and At turns
 * its progress into a place. A run either starts over through Begin or, with once, ends at the
 * last point.
 */
using System.Numerics;

namespace Velmora;

/// <summary>The beam: a bright line with a spark that runs along it again and again.</summary>
public sealed class LightRay : Component
{
    private const float RunTime = 0.75f,
        FastRun = 0.45f,
        SparkSide = 84;
    /// <summary>
    /// Ordered from the wide glow to the narrow core; Show treats the last entry as the core.
    /// </summary>
    private static readonly (float Width, float Alpha)[] Layers = [(34, 0.25f), (20, 0.55f), (9, 1)];

    private readonly LineStrip[] _lines = new LineStrip[Layers.Length];
    private Node _runner = null!,
        _end = null!;
    private Vector2[] _points = [];
    /// <summary>
    /// _run is the covered share of the path, from 0 to 1, so a long beam takes as long as a short
    /// one.
    /// </summary>
    private float _length,
        _run;
    private bool _runsOnce;

    /// <summary>Raised when the spark leaves the gun.</summary>
    public event Action? Started;

    /// <summary>Raised when the spark reaches the end of the beam.</summary>
    public event Action? Arrived;

    public static LightRay New(Node board)
    {
        var node = board.Fill("Ray");
        var ray = node.Add<LightRay>();
        for (var i = 0; i < Layers.Length; i++)
        {
            ray._lines[i] = node.Fill("Light").Add<LineStrip>();
            ray._lines[i].Width = Layers[i].Width;
        }
        ray._runner = Spark("Runner", 0.7f);
        ray._runner.On = false;
        ray._end = Spark("End", 1);
        return ray;

        Node Spark(string name, float scale)
        {
            var spark = new Node(name, node);
            spark.Box.Size = new(SparkSide * scale);
            var picture = spark.Add<SpritePicture>();
            (picture.Key, picture.Hits) = ("lightbeams/spark", false);
            return spark;
        }
    }

    /// <param name="points">Points of the beam: the gun, the mirrors and the end.</param>
    /// <param name="once">True: the spark runs once and stays at the end.</param>
    public void Show(Vector2[] points, Rgba color, bool once = false)
    {
        (_points, _runsOnce) = (points, once);
        _length = 0;
        for (var i = 1; i < points.Length; i++)
            _length += Vector2.Distance(points[i - 1], points[i]);
        for (var i = 0; i < _lines.Length; i++)
        {
            _lines[i].Set(points);
            var isCore = i == _lines.Length - 1;
            _lines[i].Color = isCore ? Rgba.Lerp(color, Rgba.White, 0.75f) : color.WithAlpha(Layers[i].Alpha * color.A);
        }
        // Needs at least one point; an empty array would throw here.
        _end.Box.Place = points[^1];
        Begin();
    }

    private void Begin()
    {
        _run = 0;
        // A beam without length gets no moving spark, so Started is raised but Arrived never
        // follows.
        _runner.On = _length > 0;
        Started?.Invoke();
    }

    protected override void OnFrame()
    {
        if (!_runner.On)
            return;
        _run += (float)App.Clock.Delta / (_runsOnce ? FastRun : RunTime);
        if (_run >= 1)
        {
            _end.PunchScale(0.35f, 0.2f, 1, 0);
            Arrived?.Invoke();
            if (_runsOnce)
            {
                _runner.On = false;
                return;
            }
            // Sets _run back to 0, so whatever a long frame overshot is dropped and the spark
            // restarts exactly at the gun.
            Begin();
        }
        _runner.Box.Place = At(_run * _length);
    }

    private Vector2 At(float distance)
    {
        // Uses up the distance leg by leg. With legs of 100 and 50, a distance of 120 leaves 20
        // for the second leg, which is 0.4 of it.
        for (var i = 1; i < _points.Length; i++)
        {
            var leg = Vector2.Distance(_points[i - 1], _points[i]);
            if (distance <= leg)
                return Vector2.Lerp(_points[i - 1], _points[i], leg == 0 ? 0 : distance / leg);
            distance -= leg;
        }

        // Reached when rounding leaves a small rest after the last leg.
        return _points[^1];
    }
}
