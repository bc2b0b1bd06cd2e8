/*
 * Throws three half-transparent white rings, staggered by 0.05 seconds so that they follow each
 * other, from a node that does not become their parent.
 */
namespace Velmora;

/// <summary>White rings that spread from a node.</summary>
public sealed class Ripples : ParticleEffect
{
    private const int Rings = 3;
    private const float Time = 0.35f,
        Apart = 0.05f,
        Widest = 700;

    public void Run(Node source)
    {
        var rings = new Particles.Piece[Rings];
        for (var i = 0; i < Rings; i++)
            rings[i] = new(Rgba.White.WithAlpha(0.5f), default, default, 0, Widest, i * Apart, Ring: true);
        Throw(source, parentedToSource: false, Widest / 2, Time, rings);
    }
}
