using System.Numerics;

namespace Velmora;

/// <summary>Discs on a pole. The pole is drawn between the back and the front half of each disc.</summary>
public sealed class DiscHelper : Component
{
    private const float FallTime = 0.3f,
        FallStep = 0.07f,
        BounceTime = 0.05f,
        Bounce = 20;
    private const float Pitch = 0.172f,
        PoleWidth = 0.09f,
        Foot = 0.115f;

    private static readonly string[] Halves = ["back", "front"];

    /// <summary>The two halves of each disc, back and front. The lowest disc is first.</summary>
    private readonly List<SpritePicture[]> discs = [];
    private readonly List<Vector2> _homes = [];

    /// <param name="x">Position of the pole.</param>
    /// <param name="bottom">Position of the pole's foot.</param>
    /// <param name="width">Width of a disc.</param>
    public static DiscHelper New(Node parent, float x, float bottom, float width, float shadow)
    {
        var node = parent.Put("Discs", x, bottom, 0, 0);
        var stack = node.Add<DiscHelper>();
        var ground = node.Put("Shadow", -width * 0.55f, -width * 0.2f, width * 1.1f, width * 0.36f).Add<Lamp>();
        (ground.Tone, ground.Strength) = (Look.Ink, shadow);
        var slots = DiscQuestions.Colors.Length;
        var (back, pole, front) = (node.Put("Back", 0, 0, 0, 0), node.Put("Pole", 0, 0, 0, 0), node.Put("Front", 0, 0, 0, 0));
        for (var slot = 0; slot < slots; slot++)
        {
            var y = -width * (Foot + Pitch * slot);
            stack.discs.Add([Half(back, y), Half(front, y)]);
            stack._homes.Add(stack.discs[slot][0].Node.Box.Place);
        }
        var high = width * (Pitch * slots + 0.1f);
        pole.Put("Stick", -width * PoleWidth / 2, -high - width * Foot, width * PoleWidth, high)
            .AddBox(
                new BoxStyle
                {
                    Fill = "#F3F4FF",
                    Corner = width * PoleWidth / 2,
                    Border = 4,
                    BorderColor = "#AEB4E6",
                }
            )
            .Hits = false;
        return stack;

        SpritePicture Half(Node layer, float y) => layer.Sprite("", -width / 2, y - width / 2, width, width);
    }

    public void SetColors(IReadOnlyList<int?> colors)
    {
        for (var slot = 0; slot < discs.Count; slot++)
        {
            for (var half = 0; half < Halves.Length; half++)
            {
                var disc = discs[slot][half];
                Tweens.KillAll(disc.Node);
                disc.Node.Box.Place = _homes[slot];
                disc.Node.On = colors[slot] != null;
                if (colors[slot] is { } color)
                    disc.Key = $"discs/{DiscQuestions.Colors[color]}-{Halves[half]}";
            }
        }
    }

    /// <summary>Lets the discs fall onto the pole one after another and bounce.</summary>
    /// <param name="landed">Called with the number of each disc when it lands.</param>
    /// <param name="rests">Called for each disc when it has stopped bouncing.</param>
    public void SlideDownAndBounce(float height, Action<int> landed, Action rests)
    {
        var index = 0;
        for (var slot = 0; slot < discs.Count; slot++)
        {
            if (!discs[slot][0].Node.On)
                continue;
            var (number, home) = (index++, _homes[slot]);
            foreach (var half in discs[slot])
            {
                var isFront = half == discs[slot][1];
                var fall = half.Node.PlaceTo(home, FallTime).From(home + new Vector2(0, height));
                fall.Ease(Ease.InSine)
                    .Delay(number * FallStep)
                    .OnEnd(() =>
                    {
                        if (isFront)
                            landed(number);
                        var bounce = half.Node.PlaceTo(home + new Vector2(0, Bounce), BounceTime);
                        bounce.Ease(Ease.OutCubic).Loops(2, Loop.BackAndForth);
                        if (isFront)
                            bounce.OnEnd(rests);
                    });
            }
        }
    }

    /// <summary>Lets all discs jump and land again.</summary>
    public void Leap()
    {
        var height = 0f;
        foreach (var disc in discs.Where(disc => disc[0].Node.On))
        {
            foreach (var half in disc)
                half.Node.Hop(height, 0.35f);
            height += 22;
        }
    }

    /// <summary>Lets the top disc hop.</summary>
    public void Hop()
    {
        if (discs.FindLast(disc => disc[0].Node.On) is not { } top)
            return;
        foreach (var half in top)
            half.Node.Hop(30);
    }
}
