/*
 * Moves one held finger sideways so that the cannon follows targets and dodges what falls. Each
 * call of Play stores a snapshot of the game in _seen and acts on one that is as old as the
 * reaction time. It picks a goal, replaces it if something falls there, shortens the way if
 * something would be crossed, and then moves the finger.
 */
using System.Numerics;

namespace Velmora.Tests;

/// <summary>Plays the cannon game with one finger. It stays under the lowest target and avoids falling ones and their shots.</summary>
/// <param name="delay">Reaction time in seconds.</param>
/// <param name="slip">Maximum distance between the finger and its goal.</param>
public sealed class ShootUpPlayer(AppHost host, MG_ShootUp game, double delay = 0, float slip = 0)
{
    private const int Finger = 1;
    private const float Danger = 75,
        Near = 330,
        FingerY = 150,
        Low = 170,
        Speed = 1200;

    private readonly Queue<(double At, List<Vector2> Targets, List<Vector2> Falling)> _seen = [];
    private readonly Random _chance = new(3);
    private bool _down;
    private float _beside,
        _finger;
    private double _next;

    public MG_ShootUp Game => game;

    /// <summary>Call it before each frame.</summary>
    public void Play()
    {
        if (!game.GamePlaying)
            return;
        var hero = game.heroTF.Position;
        var now = App.Clock.Time;
        var inSight = game
            .Enemies.Where(enemy => enemy is { active: true, exploding: false })
            .Select(enemy => enemy.Node.Position)
            .ToList();
        // Targets count as falling things too, since they can hit the hero.
        _seen.Enqueue((now, inSight, [.. game.EnemyBullets.Select(bullet => bullet.Node.Position), .. inSight]));
        // Leaves the newest snapshot that is at least the delay old in front. With a delay of 0.2
        // at time 1.0, snapshots from 0.75, 0.79 and 0.83 leave 0.79 to act on. Without delay only
        // the present one remains.
        while (_seen.Count > 1 && _seen.ElementAt(1).At <= now - delay)
            _seen.Dequeue();
        var (_, targets, all) = _seen.Peek();
        var falling = all.FindAll(place => place.Y > hero.Y - 60 && place.Y < hero.Y + Near);
        if (now > _next)
            (_beside, _next) = (slip * (2 * _chance.NextSingle() - 1), now + delay);
        // The lowest score wins, height plus half the sideways distance: 600 high and 100 aside
        // (650) beats 500 high and 400 aside (700).
        var goal = targets.Count == 0 ? hero.X : targets.MinBy(place => place.Y + MathF.Abs(place.X - hero.X) / 2).X + _beside;
        if (falling.Exists(place => MathF.Abs(place.X - goal) < Danger))
        {
            // Tries x from -300 to 300 in steps of 25 and takes the free one nearest to the hero.
            // If none is free, the goal stays.
            goal = Enumerable
                .Range(-12, 25)
                .Select(step => step * 25f)
                .Where(x => !falling.Exists(place => MathF.Abs(place.X - x) < Danger))
                .DefaultIfEmpty(goal)
                .MinBy(x => MathF.Abs(x - hero.X));
        }
        // Do not cross the path of something that is about to land.
        foreach (var place in falling)
        {
            // The product is negative if the thing is between hero and goal. With the hero at 0, a
            // thing at 100 and the goal at 200, the new goal is 25.
            if (place.Y < hero.Y + Low && MathF.Abs(place.X - hero.X) > 50 && (place.X - hero.X) * (place.X - goal) < 0)
                goal = place.X + Danger * MathF.Sign(hero.X - place.X);
        }
        // Without delay the finger jumps to its goal at once.
        var reach = delay > 0 ? Speed * App.Clock.Delta : float.MaxValue;
        _finger += Math.Clamp(goal - _finger, -reach, reach);
        var finger = new Vector2(Look.Width / 2 + _finger, FingerY);
        if (_down)
            host.Pointers.MoveTo(Finger, finger);
        else
            host.Pointers.PressAt(Finger, finger);
        _down = true;
    }
}
