/*
 * Builds the nodes of the items on a slope. Each method with a Template attribute makes the node
 * for one key, directly or through a helper such as Solid or Prize, and all of them end in New.
 * New sets up the shared frame of body, art, foot and main picture, then runs the caller's dress
 * function, which adds what is special, such as colliders, a shadow, an effect or behaviours. Part
 * turns units measured from the item's middle into shares of its box. Parts under the art follow
 * its animations, while parts under the item's node do not.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Templates of all items for slopes.</summary>
public sealed partial class DownhillSkiingTrackItem
{
    /// <summary>
    /// The slope's settings compare their checkpoint with this key and fall back to the default one
    /// when it differs, so stored settings depend on it.
    /// </summary>
    public const string CheckpointKey = "DHSkiing_Obstacle_Checkpoint_001";

    [Template("DHSkiing_Obstacle_TreePine")]
    private static Node BuildPine() => Tree("tree-pine", 460);

    [Template("DHSkiing_Obstacle_TreeGreen")]
    private static Node BuildGreen() => Tree("tree-green", 460);

    [Template("DHSkiing_Obstacle_TreeBare")]
    private static Node BuildBare() => Tree("tree-bare", 400);

    /// <summary>
    /// The hull covers 230 by 110 units around a point 128 below the middle, from -183 to -73. The
    /// skier can thus pass behind the upper part of the picture without touching it.
    /// </summary>
    [Template("DHSkiing_Obstacle_RockBig")]
    private static Node BuildRock() => Solid("rock-big", new(320), new(230, 110));

    [Template("DHSkiing_Obstacle_RockSmall")]
    private static Node BuildStones() => Solid("rock-small", new(320), new(230, 60));

    [Template("DHSkiing_Obstacle_Stump")]
    private static Node BuildStump() => Solid("stump", new(240), new(150, 80));

    [Template("DHSkiing_Obstacle_Fence")]
    private static Node BuildFence() => Solid("fence", new(520, 215), new(480, 50));

    [Template("DHSkiing_Obstacle_Snowman")]
    private static Node BuildSnowman() => Solid("snowman", new(320), new(130, 80));

    /// <summary>
    /// The hull spans 330 of the 380 units, so the gate blocks the way instead of leaving an
    /// opening.
    /// </summary>
    [Template("DHSkiing_Obstacle_GateCoral")]
    private static Node BuildGate() => Solid("gate-coral", new(380, 203), new(330, 40));

    [Template("DHSkiing_Obstacle_GateSky")]
    private static Node BuildBlueGate() => Solid("gate-sky", new(380, 203), new(330, 40));

    [Template("DHSkiing_Obstacle_Igloo")]
    private static Node BuildIgloo() => Solid("igloo", new(520, 364), new(420, 150));

    [Template("DHSkiing_Obstacle_Cabin")]
    private static Node BuildCabin() => Solid("cabin", new(760, 669), new(600, 200));

    [Template("DHSkiing_Obstacle_Stall")]
    private static Node BuildStall() => Solid("cocoa-stall", new(700, 616), new(560, 200));

    /// <summary>
    /// Lies diagonally, parallel to one of the skier's two directions. A skier in this direction can hit only its upper end, a skier in
    /// the other direction its whole length.
    /// </summary>
    [Template("DHSkiing_Obstacle_Log")]
    private static Node BuildLog() =>
        New(
            "log",
            new(336, 480),
            item =>
            {
                // The log is low, so it is always drawn below the skier.
                item._standing[0].Order = SlopeOrder.Flat;
                item._standing = [];
                var aslant = item.Node.Add<OB_SwitchCollider>();
                aslant._flipTarget = item._art;
                // Use boxes: a capsule has three parts, and all logs of a level switch their colliders in the same step.
                aslant._leftHeadingCollider = item.Hull(new(-88, 152), new(90, 60), ColliderForm.Box);
                aslant._rightHeadingCollider = item.Hull(default, new(400, 60), ColliderForm.Box);
                // Turned by -60 degrees, the box of length 400 reaches 100 units sideways and 173
                // up and down from the middle. Its upper end lies close to the small box at (-88,
                // 152).
                aslant._rightHeadingCollider.Node.Angle = -60;
            }
        );

    /// <summary>Does not collide. It throws paper in its own colour when the skier passes.</summary>
    [Template("DHSkiing_Flag_Party")]
    private static Node BuildPartyFlag() =>
        New(
            "flag-pole",
            new(300),
            item =>
            {
                var cloth = item.Layer("ski/flag-tint", "Cloth");
                cloth.Color = Look.Coral;
                item.Node.Add<ConfigurableComponent_Tint>().ColoredGraphics = [new(cloth)];
                var paper = new Node("Paper", item.Node) { Position = new(40, 70) }.Add<Emitter>();
                (paper.Sprite, paper.Order, paper.Playing) = (Sprites.Get("ski/puff-tint"), SlopeOrder.Ahead, false);
                (paper.Life, paper.Size, paper.Speed, paper.Spread) = (new(0.4f, 0.9f), new(50, 110), new(300, 900), 40);
                var sync = item.Node.Add<OB_ColorSync>();
                (sync._fxParticles, sync._referenceRenderers) = ([paper], [cloth]);
                var burst = item.Node.Add<OB_ShowEffects>();
                (burst._particles, burst._count) = (paper, 24);
                // The flag has no collider, so OnHit could not start these. OnReached depends only
                // on how far down the slope the skier is.
                sync.activationTrigger = burst.activationTrigger = IObstacleBehaviour.ActivationTrigger.OnReached;
                item.Animate(IObstacleBehaviour.ActivationTrigger.OnReached, static art => art.PunchScale(0.2f, 0.4f, 3, 0.6f));
            }
        );

    [Template("DHSkiing_Points_Star")]
    private static Node BuildStar() => Prize("points-star", 100);

    [Template("DHSkiing_Points_Flake")]
    private static Node BuildFlake() => Prize("points-flake", 200);

    [Template("DHSkiing_Points_Mug")]
    private static Node BuildMug() => Prize("points-mug", 500);

    /// <summary>
    /// A tree collides only around its trunk: a side of 460 gives a foot of about 101 by 74 units,
    /// and a side of 400 one of 88 by 64.
    /// </summary>
    private static Node Tree(string sprite, float side) => Solid(sprite, new(side), new(side * 0.22f, side * 0.16f), shadow: 1.3f);

    /// <summary>Lights up the snow around it.</summary>
    [Template("DHSkiing_Obstacle_TreeLights")]
    private static Node BuildLights()
    {
        var tree = Tree("tree-lights", 460);
        // The glow has no collider, so its 1000 by 800 units do not make the tree any harder to
        // pass.
        tree.Get<DownhillSkiingTrackItem>()!.Ground("glow", new(0, -60), new(1000, 800), SlopeOrder.Shadows);
        return tree;
    }

    /// <param name="foot">Width and depth of the base, which is the part that collides.</param>
    /// <param name="shadow">Relative length of the shadow. Tall items have a long one.</param>
    private static Node Solid(string sprite, Vector2 size, Vector2 foot, float shadow = 0) =>
        New(
            sprite,
            size,
            item =>
            {
                item.Hull(new(0, -size.Y * 0.4f), foot, ColliderForm.Capsule);
                item.Shadow(foot.X, shadow);
            }
        );

    /// <summary>Flag with a line across the slope. It turns gold when the skier passes.</summary>
    [Template(CheckpointKey)]
    private static Node BuildCheckpoint() =>
        New(
            "checkpoint",
            new(256, 301),
            item =>
            {
                // Keeps the flag out of the passing test in UpdateObstacles and out of the restart
                // after a fall. OnCheckpointComplete reports it as reached instead.
                item.IsCheckPoint = true;
                // With this effect the skier does not crash into the flag.
                item._effect = MG_DownhillSkiing.StatusEffect.Points;
                // Off until the flag is passed. The animation below finds this layer by its name,
                // so both names must match.
                item.Layer("ski/checkpoint-passed", "Passed").Node.On = false;
                // The line hangs on the item's node and not on the art, so it stays still while
                // the flag is punched.
                var line = new Node("Line", item.Node) { Position = new(0, -110) };
                line.Box.Size = new(2800, 34);
                var dashes = line.Add<TiledPicture>();
                (dashes.Sprite, dashes.Tile, dashes.Hits, dashes.Order) = (
                    Sprites.Get("ski/checkpoint-line"),
                    200,
                    false,
                    SlopeOrder.Lines
                );
                // A passed flag stays gold after a fall.
                item.Animate(
                    IObstacleBehaviour.ActivationTrigger.OnReached,
                    static art =>
                    {
                        art.Find("Passed")!.On = true;
                        return art.PunchScale(0.35f, 0.5f, 3, 0.6f);
                    }
                );
                item.Say(IObstacleBehaviour.ActivationTrigger.OnReached, "skiFlag");
            }
        );

    [Template("DHSkiing_Slow_Patch")]
    private static Node BuildPatch() =>
        New(
            "slow-patch",
            new(320),
            item =>
            {
                item.LieFlat(MG_DownhillSkiing.StatusEffect.Slow, 0, new(230, 120));
                item._standing[0].Color = "#8FE3FF";
                item.Node.Add<ConfigurableComponent_Tint>().ColoredGraphics = [new(item._standing[0])];
                // LieFlat has already run and lowers only the pictures in _standing. This layer is
                // not in that list and starts at Ahead, so it needs its own order.
                item.Layer("ski/slow-patch-light").Order = SlopeOrder.Flat;
            }
        );

    [Template("DHSkiing_Slow_Powder")]
    private static Node BuildPowder() =>
        New("powder", new(320), item => item.LieFlat(MG_DownhillSkiing.StatusEffect.Slow, 0, new(230, 120)));

    /// <summary>Sends the skier to the right, or to the left when it is mirrored.</summary>
    [Template("DHSkiing_Ramp")]
    private static Node BuildRamp() =>
        New(
            "ramp",
            new(380),
            item =>
            {
                // Boost is not None, so touching the ramp costs no life.
                item.LieFlat(MG_DownhillSkiing.StatusEffect.Boost, 1.5f, new(260, 180));
                item.Animate(IObstacleBehaviour.ActivationTrigger.OnHit, static art => art.PunchScale(0.2f, 0.3f, 2, 0.5f));
            }
        );

    /// <summary>
    /// The value set here reaches the score through OnSkierHitObstacle, which adds it as bonus
    /// points.
    /// </summary>
    private static Node Prize(string sprite, int points) =>
        New(
            sprite,
            new(150),
            item =>
            {
                (item._effect, item._effectValue, item._isPickup) = (MG_DownhillSkiing.StatusEffect.Points, points, true);
                // The collider is larger than the picture, because the skier's own collider is as narrow as the skis. It does not grow
                // with the animated picture.
                item.Part(item.Node, "Hull", default, new(360)).Add<Collider>().Form = ColliderForm.Circle;
                item.Say(IObstacleBehaviour.ActivationTrigger.OnHit, "SFX_Coins_Scale_05");
                item.Animate(
                    IObstacleBehaviour.ActivationTrigger.OnAwake,
                    static art => art.ScaleTo(1.12f, 0.5f).Loops(-1, Loop.BackAndForth)
                );
            }
        );

    // ---- moving items

    [Template("DHSkiing_Slider_Penguin")]
    private static Node BuildPenguin() => Slider("slider-penguin", new(190, 90));

    [Template("DHSkiing_Slider_Bear")]
    private static Node BuildBear() => Slider("slider-bear", new(210, 110));

    private static Node Slider(string sprite, Vector2 foot) =>
        New(
            sprite,
            new(320),
            item =>
            {
                item.Hull(new(0, -90), foot, ColliderForm.Capsule).Trigger = true;
                item.Shadow(foot.X, 0);
                var slide = item.Node.Add<OB_LeftRightSlide>();
                (slide._body, slide._flipTarget) = (item.Drive(), item._art);
            }
        );

    [Template("DHSkiing_Crasher_Snowball")]
    private static Node BuildSnowball() => Crasher("crasher-snowball", 420, new(300, 140), rolls: true);

    [Template("DHSkiing_Crasher_Goat")]
    private static Node BuildGoat() => Crasher("crasher-goat", 340, new(200, 100), rolls: false);

    /// <summary>
    /// Both kinds share the hull, shadow, snow and OB_CrashIntoTarget. The rolls parameter only
    /// picks the endless movement: a slight pulse for the snowball or a hop of 36 units for the
    /// goat.
    /// </summary>
    private static Node Crasher(string sprite, float side, Vector2 foot, bool rolls) =>
        New(
            sprite,
            new(side),
            item =>
            {
                item.Hull(new(0, -side * 0.3f), foot, ColliderForm.Capsule);
                item.Shadow(foot.X, 0);
                var snow = new Node("Snow", item.Node) { Position = new(0, -side * 0.35f) }.Add<Emitter>();
                (snow.Sprite, snow.Order, snow.Playing, snow.PerUnit) = (Sprites.Get("ski/puff"), SlopeOrder.Passed, false, 0.012f);
                (snow.Life, snow.Size, snow.Growth, snow.Spread) = (new(0.4f, 0.7f), new(90, 170), 1.8f, 60);
                var crash = item.Node.Add<OB_CrashIntoTarget>();
                (crash._body, crash._flipTarget, crash._particleFX) = (item.Drive(), item._art, snow);
                if (rolls)
                {
                    item.Animate(IObstacleBehaviour.ActivationTrigger.OnAwake, static art => art.PunchScale(0.04f, 0.3f, 2).Loops(-1));
                }
                else
                {
                    item.Animate(
                        IObstacleBehaviour.ActivationTrigger.OnAwake,
                        static art => art.MoveYTo(36, 0.16f).Loops(-1, Loop.BackAndForth)
                    );
                }
            }
        );

    /// <summary>Looks around and jumps now and then.</summary>
    [Template("DHSkiing_Yeti_Dancer")]
    private static Node BuildDancer() =>
        New(
            "yeti",
            new(540),
            item =>
            {
                item.Hull(new(0, -200), new(260, 110), ColliderForm.Capsule);
                item.Shadow(300, 0);
                var loiter = item.Node.Add<OB_Yeti_Loitering>();
                (loiter._flipTarget, loiter._graphicRenderer) = (item._art, (SpritePicture)item._standing[0]);
            }
        );

    /// <summary>Eats a skier who comes within its reach. Tracks in the snow show the reach.</summary>
    [Template("DHSkiing_Yeti_Hungry")]
    private static Node BuildHungry() =>
        New(
            "yeti",
            new(540),
            item =>
            {
                // One size serves both the hull and the tracks, so the drawn reach follows the
                // real one when it is changed. The tracks are 100 by 80 units larger, which gives
                // 900 by 340.
                var reach = new Vector2(800, 260);
                item.Hull(new(0, -200), reach, ColliderForm.Capsule);
                item.Shadow(300, 0);
                item.Ground("yeti-reach", new(0, -200), reach + new Vector2(100, 80), SlopeOrder.Flat);
                var flip = item._art;
                var picture = (SpritePicture)item._standing[0];
                var loiter = item.Node.Add<OB_Yeti_Loitering>();
                (loiter._flipTarget, loiter._graphicRenderer) = (flip, picture);
                // The same hit ends the loitering and starts the trap, because both are given the
                // same art and picture and would otherwise work on them at once.
                loiter.interruptionTrigger = IObstacleBehaviour.ActivationTrigger.OnHit;
                loiter.stopBehaviourOnReset = true;
                var trap = item.Node.Add<OB_Yeti_JumpAndChomp>();
                (trap._flipTarget, trap._graphicRenderer) = (flip, picture);
                trap.activationTrigger = IObstacleBehaviour.ActivationTrigger.OnHit;
            }
        );

    // ---- construction

    private static Node New(string sprite, Vector2 size, Action<DownhillSkiingTrackItem> dress)
    {
        var node = new Node("TrackItem");
        // Set before the first part is made, because Part divides by this size. Both sides must be
        // above zero.
        node.Box.Size = size;
        var item = node.Add<DownhillSkiingTrackItem>();
        // The body is enabled only in play.
        item._body = node.Add<Body>();
        item.IsSolid = false;
        item._art = node.Fill("Art");
        // A point 42% of the height below the middle, at -193.2 for a tree of 460. Its world
        // height decides when the item is passed and whether it is near the view.
        item._onReachTransform = item.Part(node, "Foot", new(0, -size.Y * 0.42f), default);
        // The main picture comes first in the list. Dress functions rely on this when they use
        // _standing[0], and the yetis also cast it to SpritePicture.
        item._standing = [item.Layer("ski/" + sprite)];
        node.AddPlacement(item._art);
        // Dress functions use the body, the art and the main picture, so these must exist by now.
        // DetectChildComponents comes after, so that what they add is already there.
        dress(item);
        item.DetectChildComponents();
        return node;
    }

    private SpritePicture Layer(string sprite, string name = "Picture")
    {
        // The picture is stretched over the art, since KeepAspect is off. The size given to New
        // must therefore have the picture's proportions, as with 520 by 215 for the fence.
        var picture = _art.Fill(name).Picture(sprite);
        (picture.KeepAspect, picture.Order) = (false, SlopeOrder.Ahead);
        return picture;
    }

    private Body Drive()
    {
        _body.Kind = BodyKind.Driven;
        return _body;
    }

    /// <summary>Adds a part that scales with the item.</summary>
    private Node Part(Node parent, string name, Vector2 middle, Vector2 size)
    {
        // A hull of 230 by 110 around (0, -128) in an item of 320 gets anchors from 0.14 to 0.86
        // across and from -0.07 to 0.27 upwards. Values below 0 reach outside the box. The shares
        // are taken from the item's own box, so the parent must be the item's node or something
        // that fills it, as the art does.
        var (part, whole, half) = (new Node(name, parent), Node.Box.Size, new Vector2(0.5f));
        (part.Box.AnchorMin, part.Box.AnchorMax) = (half + (middle - size / 2) / whole, half + (middle + size / 2) / whole);
        // Without insets the anchors alone set the size, so the part grows with its parent.
        part.Box.InsetMin = part.Box.InsetMax = default;
        return part;
    }

    /// <summary>
    /// The hull hangs on the art, so hops and punches of the art move or scale the collider too.
    /// </summary>
    private Collider Hull(Vector2 middle, Vector2 size, ColliderForm form)
    {
        var collider = Part(_art, "Hull", middle, size).Add<Collider>();
        collider.Form = form;
        return collider;
    }

    private SpritePicture Ground(string sprite, Vector2 middle, Vector2 size, int order)
    {
        // Placed under the item's node, so shadows, tracks and glow stay on the snow while the art
        // moves.
        var picture = Part(Node, sprite, middle, size).Picture("ski/" + sprite);
        (picture.KeepAspect, picture.Order) = (false, order);
        return picture;
    }

    private void LieFlat(MG_DownhillSkiing.StatusEffect effect, float value, Vector2 size)
    {
        (_effect, _effectValue) = (effect, value);
        Hull(new(0, -20), size, ColliderForm.Capsule);
        foreach (var graphic in _standing)
            graphic.Order = SlopeOrder.Flat;
    }

    /// <param name="length">0 puts the shadow only below the item.</param>
    private void Shadow(float width, float length)
    {
        // For a tree with a foot of 101.2 and length 1.3 the reach is 101.2 * 5.2 = 526, and the
        // middle moves 221 to the right and 89 below the foot. With length 0 and width 230 the
        // reach is 299, centred under the item.
        var (reach, size) = (width * (1.3f + 3 * length), Node.Box.Size);
        var middle = new Vector2(reach * 0.42f * MathF.Min(length, 1), -size.Y * 0.42f - reach * 0.13f * length);
        _shadow = Ground("shadow", middle, new(reach, width * 0.55f), SlopeOrder.Shadows);
        _shadow.Node.Angle = length > 0 ? -18 : 0;
    }

    private void Animate(IObstacleBehaviour.ActivationTrigger trigger, Func<Node, Tween> movement)
    {
        var animation = Node.Add<OB_DoAnimation>();
        animation.activationTrigger = trigger;
        // Keeps the function and not a tween, so building a template starts no movement. Each call
        // adds its own component, so one item can have several animations.
        animation._movement = movement;
        animation._target = _art;
    }

    private void Say(IObstacleBehaviour.ActivationTrigger trigger, string sound)
    {
        var voice = Node.Add<OB_MakeASound>();
        (voice.activationTrigger, voice._modSoundKey) = (trigger, sound);
    }
}
