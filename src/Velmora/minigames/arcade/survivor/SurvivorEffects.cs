/*
 * Plays short bursts of particles at places in the world. Build makes three emitters that stay
 * idle, and the public methods move one of them to the given place, set what varies and let it
 * burst. The emitters are shared by all callers, so a value that differs between calls has to be
 * set again on each call.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Explosions, sparks and glitter. One emitter of each kind is enough, because particles stay where they were emitted.</summary>
public sealed class SurvivorEffects : Component
{
    private Emitter _flash = null!,
        _sparks = null!,
        _glitter = null!;

    public void Explode(Vector2 place, bool large = false)
    {
        // Set for small explosions too, since the flash would otherwise keep the size of the last
        // large one.
        At(_flash, place).Size = large ? 320 : 170;
        _flash.Burst(1);
        At(_sparks, place).Burst(large ? 40 : 12);
    }

    /// <summary>Shows that a bullet hit.</summary>
    public void Spark(Vector2 place) => At(_sparks, place).Burst(4);

    /// <summary>Shows that an item was collected.</summary>
    public void Glitter(Vector2 place, IReadOnlyList<Rgba> colors)
    {
        // Powers and points glitter in different colours through this same emitter.
        At(_glitter, place).Colors = colors;
        _glitter.Burst(12);
    }

    /// <summary>
    /// Has to come before Burst, because particles start where the emitter is at that moment.
    /// </summary>
    private static Emitter At(Emitter emitter, Vector2 place)
    {
        emitter.Node.Position = place;
        return emitter;
    }

    internal static SurvivorEffects Build(Node world)
    {
        var node = new Node("Effects", world);
        var effects = node.Add<SurvivorEffects>();
        effects._flash = New("Flash");
        (effects._flash.Sprite, effects._flash.Life, effects._flash.Growth) = (Sprites.Get("survivor/burst"), 0.26f, 1.3f);
        effects._flash.EndAlpha = 0.4f;
        effects._sparks = New("Sparks");
        (effects._sparks.Size, effects._sparks.Speed, effects._sparks.Life) = (new(8, 20), new(120, 460), new(0.25f, 0.55f));
        effects._sparks.Colors = [Look.Gold, Look.Coral, Look.Cream];
        effects._glitter = New("Glitter");
        (effects._glitter.Size, effects._glitter.Speed, effects._glitter.Life) = (new(18, 34), new(90, 320), new(0.35f, 0.7f));
        effects._glitter.Sprite = Sprites.Get("survivor/trail-star");
        return effects;

        Emitter New(string name)
        {
            var emitter = new Node(name, node).Add<Emitter>();
            // Nothing flows by itself; particles come from Burst alone.
            emitter.Playing = false;
            return emitter;
        }
    }
}
