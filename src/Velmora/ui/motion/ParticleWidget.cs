using System.Numerics;

namespace Velmora;

/// <summary>Emits small pictures one after another. They fly away from the middle, or are thrown up and fall.</summary>
public sealed class ParticleWidget : Component
{
    public enum MotionType
    {
        centrifuge,
        gravity,
    }

    // For thrown particles: height of the throw, distance to the side, and rotation in degrees. Then the depth of the fall below the
    // start, and extra seconds for it.
    private static readonly Span Rise = new(400, 500),
        Aside = new(-600, 600),
        Turns = new(-3000, 3000);
    private const float Fall = 1300,
        TossTime = 1;

    private Emitter _emitter = null!;
    private float _next;

    /// <summary>The picture, and its size.</summary>
    public Sprite? Particle { get; set; }
    public float ParticleSize { get; set; } = 60;

    /// <summary>Seconds between two particles, varied by up to half.</summary>
    public float timeBetweenParticles { get; set; } = 0.2f;
    public float particleScaleMin { get; set; } = 0.2f;
    public float particleScaleMax { get; set; } = 1;

    /// <summary>Side of the square in which particles start, and how many times farther from the middle they end.</summary>
    public float emitterSize { get; set; } = 100;
    public Span expansion { get; set; } = new(2, 3);
    public float particleLife { get; set; } = 4;
    public IReadOnlyList<Rgba> colors { get; set; } = [];
    public MotionType motionType { get; set; }

    /// <summary>Starts each time the node is shown.</summary>
    public bool runOnEnable { get; set; } = true;
    public bool running { get; set; }

    protected override void OnCreate()
    {
        _emitter = Node.Fill("Particles").Add<Emitter>();
        _emitter.Playing = false;
    }

    protected override void OnShow() => (running, _next) = (runOnEnable, 0);

    protected override void OnHide() => running = false;

    protected override void OnFrame()
    {
        if (!running)
            return;
        for (_next -= App.Clock.Delta; _next <= 0; _next += timeBetweenParticles * new Span(0.5f, 1.5f).Draw())
            Send();
    }

    public void DestroyParticles() => _emitter?.Clear();

    private void Send()
    {
        _emitter.Sprite = Particle;
        if (colors.Count > 0)
            _emitter.Colors = colors;
        (_emitter.FadeIn, _emitter.EndAlpha) = (0.5f, 0);
        if (motionType == MotionType.centrifuge)
        {
            var square = new Span(-emitterSize / 2, emitterSize / 2);
            var from = new Vector2(square.Draw(), square.Draw());
            (_emitter.Size, _emitter.Growth) = (ParticleSize * particleScaleMin, particleScaleMax / particleScaleMin);
            (_emitter.Life, _emitter.Pull, _emitter.Spin) = (particleLife, default, 0);
            _emitter.Throw(from, from * (expansion.Draw() - 1) / particleLife);
            return;
        }
        // Gravity, calculated so that a particle reaches its height and its depth within its lifetime.
        var (life, rise) = (particleLife + TossTime, Rise.Draw());
        var pull = MathF.Pow((MathF.Sqrt(2 * rise) + MathF.Sqrt(2 * (rise + Fall))) / life, 2);
        (_emitter.Size, _emitter.Growth, _emitter.Life) = (ParticleSize, 1, life);
        (_emitter.Pull, _emitter.Spin) = (new(0, -pull), Turns.Draw() / life);
        _emitter.Throw(default, new(Aside.Draw() / life, MathF.Sqrt(2 * pull * rise)));
    }
}
