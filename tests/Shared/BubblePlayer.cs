using System.Numerics;

namespace Velmora.Tests;

/// <summary>Plays the bubble shooter with one finger. It looks for the shot that removes the most bubbles, aims and shoots.</summary>
public sealed class BubblePlayer(AppHost host, MG_BubbleShooter game)
{
    private const int Finger = 1,
        Steady = 24;
    private const float Reach = 420;

    private readonly BubbleAim _aim = new();
    private Vector2 _direction;
    private int _held;

    /// <summary>Frames between two shots.</summary>
    public int Pause { get; set; } = 20;

    /// <summary>Random numbers for shots in a random direction. Null for none.</summary>
    public Random? Blind { get; set; }

    /// <summary>Share of the shots in a random direction, if Blind is set.</summary>
    public double Slips { get; set; } = 1;

    /// <summary>Call it before each frame.</summary>
    public void Play()
    {
        if (_held < 0)
        {
            _held++;
            return;
        }
        if (!game.CanShoot || game.ShootingBubble == null)
            return;
        if (_held++ == 0)
        {
            var slip = Blind != null && Blind.NextDouble() < Slips;
            (_direction, var worth) = slip ? (Direction(Blind!.NextSingle() * 150 + 15), 0) : Best(game.ShootingBubble);
            if (!slip && game.NextShootingBubble is { } next && Best(next).Worth > worth + 2)
            {
                _held = -Steady;
                host.Tap(game._swapShooterBubblesButton.Node);
                return;
            }
            host.Pointers.PressAt(Finger, Screen(BubbleShooterTemplate.ShooterPlace + _direction * Reach));
        }
        if (_held < Steady)
            return;
        host.Pointers.ReleaseAt(Finger, Screen(BubbleShooterTemplate.ShooterPlace + _direction * Reach));
        _held = -Pause;
    }

    private static Vector2 Screen(Vector2 place) => new(place.X + Look.Width / 2, place.Y + Look.Height / 2);

    private static Vector2 Direction(float degrees) => new(MathF.Cos(degrees * MathF.PI / 180), MathF.Sin(degrees * MathF.PI / 180));

    private (Vector2 Direction, float Worth) Best(IBubbleObject bubble)
    {
        var (best, bestWorth) = (Vector2.UnitY, float.MinValue);
        for (var degrees = 10f; degrees <= 170; degrees += 1)
        {
            var worth = WorthOf(Direction(degrees), bubble.BubbleColor);
            if (worth > bestWorth)
                (best, bestWorth) = (Direction(degrees), worth);
        }
        return (best, bestWorth);
    }

    private float WorthOf(Vector2 direction, Rgba color)
    {
        _aim.Trace(game.Grid, game.PlacedBubbles, game.TopRow, game.ShooterInWall, direction);
        if (_aim.Cell is not { } cell)
            return -100;
        var same = BubbleShooterHelper
            .GetNeighbours(game.PlacedBubbles, cell)
            .FindAll(one => one.BubbleColor == color && !one.DontAllowBreak);
        var group = new HashSet<IBubbleObject>();
        foreach (var one in same)
            group.UnionWith(BubbleShooterHelper.GetCluster(game.PlacedBubbles, one, matchColors: true, resetFlags: true));
        // A group high up holds more bubbles. A bubble that pops nothing should be beside its own colour and at the side.
        return group.Count >= 2 ? 10 + group.Count + cell.Y * 0.5f : group.Count * 2 + MathF.Abs(cell.X - 5) * 0.1f + cell.Y * 0.05f;
    }
}
