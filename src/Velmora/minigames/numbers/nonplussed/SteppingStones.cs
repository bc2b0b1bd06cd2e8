/*
 * Shows a chain of sums as the jumps of a frog along a number line. Lay must come first, as it
 * creates the stones and the frog and fixes the place of 0. After that, Begin resets the row for
 * each question and Follow plays the chain, with Land called after each jump.
 */
using System.Globalization;
using System.Numerics;

namespace Velmora;

/// <summary>A row of numbered stones. A frog jumps along them to each intermediate result of a chain.</summary>
public sealed class SteppingStones : Component
{
    private const float Stone = 82,
        Lip = 12,
        Frog = 112,
        FrogsFeet = 98,
        HopHeight = 26,
        HopTime = 0.18f,
        MaxTime = 0.75f;

    private static readonly BoxStyle Plain = new()
    {
        Fill = "#D9F3DF",
        Lip = Lip,
        LipColor = "#5FA58F",
        Corner = 32,
        Shadow = Styles.ButtonShadow,
    };
    /// <summary>
    /// Has to stay below Plain, because static fields are set in the order of the text and this one
    /// copies it.
    /// </summary>
    private static readonly BoxStyle Reached = Plain with { Fill = Look.Gold, LipColor = Look.GoldLip };

    private readonly List<Box> _stones = [];
    private Spectator _frog = null!;
    private Vector2 _start;
    private int _lowest;

    private float Step => Node.Box.Size.X / _stones.Count;

    /// <summary>Lays a stone for each number and puts the frog on 0.</summary>
    public void Lay(int lowest, int highest)
    {
        _lowest = lowest;
        // Both ends count: -4 to 5 makes 10 stones, each with a step of 70 on a width of 700.
        var step = Node.Box.Size.X / (highest - lowest + 1);
        for (var number = lowest; number <= highest; number++)
        {
            var stone = Node.Put("Stone", (number - lowest) * step + 4, FrogsFeet, step - 8, Stone).AddBox(Plain);
            stone.Hits = false;
            var words = stone.Node.Put("Number", 0, 0, step - 8, Stone - Lip).Write("", TextStyle.Hero.At(52), Align.Middle);
            words.Tone(Look.Ink).Text = OperatorSign.InPrint(number.ToString(CultureInfo.InvariantCulture));
            _stones.Add(stone);
        }
        // Centres the frog on the stone of 0: with lowest = -4 and a step of 70, the middle is at
        // 4.5 * 70 = 315 and the left edge at 259.
        _frog = Spectator.New(Node, "wave-frog", (0.5f - lowest) * step - Frog / 2, 0, Frog);
        _start = _frog.Node.Position;
    }

    private Vector2 Above(int number) => _start + new Vector2(number * Step, 0);

    /// <summary>Puts the frog back on 0.</summary>
    public void Begin()
    {
        foreach (var stone in _stones)
            stone.Style = Plain;
        Tweens.Kill(_frog.Node);
        _frog.Node.JumpTo(_start, HopHeight, 1, HopTime);
    }

    /// <summary>Lets the frog jump for each term and react to the answer at the end.</summary>
    public void Follow(IReadOnlyList<int> chain, bool isCorrect)
    {
        // Finishes a jump home that is still running, so that the chain starts from 0.
        Tweens.Complete(_frog.Node);
        // Up to 4 terms take 0.18 each; from 5 on they share 0.75, so 5 terms take 0.15 each.
        var pace = MathF.Min(HopTime, MaxTime / chain.Count);
        var number = 0;
        for (var i = 0; i < chain.Count; i++)
        {
            number += chain[i];
            // Subtracting _lowest turns a number into an index. This holds only if each
            // intermediate result lies within the range given to Lay.
            var (stone, isLast) = (_stones[number - _lowest], i == chain.Count - 1);
            _frog.Node.JumpTo(Above(number), HopHeight, 1, pace).Delay(i * pace).OnEnd(() => Land(stone, isLast, isCorrect));
        }
    }

    private void Land(Box stone, bool isLast, bool isCorrect)
    {
        stone.Node.Hop(-10, 0.15f);
        if (!isLast)
            return;
        stone.Style = Reached;
        _frog.React(isCorrect);
    }
}
