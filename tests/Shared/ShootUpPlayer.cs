using System.Numerics;

namespace Velmora.Tests;

/// <summary>Plays the shooting game with one finger: under the lowest target, but out of the way of what falls.</summary>
public sealed class ShootUpPlayer(AppHost host, MG_ShootUp game)
{
    private const int Finger = 1;
    private const float Danger = 75,
        Near = 330,
        FingerY = 150;

    private bool _down;

    public MG_ShootUp Game => game;

    /// <summary>Before each frame.</summary>
    public void Play()
    {
        if (!game.GamePlaying)
            return;
        var hero = game.heroTF.Position;
        var targets = game
            .Enemies.Where(enemy => enemy is { active: true, exploding: false })
            .Select(enemy => enemy.Node.Position)
            .ToList();
        var falling = game
            .EnemyBullets.Select(bullet => bullet.Node.Position)
            .Concat(targets)
            .Where(place => place.Y > hero.Y - 60 && place.Y < hero.Y + Near)
            .ToList();
        var goal = targets.Count == 0 ? hero.X : targets.MinBy(place => place.Y + MathF.Abs(place.X - hero.X) / 2).X;
        if (falling.Exists(place => MathF.Abs(place.X - goal) < Danger))
        {
            goal = Enumerable
                .Range(-12, 25)
                .Select(step => step * 25f)
                .Where(x => !falling.Exists(place => MathF.Abs(place.X - x) < Danger))
                .DefaultIfEmpty(goal)
                .MinBy(x => MathF.Abs(x - hero.X));
        }
        var finger = new Vector2(Look.Width / 2 + goal, FingerY);
        if (_down)
            host.Pointers.MoveTo(Finger, finger);
        else
            host.Pointers.PressAt(Finger, finger);
        _down = true;
    }
}
