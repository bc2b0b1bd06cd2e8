using System.Numerics;
using Newtonsoft.Json;

namespace Velmora;

/// <summary>Moves from side to side. It turns at the edges of the slope and at obstacles.</summary>
public sealed class OB_LeftRightSlide : AObstacleBehaviour<OB_LeftRightSlide.Config>
{
    public sealed class Config : MinigameAssetConfig
    {
        /// <summary>Units per second. Always stored, because 0 is a valid choice.</summary>
        [JsonProperty(DefaultValueHandling = DefaultValueHandling.Include)]
        public float moveSpd = 300;
    }

    internal Body _body = null!;

    /// <summary>The drawing looks to the left.</summary>
    internal Node _flipTarget = null!;

    private bool _isMovingLeft;

    private WorldRoot World => WorldRoot.Of(Node);

    protected override void OnCreate() => _body.Entered += OnTriggerEnter;

    protected override void OnRunBehaviour(IObstacleBehaviour.ActivationTrigger trigger) => SetHeading(_flipTarget.Scale.X > 0);

    protected override void OnStopBehaviour() => _body.Velocity = default;

    private void SetHeading(bool isHeadingLeft)
    {
        _isMovingLeft = isHeadingLeft;
        _flipTarget.Scale = new(isHeadingLeft ? 1 : -1, _flipTarget.Scale.Y);
        _body.Velocity = new(isHeadingLeft ? -config!.moveSpd : config!.moveSpd, 0);
    }

    protected override void OnFrame()
    {
        if (!IsRunning)
            return;
        var (x, end) = (World.PlaceOf(Node).X, (_worldExtent - Node.Box.Width) / 2);
        if (_isMovingLeft ? x < -end : x > end)
            SetHeading(!_isMovingLeft);
    }

    private void OnTriggerEnter(Meeting meeting)
    {
        if (!IsRunning || meeting.Other.Body.Node is var other && other.FindChild<OB_LeftRightSlide>() != null)
            return;
        // Turn at obstacles only, not at the skier.
        if (other.Get<DownhillSkiingTrackItem>() is not { Effect: MG_DownhillSkiing.StatusEffect.None })
            return;
        // Ignore obstacles behind the item: it may just have turned at one.
        if (World.PlaceOf(other).X < World.PlaceOf(Node).X == _isMovingLeft)
            SetHeading(!_isMovingLeft);
    }
}
