using System.Numerics;

namespace Velmora;

/// <summary>Base class of effects with coloured particles. They have their own random numbers and never use those of the round.</summary>
public abstract class ParticleEffect : Component
{
    public static readonly Rgba[] Party = [Look.Gold, Look.Coral, Look.Mint, Look.Sky, Look.Violet, Look.Cream, "#FF9AC8"];

    protected readonly VelmoraRandom MG_AnimRNG = new();

    [Inject(Optional = true)]
    private readonly IMiniGameSoundManager? _soundManager = null;

    /// <summary>The look of the particles. This graphic is hidden itself. If null, they are chips of paper.</summary>
    public Graphic? particleTemplate { get; set; }

    public IReadOnlyList<Rgba> particleColors { get; set; } = Party;

    /// <summary>Key of the sound.</summary>
    public string? particleSFX { get; set; }

    public void SetColor(Rgba color) => particleColors = [color];

    public void SetColors(IReadOnlyList<Rgba> colors) => particleColors = colors;

    protected override void OnShow()
    {
        if (particleTemplate != null)
            particleTemplate.Node.On = false;
    }

    /// <summary>Throws twenty particles in all directions. They start at the edge of the source, so that its text stays readable.</summary>
    protected void Burst(
        Node source,
        float delay,
        float duration,
        float radius,
        bool parentedToSource,
        float smallest,
        float largest,
        bool playSound
    )
    {
        var rim = source.Rect == null ? Vector2.Zero : source.Box.Size / 2;
        var pieces = new Particles.Piece[20];
        for (var i = 0; i < pieces.Length; i++)
        {
            float turn = MG_AnimRNG.Range(0, 90);
            var color = MG_AnimRNG.GetRandomFromList(particleColors);
            var distance = MG_AnimRNG.Range(radius / 2, radius);
            var (sin, cos) = MathF.SinCos(MG_AnimRNG.Range(0, 360));
            var direction = new Vector2(cos, sin);
            pieces[i] = new(
                color,
                direction * rim,
                direction * (rim + new Vector2(distance)),
                turn,
                MG_AnimRNG.Range(smallest, largest),
                delay
            );
        }
        Throw(source, parentedToSource, radius, duration, pieces);
        if (playSound)
            _soundManager?.PlaySound(particleSFX);
    }

    /// <param name="parentedToSource">The particles move with the source. Otherwise, they stay at its first position.</param>
    protected void Throw(Node source, bool parentedToSource, float radius, float duration, Particles.Piece[] pieces)
    {
        var node = new Node("Particles", parentedToSource ? source : Node);
        node.Box.Size = new(2 * radius);
        node.WorldPosition = source.Rect == null ? source.WorldPosition : source.ToWorld(source.Box.Area.Center);
        node.Add<LayoutElement>().Ignore = true;
        node.Add<Particles>().Fly(particleTemplate, pieces, duration);
    }
}

/// <summary>Chips of paper that burst out of a button, an answer or a counter.</summary>
public sealed class ParticlesBurst : ParticleEffect
{
    public void AnimateParticleFX(Node source, float delay, float duration, float radius, bool parentedToSource) =>
        Burst(source, delay, duration, radius, parentedToSource, 0.1f, 1, playSound: true);
}

/// <summary>The same burst for objects in a game world, and an explosion.</summary>
public sealed class ParticlesBurst_Sprites : ParticleEffect
{
    private const int Sparks = 10,
        Rings = 3;

    // In a game world, the template is small and its copies are several times larger.
    private const float PaperScale = 0.25f;

    private float Scale => particleTemplate == null ? PaperScale : 1;

    public void AnimateParticleFX(Node source, float delay, float duration, float radius, bool parentedToSource, bool playSound) =>
        Burst(source, delay, duration, radius, parentedToSource, 2 * Scale, 4 * Scale, playSound);

    /// <summary>Throws sparks one after another, with three growing rings behind them.</summary>
    public void ExplodeParticleFX(Node source, float delay, float duration, float radius, bool parentedToSource)
    {
        var pieces = new Particles.Piece[Rings + Sparks];
        for (var i = 0; i < Rings; i++)
            pieces[i] = new(particleColors[0], Vector2.Zero, Vector2.Zero, 0, radius, i / 7f * delay, Ring: true);
        for (var i = 0; i < Sparks; i++)
        {
            float turn = MG_AnimRNG.Range(0, 90);
            var color = MG_AnimRNG.GetRandomFromList(particleColors);
            var distance = MG_AnimRNG.Range(radius / 2, radius);
            var goal = new Vector2(MG_AnimRNG.Range(-distance, distance), MG_AnimRNG.Range(-distance, distance));
            pieces[Rings + i] = new(color, Vector2.Zero, goal, turn, MG_AnimRNG.Range(3f, 5f) * Scale, i / 7f * delay);
        }
        Throw(source, parentedToSource, radius, duration, pieces);
    }
}
