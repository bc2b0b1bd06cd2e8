using System.Numerics;

namespace Velmora.Tests;

/// <summary>Plays the arcade survivor with one thumb. It avoids hazards and corners, and collects items.</summary>
public sealed class SurvivorPlayer(AppHost host, MG_ArcadeSurvivor game)
{
    private const int Finger = 1;
    private const float Push = 110,
        Fear = 330;
    private static readonly Vector2 Start = new(375, 260);

    private bool _down;

    /// <summary>Call it before each frame.</summary>
    public void Play()
    {
        if (!game.CoreGameLoopRunning)
        {
            if (_down)
                host.Pointers.ReleaseAt(Finger, Start);
            _down = false;
            return;
        }
        if (!_down)
            host.Pointers.PressAt(Finger, Start);
        _down = true;
        var direction = Direction();
        host.Pointers.MoveTo(Finger, Start + (direction == default ? direction : Vector2.Normalize(direction) * Push));
    }

    /// <summary>Maximum load: this many hazards, all kinds of shots, and a hero who cannot lose.</summary>
    public void Storm(int hazards)
    {
        if (!game.CoreGameLoopRunning)
            return;
        while (game._hazardManager.Active.Count < hazards)
            game.SpawnHazard();
        game._hero.ActivateRapidShot();
        game._hero.ActivateSpreadShot();
        game._lifeCounter.LivesRemaining++;
    }

    private Vector2 Direction()
    {
        var place = game.HeroPosition;
        // Return to the middle. The pull grows with the distance.
        var direction = -place / 1100;
        foreach (var hazard in game._hazardManager.Active)
        {
            var there = hazard.Body.Place - place;
            var distance = MathF.Max(there.Length(), 1);
            // Pass hazards at the side. Flying straight away from them would end at the edge.
            var aside = new Vector2(-there.Y, there.X) * 0.6f;
            if (distance < Fear)
                direction += (aside - there) / distance * MathF.Pow(Fear / distance, 2) * 0.5f;
        }
        var things = game._pointsPickupManager.Node.Children.Concat(game._powerUpManager.Node.Children).Where(thing => thing.On);
        if (things.OrderBy(thing => Vector2.Distance(thing.Position, place)).FirstOrDefault() is { } next)
            direction += Vector2.Normalize(next.Position - place + new Vector2(0.01f)) * 0.9f;
        return direction;
    }
}
