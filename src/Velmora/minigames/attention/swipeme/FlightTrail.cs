using System.Numerics;

namespace Velmora;

/// <summary>Particles that a flying node leaves behind.</summary>
public sealed class FlightTrail : ParticleEffect
{
    private const int Chips = 40;
    private const float Radius = 100,
        Spread = 130,
        Largest = 1.6f;

    /// <summary>Starts the trail. Its particles are white, of the given colour or a mix of both.</summary>
    public void Fly(Node source, Vector2 offset, float duration, Rgba color)
    {
        var pieces = new Particles.Piece[Chips];
        for (var i = 0; i < Chips; i++)
        {
            var time = (float)i / Chips;
            // The node accelerates, so the particles follow the same curve.
            var start = offset * (1 - MathF.Cos(time * MathF.PI / 2)) + new Vector2(Side(), Side());
            var turn = MG_AnimRNG.Next(90);
            var shade = Rgba.Lerp(Rgba.White, color, MG_AnimRNG.Next(1f));
            var (sin, cos) = MathF.SinCos(MG_AnimRNG.Range(0, MathF.Tau));
            var goal = start + MG_AnimRNG.Range(Radius / 2, Radius) * new Vector2(cos, sin);
            pieces[i] = new(shade, start, goal, turn, MG_AnimRNG.Range(0.1f, 1f) * Largest, time * duration);
        }
        Throw(source, parentedToSource: false, Radius, 2 * duration, pieces);

        float Side() => MG_AnimRNG.Range(-Spread, Spread);
    }
}
