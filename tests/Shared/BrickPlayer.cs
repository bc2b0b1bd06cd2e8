using System.Numerics;

namespace Velmora.Tests;

/// <summary>
/// Plays the brick breaker with one finger. It aims, launches the ball, and keeps the paddle under the lowest falling ball.
/// </summary>
public sealed class BrickPlayer(AppHost host, MG_brickBreaker game)
{
    private const int Finger = 1;
    private const float Field = 325;
    private static readonly Vector2 Start = new(375, 300);

    private Vector2 _at = Start;
    private bool _down;
    private int _aimed;

    /// <summary>Point of the paddle that should hit the ball, as a share of half its width.</summary>
    public float Aim { get; set; } = 0.4f;

    /// <summary>Call it before each frame.</summary>
    public void Play()
    {
        if (!game.GamePlaying)
            return;
        if (game.IsSettingBallAngle)
        {
            if (!_down)
                Press(Start);
            else if (_aimed++ < 12)
                Move(new(Start.X + _aimed * 9, Start.Y));
            else
                LetGo();
            return;
        }
        _aimed = 0;
        var falling = game.Balls.Where(ball => ball.Get<Body>()!.Velocity.Y <= 0).OrderBy(ball => ball.Position.Y).FirstOrDefault();
        if (!_down)
            Press(Start);
        if (falling == null)
            return;
        var half = game.Paddle.PaddleCurrentFullWidth / 2;
        // Do not move the finger beyond the edge, where the paddle cannot follow.
        var goal = Math.Clamp(falling.Position.X + Aim * half, half - Field, Field - half);
        Move(_at + new Vector2(goal - game.Paddle.Node.Position.X, 0));
    }

    /// <summary>Maximum load: endless lasers, and at least this many balls.</summary>
    public void Storm(int balls)
    {
        if (!game.GamePlaying || game.IsSettingBallAngle)
            return;
        if (game.Paddle.LasersLeft == 0)
            game.Paddle.GeneratePaddleBullets(20);
        if (game.Balls.Count < balls && game.Bricks.FirstOrDefault(brick => brick is BallMultiplierBrickObject) is { } more)
            game.HandleBrickCollision(more.AssetGameObject, true, 0, true);
    }

    private void Press(Vector2 place)
    {
        (_down, _at) = (true, place);
        host.Pointers.PressAt(Finger, place);
    }

    private void Move(Vector2 place)
    {
        _at = place;
        host.Pointers.MoveTo(Finger, place);
    }

    private void LetGo()
    {
        _down = false;
        host.Pointers.ReleaseAt(Finger, _at);
    }
}
