using System.Numerics;
using Newtonsoft.Json;

namespace Velmora;

/// <summary>Goes from side to side. It turns at the edges of the slope and at whatever stands in its way.</summary>
public sealed class OB_LeftRightSlide : AObstacleBehaviour<OB_LeftRightSlide.Config>
{
    public sealed class Config : MinigameAssetConfig
    {
        /// <summary>Units a second. Always stored: a thing that stands still is a choice too.</summary>
        [JsonProperty(DefaultValueHandling = DefaultValueHandling.Include)]
        public float moveSpd = 300;
    }

    internal Body _body = null!;

    /// <summary>Looks to the left as it was drawn.</summary>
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
        // The skier is the only other one that moves: who is run into is not scared away.
        if (other.Get<DownhillSkiingTrackItem>() is not { Effect: MG_DownhillSkiing.StatusEffect.None })
            return;
        // Only what lies ahead: it may have turned at this very thing.
        if (World.PlaceOf(other).X < World.PlaceOf(Node).X == _isMovingLeft)
            SetHeading(!_isMovingLeft);
    }
}
