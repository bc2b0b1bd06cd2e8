using System.Numerics;

namespace Velmora;

/// <summary>Sends a trail of light from one position to another.</summary>
public sealed class ParticleTrailSpawner : Component
{
    private const float Time = 0.35f;
    private readonly VelmoraRandom _random = new();

    /// <summary>Creates the main trail. Trails below it spread out.</summary>
    public Func<Node> TrailTemplate { get; set; } = BuildComet;

    private static Node BuildComet()
    {
        var comet = new Node("Comet");
        comet.Add<Trail>().Life = 0.22f;
        // Use a small scale, so that the side trails stay close to the main one even over long distances.
        var strands = new Node("Strands", comet) { Scale = new(0.15f) };
        for (var i = 0; i < 3; i++)
        {
            var strand = new Node("Strand", strands).Add<Trail>();
            strand.Life = 0.3f;
            strand.StartWidth = 40;
        }
        return comet;
    }

    /// <summary>Creates a trail. Both positions are in world units.</summary>
    public void CreateAndAnimateTrail(
        Vector2 startPosition,
        Vector2 endPosition,
        Rgba color,
        float trailWidth,
        Action? completedCallback = null
    )
    {
        var node = TrailTemplate();
        node.SetParent(Node, Keep.Local);
        var trails = node.FindChildren<Trail>(true);
        foreach (var trail in trails)
            (trail.StartColor, trail.EndColor) = (color, color.WithAlpha(0));
        trails[0].StartWidth = trailWidth;
        for (var i = 1; i < trails.Count - 1; i++)
            trails[i + 1].Node.Position += new Vector2((endPosition.X - startPosition.X) / (_random.Range(1f, 2f) + i), 0);
        node.WorldPosition = startPosition;
        node.On = true;
        node.MoveWorldTo(endPosition, Time)
            .OnEnd(() =>
            {
                completedCallback?.Invoke();
                node.Destroy();
            });
    }
}

/// <summary>Switches a trail on and off, so that it looks dashed.</summary>
public sealed class TrailFlicker : Component
{
    private double _flickerTimer;

    public Trail? Trail { get; set; }
    public float FlickerOnTime { get; set; } = 0.1f;
    public float FlickerOffTime { get; set; } = 0.1f;

    protected override void OnStep()
    {
        if (Trail == null)
            return;
        _flickerTimer -= App.Clock.StepDelta;
        if (_flickerTimer > 1e-6)
            return;
        Trail.Emitting = !Trail.Emitting;
        _flickerTimer = Trail.Emitting ? FlickerOnTime : FlickerOffTime;
    }
}
