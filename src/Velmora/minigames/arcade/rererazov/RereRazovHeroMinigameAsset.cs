/*
 * Builds the player's swimmer and animates its strokes, bumps and cheer. Build nests the picture
 * in a drifting node beside an upright collider, so the animations change the looks and leave the
 * physics alone. ProcessConfig then sets the size and loads the picture. The body is built asleep,
 * and moving it is left to the code that also calls Stroke, Bump and Cheer.
 */
using System.Numerics;

namespace Velmora;

/// <summary>The squid, or another picture that swims in its place.</summary>
public sealed class RereRazovHeroMinigameAsset : DressedMinigameAsset<RereRazovHeroConfig>
{
    // Size of the collider as a share of the hero's size. Tentacles and fins do not collide.
    private const float HullWidth = 0.42f,
        HullHeight = 0.7f;

    private Emitter _bubbles = null!;
    private ParticlesBurst_Sprites _party = null!;

    /// <summary>Holds the picture, which stretches and tilts. The collider stays upright.</summary>
    public Node ArtParent => _artContainer.Node;

    public ConfigurableMinigameAsset? Art => _artContainer.Art;

    /// <summary>
    /// Null if the picture is not a squid. Strokes and bumps then animate just the container and
    /// the bubbles.
    /// </summary>
    private SquidArt? Squid => Art?.Node.Get<SquidArt>();

    public override async Task ProcessConfig()
    {
        // The collider is anchored to shares of this box, so it takes on the new size without
        // further work.
        Node.Box.Size = config!.size;
        await _artContainer.Show(config.artAssetInfo);
        await base.ProcessConfig();
    }

    /// <summary>Stretches and leans into the stroke.</summary>
    public void Stroke()
    {
        // Killed tweens leave the picture wherever they were, so scale and angle are both set anew
        // before the next tweens start.
        Tweens.KillAll(ArtParent);
        ArtParent.Scale = new(0.9f, 1.4f);
        ArtParent.ScaleTo(1, 0.3f).Ease(Ease.InOutSine);
        ArtParent.Angle = -30;
        ArtParent.TurnTo(0, 0.6f).Ease(Ease.InOutSine);
        _bubbles.Burst(7);
        Squid?.Stroke();
    }

    public void Bump()
    {
        // The scale returns to 1 first, because a bump in the middle of a stroke would otherwise
        // punch a stretched picture. The tilt goes the opposite way to that of a stroke.
        Tweens.KillAll(ArtParent);
        (ArtParent.Scale, ArtParent.Angle) = (Vector2.One, 16);
        ArtParent.PunchScale(0.2f, 0.3f, 2, 0.5f);
        ArtParent.TurnTo(0, 0.6f).Ease(Ease.InOutSine);
        _bubbles.Burst(9);
        Squid?.Bump();
    }

    /// <summary>Celebrates at the finish.</summary>
    public void Cheer()
    {
        // Completes the tweens instead of killing them, so that the hop starts from the upright,
        // unstretched pose.
        Tweens.Complete(ArtParent);
        ArtParent.Hop(46, 0.9f);
        _bubbles.Burst(14);
        _party.AnimateParticleFX(Node, 0, 1, 260, parentedToSource: false, playSound: false);
    }

    internal static RereRazovHeroMinigameAsset Build(Node world)
    {
        var node = new Node("Hero", world);
        node.Box.Size = new(100);
        var hero = node.Add<RereRazovHeroMinigameAsset>();
        var body = node.Add<Body>();
        (body.Kind, body.Upright, body.Asleep) = (BodyKind.Free, true, true);
        // The anchors run from 0.29 to 0.71 across and from 0.15 to 0.85 upwards, so a hero of 100
        // units gets a hull of 42 by 70.
        var hull = node.Fill("Hull");
        (hull.Box.AnchorMin, hull.Box.AnchorMax) = (
            new((1 - HullWidth) / 2, (1 - HullHeight) / 2),
            new((1 + HullWidth) / 2, (1 + HullHeight) / 2)
        );
        hull.Box.InsetMin = hull.Box.InsetMax = Vector2.Zero;
        var collider = hull.Add<Collider>();
        (collider.Form, collider.Friction) = (ColliderForm.Capsule, 0);
        hero._bubbles = Bubbles(new Node("Bubbles", node));
        hero._party = new Node("Party", world).Add<ParticlesBurst_Sprites>();
        // The sway turns a parent of the picture, so it adds to the tilt of a stroke instead of
        // competing for the same angle.
        var drift = node.Fill("Drift").Add<Swell>();
        (drift.Turn, drift.Seconds) = (5, 2.2f);
        hero._artContainer = drift.Node.Fill("Art").Add<ArtSlot>();
        return hero;
    }

    private static Emitter Bubbles(Node node)
    {
        var bubbles = node.Add<Emitter>();
        (bubbles.Life, bubbles.Speed, bubbles.Direction, bubbles.Spread) = (new(0.7f, 1.4f), new(20, 90), new(180, 300), 26);
        (bubbles.Size, bubbles.Growth, bubbles.Pull) = (new(10, 34), 1.2f, new(0, 120));
        bubbles.Sprite = Sprites.Get("squid/bubble");
        return bubbles;
    }
}
