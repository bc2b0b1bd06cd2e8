/*
 * Builds the falling items: each is a free body with a circular trigger, a picture and a strip of
 * lines. The templates differ only in the suffix of the picture key. A brick names its item by
 * returning a template key from DroppableItem, and the game clones that sample, pushes it down and
 * applies it when the paddle meets it.
 */
namespace Velmora;

/// <summary>Templates of the items that fall out of bricks.</summary>
internal static class Dropables
{
    private const float Size = 84;

    [Template("BB_Dropable_Points")]
    private static Node Points() => Build("points");

    [Template("BB_Dropable_Penalty")]
    private static Node Penalty() => Build("penalty");

    [Template("BB_Dropable_Shield")]
    private static Node Shield() => Build("shield");

    [Template("BB_Dropable_Lasers")]
    private static Node Lasers() => Build("lasers");

    [Template("BB_Dropable_Expand")]
    private static Node Expand() => Build("expand");

    [Template("BB_Dropable_Shrink")]
    private static Node Shrink() => Build("shrink");

    [Template("BB_Dropable_Fire")]
    private static Node Fire() => Build("fire");

    private static Node Build(string power)
    {
        // The wall handler destroys things whose name contains "Dropable", so missed items rely on
        // this name.
        var node = new Node("Dropable");
        node.Box.Size = new(Size);
        var body = node.Add<Body>();
        (body.Kind, body.Upright) = (BodyKind.Free, true);
        var hull = node.Add<Collider>();
        (hull.Form, hull.Trigger) = (ColliderForm.Circle, true);
        var look = node.Fill("Look");
        (look.Add<SpritePicture>().Key, look.Get<SpritePicture>()!.Hits) = ("drop-" + power, false);
        var lines = node.Sprite("drop-lines", (Size - 25) / 2, -24, 25, 26);
        lines.Hits = false;
        look.Add<LoopParticleScale>();
        return node;
    }
}

/// <summary>Pulses gently, so that players notice the falling item.</summary>
public sealed class LoopParticleScale : Component
{
    protected override void OnStart() => Beat();

    /// <summary>
    /// Each pulse starts the next one when it ends, so the pulsing lasts as long as the node.
    /// </summary>
    private void Beat() => Node.PunchScale(0.12f, 0.5f, 1).OnEnd(Beat);
}
