/*
 * Plays the exit of bubbles and the particle bursts that go with it. The tween methods end running
 * tweens through Leave, animate the node and then destroy it, so a caller must be done with a
 * bubble once it is handed over. The particle methods share the emitters made by Build, which At
 * moves to the place of each burst. At the end of a level AnimateLeftoverBubbles gets the
 * remaining bubbles one by one and FlyOut schedules each flight. This needs _levelSpawner and
 * _soundManager, which Build leaves unset.
 */
using System.Numerics;

namespace Velmora;

/// <summary>
/// Animations of bubbles that leave the wall: they pop, fall, burn or fly to a counter. They use their own random numbers, not those of
/// the round.
/// </summary>
public sealed class BubbleShooterAnimations : Component
{
    private const float Floor = -Look.Height / 2 - BubbleArt.Size;

    internal BubbleShooterLevelSpawner _levelSpawner = null!;
    internal IMiniGameSoundManager _soundManager = null!;

    private static readonly Vector2[] CelebrationEnds =
    [
        new(-230, 40),
        new(120, 260),
        new(-60, 430),
        new(250, 90),
        new(-190, 300),
        new(40, 90),
    ];

    /// <summary>
    /// Grows with each call of BubbleSparkleParticle. A position that is added twice is drawn twice
    /// as often.
    /// </summary>
    private readonly List<Vector2> _sparkling = [];
    private Emitter _rings = null!,
        _drops = null!,
        _bangs = null!,
        _flames = null!,
        _sparkles = null!;

    // ---- bubbles

    public void BubblePopTween(Node bubble)
    {
        Leave(bubble);
        bubble.Scale = new(0.5f);
        new Sequence(bubble).Append(bubble.ScaleTo(1, 0.15f)).Append(bubble.ScaleTo(0, 0.15f)).OnEnd(bubble.Destroy);
    }

    /// <summary>The bubble hops and drops out of the screen. A higher one takes longer.</summary>
    public void BubbleFallTween(Node bubble)
    {
        Leave(bubble);
        var place = bubble.Position;
        // The floor is a world position, so it is converted to the space of the parent, in which
        // the bubble moves. The fall takes a millisecond per unit: 900 units last 0.9 seconds.
        var floor = bubble.Parent!.ToLocal(bubble.FindParent<WorldRoot>()!.Node.ToWorld(new(0, Floor))).Y;
        new Sequence(bubble)
            .Append(bubble.MoveTo(place + new Vector2(Random.Shared.Next(-10, 10), 30), 0.2f).Ease(Ease.OutCirc))
            .Append(bubble.MoveYTo(floor, MathF.Abs(place.Y - floor) * 0.001f).Ease(Ease.InSine))
            .OnEnd(bubble.Destroy);
    }

    public void BubbleFireTween(Node bubble)
    {
        Leave(bubble);
        new Sequence(bubble).Append(bubble.ScaleTo(1.3f, 0.2f)).Append(bubble.ScaleTo(0, 0.3f)).OnEnd(bubble.Destroy);
    }

    public void SimplePowerTween(Node bubble) => Show(bubble).OnEnd(() => bubble.ScaleTo(0, 0.3f).OnEnd(bubble.Destroy));

    /// <summary>The bubble shows itself, then jumps to its counter.</summary>
    /// <param name="counter">Bounces when the bubble arrives.</param>
    public void PowerCollectTween(Node bubble, Node counter) =>
        Show(bubble)
            .OnEnd(() =>
            {
                bubble.ScaleTo(0.3f, 0.5f);
                // The goal is worked out only after the bubble has shown itself, so it matches
                // where the counter is when the jump starts. Shrinking and jumping run side by
                // side for half a second.
                var goal = bubble.Parent!.ToLocal(counter.ToWorld(counter.Rect?.Area.Center ?? default));
                bubble
                    .JumpTo(goal, 40, 1, 0.5f)
                    .Ease(Ease.InQuad)
                    .OnEnd(() =>
                    {
                        bubble.Destroy();
                        // Finish a bounce that an earlier bubble started, so that the new one does
                        // not begin from a half-scaled counter.
                        Tweens.Complete(counter);
                        counter.PunchScale(0.3f, 0.3f);
                    });
            });

    private static Tween Show(Node bubble)
    {
        Leave(bubble);
        // The wobble ends after 0.15 + 0.35 = 0.5 seconds, within the 0.8 of the punch. The punch
        // is therefore the tween to return: what callers attach to its end starts when both are
        // over.
        bubble.PunchAngle(20, 0.35f).Delay(0.15f);
        return bubble.PunchScale(0.5f, 0.8f, 1);
    }

    /// <summary>Stops other animations, and puts the bubble in front of those that stay.</summary>
    private static void Leave(Node bubble)
    {
        Tweens.KillAll(bubble);
        bubble.Index = int.MaxValue;
    }

    // ---- particles

    public void BubblePopParticle(Vector2 place, Rgba color)
    {
        At(_rings, place, color).Burst(1);
        At(_drops, place, color).Burst(6);
    }

    public void BubbleExplodeParticle(Vector2 place) => At(_bangs, place).Burst(1);

    public void BubbleFireParticle(Vector2 place) => At(_flames, place).Burst(1);

    /// <summary>Sparkles at random ones of these positions until DeleteSparkleParticles is called.</summary>
    public void BubbleSparkleParticle(IEnumerable<Vector2> places) => _sparkling.AddRange(places);

    public void DeleteSparkleParticles() => _sparkling.Clear();

    protected override void OnFrame()
    {
        if (_sparkling.Count > 0)
            At(_sparkles, _sparkling[Random.Shared.Next(_sparkling.Count)]).Burst(1);
    }

    private static Emitter At(Emitter emitter, Vector2 place, Rgba? color = null)
    {
        emitter.Node.Position = place;
        if (color is { } tone)
            emitter.Colors = [tone];
        return emitter;
    }

    // ---- the end of a level

    /// <summary>Shoots the bubbles that are left into the air, where they pop, and counts the number down.</summary>
    /// <param name="loaded">Bubble in the shooter. It is the last one to fly.</param>
    public async void AnimateLeftoverBubbles(
        int amount,
        IReadOnlyList<Rgba> colors,
        Node shooter,
        Label bubblesLeftText,
        float delay,
        string bubbleStyle,
        IBubbleObject? loaded
    )
    {
        // Read once at the start, because the flights overwrite the label. The text must be a
        // whole number, or parsing throws. With 5 on the label and 5 bubbles, the flights show 4,
        // 3, 2, 1 and 0.
        var left = int.Parse(bubblesLeftText.Text, System.Globalization.CultureInfo.InvariantCulture);
        var bucket = new BucketRandomizer<Rgba>(colors, new VelmoraRandom());
        for (var i = 0; i < amount; i++)
        {
            var isLast = i == amount - 1;
            var bubble = isLast ? loaded : null;
            bubble ??=
                await _levelSpawner.Create(BubbleObjectDefault.New(default, bubbleStyle, bucket.GetRandom())).Submit() as IBubbleObject;
            // The component may have gone while the bubble was being created, or no bubble came
            // back. Either ends the loop, but flights that are already scheduled are not cancelled
            // here.
            if (bubble == null || !this.Exists())
                return;
            // The last flight shows 0 even if label and amount disagree: 20 on the label and 3
            // bubbles give 19, 18, 0.
            var number = isLast ? 0 : left - i - 1;
            FlyOut(bubble, i, shooter, delay, () => bubblesLeftText.Text = VelmoraPrefs.FormatScoreForDisplay(Math.Max(number, 0)));
        }
    }

    private void FlyOut(IBubbleObject bubble, int i, Node shooter, float delay, Action count)
    {
        var node = bubble.AssetGameObject;
        Tweens.KillAll(node);
        node.SetParent(shooter, Keep.Local);
        (node.Position, node.Scale, node.On) = (default, Vector2.One, false);
        // The bubble is now a child of the shooter, so its goal is relative to it. With the
        // shooter at (0, -400), the end (-230, 40) becomes (-230, 440) before the random shift.
        // The pop below adds the shooter's position again.
        var goal =
            CelebrationEnds[i % CelebrationEnds.Length]
            - shooter.Position
            + new Vector2(Random.Shared.Next(-50, 50), Random.Shared.Next(-50, 50));
        var flight = new Sequence(shooter);
        flight.Then(() =>
        {
            node.On = true;
            count();
        });
        flight.Append(node.JumpTo(goal, 60, 1, 1).Ease(Ease.OutCirc));
        flight.Then(() =>
        {
            BubblePopParticle(shooter.Position + goal, bubble.BubbleColor);
            _soundManager.PlaySound(MiniGameSoundId.Bubble, 1 + i * 0.04f);
        });
        // The wait grows by 0.15 seconds per bubble, so that they leave one after another: with a
        // delay of 1, the third one (i = 2) waits 1.3 seconds.
        flight.Append(node.ScaleTo(0, 0.15f)).Delay(i * 0.15f + delay).OnEnd(node.Destroy);
    }

    internal static BubbleShooterAnimations Build(Node world)
    {
        var node = new Node("Effects", world);
        var effects = node.Add<BubbleShooterAnimations>();
        effects._rings = New("Rings", "pop-2", 0.3f, 100, 1.25f);
        effects._drops = New("Drops", null, 0.45f, 13, 0.2f);
        (effects._drops.Speed, effects._drops.Pull, effects._drops.Spread) = (new(90, 300), new(0, -700), 20);
        effects._bangs = New("Bangs", "burst-bomb", 0.35f, 130, 1.2f);
        effects._flames = New("Flames", "burst-fire", 0.4f, 110, 1.2f);
        effects._sparkles = New("Sparkles", "sparkle", 0.6f, 40, 1.3f);
        effects._sparkles.FadeIn = 0.3f;
        return effects;

        // Emitters start with Playing off, so particles come from the calls of Burst.
        Emitter New(string name, string? sprite, float life, float size, float growth)
        {
            var emitter = new Node(name, node).Add<Emitter>();
            (emitter.Playing, emitter.Life, emitter.Size, emitter.Growth) = (false, life, size, growth);
            if (sprite != null)
                emitter.Sprite = Sprites.Get("bubbles/" + sprite);
            return emitter;
        }
    }
}
