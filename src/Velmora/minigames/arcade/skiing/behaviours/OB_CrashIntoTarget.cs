/*
 * Sends an item across the slope in two stages. The trigger only stores the home position and sets
 * _moves; OnStep then waits for the skier's speed, drives the body and ends the run far outside
 * the slope. A reset allows a new run.
 */
using Newtonsoft.Json;

namespace Velmora;

/// <summary>Moves across the slope as soon as the skier is fast enough to meet the item.</summary>
public sealed class OB_CrashIntoTarget : AObstacleBehaviour<OB_CrashIntoTarget.Config>
{
    public sealed class Config : MinigameAssetConfig
    {
        /// <summary>Units per second.</summary>
        [JsonProperty(DefaultValueHandling = DefaultValueHandling.Include)]
        public float moveSpd = 1500;
    }

    internal Body _body = null!;

    /// <summary>The drawing looks to the right.</summary>
    internal Node _flipTarget = null!;
    internal Emitter? _particleFX;

    private System.Numerics.Vector2 _home;
    private bool _moves,
        _isOffScreen;

    protected override void OnRunBehaviour(IObstacleBehaviour.ActivationTrigger trigger)
    {
        if (_isOffScreen || _moves)
            return;
        _home = Node.Position;
        _moves = true;
    }

    protected override void OnStep()
    {
        if (!_moves || _isOffScreen || _hero == null)
            return;
        // Zero velocity means not yet launched. After the launch, a skier who slows down no longer
        // holds the item back.
        if (_body.Velocity == default && _hero.CurrentMoveSpeed < config!.moveSpd)
            return;
        var sign = _flipTarget.Scale.X > 0 ? 1 : -1;
        _body.Velocity = new(sign * config!.moveSpd, 0);
        if (_particleFX != null)
            _particleFX.Playing = true;
        // The sign lets one test serve both directions: with a width of 200 and an extent of 1600,
        // the run ends at 1200 or -1200.
        if (_body.Place.X * sign < 2 * Node.Box.Width + _worldExtent / 2)
            return;
        _isOffScreen = true;
        Halt();
    }

    private void Halt()
    {
        _body.Velocity = default;
        if (_particleFX == null)
            return;
        _particleFX.Playing = false;
        _particleFX.Clear();
    }

    protected override void OnResetBehaviour()
    {
        // Before a run starts, _home may not hold the item's place.
        if (_moves)
            Node.Position = _home;
        (_moves, _isOffScreen) = (false, false);
        Halt();
    }
}
