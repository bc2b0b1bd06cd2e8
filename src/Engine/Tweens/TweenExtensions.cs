/*
 * Builds ready-made tweens for nodes, graphics, opacity groups and labels. Most pass a getter and
 * a setter to Value: the getter is read when the tween begins, after its delay, and the setter
 * runs at each update. AnchorTo and JumpTo instead tween a share from 0 to 1 and keep their start
 * values in captured variables. Punches and shakes use OffsetTween, which applies only the change
 * of an offset. The Tween constructor registers the tween, so callers need not start it.
 */
using System.Numerics;

namespace Engine;

/// <summary>Shortcuts for the tweens of nodes and graphics.</summary>
public static class TweenExtensions
{
    /// <summary>
    /// The share is not clamped, because eases may overshoot and adding loops go past 1. From 2 to
    /// 5, a share of 1.5 gives 6.5.
    /// </summary>
    private static float Mix(float a, float b, float t) => a + (b - a) * t;

    public static ValueTween<float> Value(object? target, Func<float> get, Action<float> set, float goal, float seconds) =>
        new(target, get, set, goal, seconds, Mix);

    public static ValueTween<Vector2> Value(object? target, Func<Vector2> get, Action<Vector2> set, Vector2 goal, float seconds) =>
        new(target, get, set, goal, seconds, Vector2.Lerp);

    // ---- nodes

    public static ValueTween<Vector2> MoveTo(this Node node, Vector2 position, float seconds) =>
        Value(node, () => node.Position, v => node.Position = v, position, seconds);

    /// <summary>
    /// The way is first stored as the goal, and Relative adds the start position when the tween
    /// begins. A node at (10, 0) moved by (5, 0) ends at (15, 0), even if it reached (10, 0) only
    /// during the delay.
    /// </summary>
    public static ValueTween<Vector2> MoveBy(this Node node, Vector2 way, float seconds) =>
        node.MoveTo(way, seconds).Relative((a, b) => a + b);

    public static ValueTween<Vector2> MoveWorldTo(this Node node, Vector2 position, float seconds) =>
        Value(node, () => node.WorldPosition, v => node.WorldPosition = v, position, seconds);

    /// <summary>
    /// Reads Y again at each update, so that a MoveYTo on the same node can run at the same time.
    /// </summary>
    public static ValueTween<float> MoveXTo(this Node node, float x, float seconds) =>
        Value(node, () => node.Position.X, v => node.Position = new(v, node.Position.Y), x, seconds);

    public static ValueTween<float> MoveYTo(this Node node, float y, float seconds) =>
        Value(node, () => node.Position.Y, v => node.Position = new(node.Position.X, v), y, seconds);

    public static ValueTween<Vector2> PlaceTo(this Node node, Vector2 place, float seconds) =>
        Value(node, () => node.Box.Place, v => node.Box.Place = v, place, seconds);

    public static ValueTween<Vector2> GrowTo(this Node node, Vector2 grow, float seconds) =>
        Value(node, () => node.Box.Grow, v => node.Box.Grow = v, grow, seconds);

    public static ValueTween<Vector2> ScaleTo(this Node node, Vector2 scale, float seconds) =>
        Value(node, () => node.Scale, v => node.Scale = v, scale, seconds);

    public static ValueTween<Vector2> ScaleTo(this Node node, float scale, float seconds) => node.ScaleTo(new Vector2(scale), seconds);

    /// <summary>Rotates in the shorter direction.</summary>
    public static ValueTween<float> TurnTo(this Node node, float angle, float seconds) =>
        node.SpinTo(angle, seconds).To(() => node.Angle + MathF.IEEERemainder(angle - node.Angle, 360));

    /// <summary>Rotates through all degrees in between, including full turns.</summary>
    public static ValueTween<float> SpinTo(this Node node, float angle, float seconds) =>
        Value(node, () => node.Angle, v => node.Angle = v, angle, seconds);

    /// <summary>
    /// Goes straight to the given number, without the choice of the shorter direction that TurnTo
    /// makes.
    /// </summary>
    public static ValueTween<float> FlipTo(this Node node, float turnY, float seconds) =>
        Value(node, () => node.TurnY, v => node.TurnY = v, turnY, seconds);

    /// <summary>Moves both anchors. Sheets and pages slide this way, whatever their size.</summary>
    public static Tween AnchorTo(this Node node, Vector2 min, Vector2 max, float seconds)
    {
        var box = node.Box;
        Vector2 fromMin = default,
            fromMax = default;
        // Two anchors must change together, so the tween runs over a share and the setter mixes
        // both.
        return Value(
            node,
            () =>
            {
                (fromMin, fromMax) = (box.AnchorMin, box.AnchorMax);
                return 0;
            },
            t =>
            {
                box.AnchorMin = Vector2.Lerp(fromMin, min, t);
                box.AnchorMax = Vector2.Lerp(fromMax, max, t);
            },
            1,
            seconds
        );
    }

    /// <summary>Jumps to a position in this number of hops, each with this height.</summary>
    public static Tween JumpTo(this Node node, Vector2 position, float height, int hops, float seconds)
    {
        Vector2 from = default;
        // Works like AnchorTo, with the start position recorded by the getter. The linear ease
        // gives all hops the same length in time.
        return Value(
                node,
                () =>
                {
                    from = node.Position;
                    return 0;
                },
                t =>
                {
                    // The position within the current hop, from 0 to 1. With 2 hops, a share of
                    // 0.25 gives 0.5, the middle of the first hop.
                    var hop = t * hops % 1;
                    // Keeps an ease that overshoots the end from beginning another hop.
                    if (t >= 1)
                        hop = 0;
                    // The factor 4 * hop * (1 - hop) is 0 at both ends of a hop and 1 in its
                    // middle, so height is the peak: 4 * 30 * 0.5 * 0.5 = 30.
                    node.Position = Vector2.Lerp(from, position, t) + new Vector2(0, 4 * height * hop * (1 - hop));
                },
                1,
                seconds
            )
            .Ease(Ease.Linear);
    }

    // ---- graphics

    public static ValueTween<Rgba> ColorTo(this Graphic graphic, Rgba color, float seconds) =>
        new(graphic, () => graphic.Color, v => graphic.Color = v, color, seconds, Rgba.Lerp);

    /// <summary>
    /// Takes the current color at each update and replaces only alpha, so other changes to the
    /// color remain. ColorTo writes the whole color, so the two would compete for alpha.
    /// </summary>
    public static ValueTween<float> FadeTo(this Graphic graphic, float alpha, float seconds) =>
        Value(graphic, () => graphic.Color.A, v => graphic.Color = graphic.Color.WithAlpha(v), alpha, seconds);

    public static ValueTween<float> FadeTo(this OpacityGroup group, float alpha, float seconds) =>
        Value(group, () => group.Alpha, v => group.Alpha = v, alpha, seconds);

    /// <summary>Counts the number in the label up or down. Digits are grouped as in other numbers.</summary>
    public static ValueTween<float> CountTo(this Label label, long from, long to, float seconds) =>
        Value(label, () => from, v => label.Text = $"{(long)MathF.Round(v):N0}", to, seconds);

    /// <summary>Shows the characters one by one.</summary>
    public static ValueTween<float> RevealTo(this Label label, int characters, float seconds) =>
        Value(label, () => MathF.Max(0, label.VisibleChars), v => label.VisibleChars = (int)v, characters, seconds);

    // ---- punches and shakes: offsets from the current state

    public static Tween PunchPlace(
        this Node node,
        Vector2 punch,
        float seconds,
        int vibrato = 10,
        float elasticity = 1,
        bool wholeUnits = false
    ) =>
        new OffsetTween<Vector2>(
            node,
            t => Whole(punch * Swing(t, vibrato, elasticity), wholeUnits),
            (last, next) => node.Position += next - last,
            seconds
        );

    public static Tween PunchScale(this Node node, float punch, float seconds, int vibrato = 10, float elasticity = 1) =>
        node.PunchScale(new Vector2(punch), seconds, vibrato, elasticity);

    /// <summary>
    /// Adds only the difference between offsets: from 0.2 to 0.1 it adds -0.1. Other tweens of the
    /// scale can therefore run at the same time. OffsetTween uses the plain share, so an ease set
    /// on the result has no effect.
    /// </summary>
    public static Tween PunchScale(this Node node, Vector2 punch, float seconds, int vibrato = 10, float elasticity = 1) =>
        new OffsetTween<Vector2>(node, t => punch * Swing(t, vibrato, elasticity), (last, next) => node.Scale += next - last, seconds);

    public static Tween PunchAngle(this Node node, float punch, float seconds, int vibrato = 10, float elasticity = 1) =>
        new OffsetTween<float>(node, t => punch * Swing(t, vibrato, elasticity), (last, next) => node.Angle += next - last, seconds);

    public static Tween Shake(this Node node, float seconds, float strength = 3, int vibrato = 10) =>
        Shake(node, seconds, strength, vibrato, offset => node.Position += offset);

    /// <summary>
    /// The path is drawn when the tween is created, so each loop repeats the same swings. The move
    /// action receives a change to add, not an absolute offset.
    /// </summary>
    internal static Tween Shake(object target, float seconds, float strength, int vibrato, Action<Vector2> move)
    {
        // Each swing goes in a random direction, and the strength fades out.
        var offsets = new Vector2[Math.Max(2, (int)(vibrato * MathF.Max(1, seconds)) + 1)];
        // The first and last offsets stay zero, so the shake starts and ends at rest. With a
        // vibrato of 10, 2 seconds give 21 points and thus 20 swings, while anything up to a
        // second gives 10.
        for (var i = 1; i < offsets.Length - 1; i++)
        {
            var (sin, cos) = MathF.SinCos(Random.Shared.NextSingle() * MathF.Tau);
            offsets[i] = new Vector2(cos, sin) * strength;
        }
        return new OffsetTween<Vector2>(
            target,
            t =>
            {
                // With 11 points, a share of 0.25 gives 2.5: halfway between offsets 2 and 3, at
                // 0.75 of the strength.
                var at = t * (offsets.Length - 1);
                // The limit keeps i + 1 inside the array when rounding brings the position up to
                // the last index.
                var i = Math.Min((int)at, offsets.Length - 2);
                return Vector2.Lerp(offsets[i], offsets[i + 1], at - i) * (1 - t);
            },
            (last, next) => move(next - last),
            seconds
        );
    }

    /// <summary>
    /// Rounds the offset, not the position, so a node placed on whole units stays on them while it
    /// swings.
    /// </summary>
    private static Vector2 Whole(Vector2 v, bool whole) => whole ? new(MathF.Round(v.X), MathF.Round(v.Y)) : v;

    // Swings "vibrato" times during the whole tween, with less strength each time. The elasticity is the strength of the swings
    // back.
    private static float Swing(float t, int vibrato, float elasticity)
    {
        // At least one swing, since the count is a divisor below.
        var swings = Math.Max(1, vibrato);
        var at = t * swings;
        // At a share of 1 this stays in the last swing, where the sine is back at about 0.
        var i = Math.Min((int)at, swings - 1);
        var strength = 1 - (float)i / swings;
        // Odd swings go back. An elasticity of 0 turns them into rests, and 1 makes them as strong
        // as the fading allows.
        var side = i % 2 == 0 ? 1 : -Math.Clamp(elasticity, 0, 1);
        // The sine is 0 at each border between swings, so the change of strength and side causes
        // no jump. With a vibrato of 4, an elasticity of 0.5 and a share of 0.375, the position is
        // 1.5: the middle of swing 1, giving 1 * 0.75 * -0.5 = -0.375.
        return MathF.Sin((at - i) * MathF.PI) * strength * side;
    }
}
