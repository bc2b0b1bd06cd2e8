/*
 * Drives the yetis on the slope through routines that wait for tweens and pauses.
 * OB_Yeti_Loitering repeats an idle loop until it is stopped. OB_Trap fixes the order of an attack
 * (reach the skier, act, return), and OB_Yeti_JumpAndChomp fills in the three steps. Both yetis
 * move _flipTarget, a node apart from the item's own position, and use the sign of its X scale as
 * the facing, so YetiMoves must keep that sign intact.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Movements that all yetis share.</summary>
internal static class YetiMoves
{
    public static void FlipFace(this Node yeti) => yeti.Scale = yeti.Scale with { X = -yeti.Scale.X };

    /// <summary>Two hops on the spot, the second one lower.</summary>
    public static Sequence JumpExcited(this Node yeti)
    {
        const float hop = 0.05f;
        // The height at the time of the call counts as the ground, so call this only while the
        // yeti stands; in mid-air it would land too high.
        var ground = yeti.Position.Y;
        return new Sequence(yeti)
            .Append(yeti.MoveYTo(ground + 96, hop))
            .Append(yeti.MoveYTo(ground, hop))
            .Append(yeti.MoveYTo(ground + 48, hop))
            .Append(yeti.MoveYTo(ground, hop));
    }

    /// <summary>Sways while it walks.</summary>
    public static Sequence WalkWiggle(this Node yeti, float seconds)
    {
        const float step = 0.05f;
        var angle = yeti.Scale.X < 0 ? -4 : 4;
        var sway = new Sequence(yeti);
        // The last step turns the yeti upright, so the loop makes one step less than fits. For 0.5
        // seconds: 10 - 1 - 0.001 is rounded up to 9 swings, and with the final turn that makes 10
        // steps of 0.05. The 0.001 keeps a tiny rounding error from adding a swing.
        for (var i = 0; i < MathF.Ceiling(seconds / step - 1 - 0.001f); i++)
            sway.Append(yeti.TurnTo(i % 2 == 0 ? angle : -angle, step));
        return sway.Append(yeti.TurnTo(0, step));
    }
}

/// <summary>Waits for the skier: looks left and right, grumbles and jumps.</summary>
public sealed class OB_Yeti_Loitering : AObstacleBehaviour
{
    private const string Standing = "ski/yeti",
        Excited = "ski/yeti-excited";

    private readonly ModSound _jumpModSound = new("yetiJump"),
        _loiteringModSound = new("yetiGrumble");

    internal Node _flipTarget = null!;
    internal SpritePicture _graphicRenderer = null!;

    private Routine? _activeRoutine;

    public override async Task ProcessConfig()
    {
        await Task.WhenAll(_assetManager.LoadAudioClip(_jumpModSound), _assetManager.LoadAudioClip(_loiteringModSound));
        await base.ProcessConfig();
    }

    protected override void OnRunBehaviour(IObstacleBehaviour.ActivationTrigger trigger)
    {
        _activeRoutine?.Stop();
        _activeRoutine = Run(LoiteringRoutine());
    }

    protected override void OnStopBehaviour()
    {
        _activeRoutine?.Stop();
        // Completes a running jump instead of killing it, because its last move ends on the
        // ground.
        Tweens.Complete(_flipTarget);
        _graphicRenderer.Key = Standing;
    }

    private IEnumerator<Wait> LoiteringRoutine()
    {
        yield return Wait.Seconds(1);
        // Runs until the routine is stopped. One pass turns the yeti 2 + 3 = 5 times, an odd
        // number, so the next pass starts with the yeti facing the other way.
        while (true)
        {
            for (var i = 0; i < 2; i++)
                yield return LookRound();
            _soundManager.PlaySound(_jumpModSound);
            yield return Jump();
            yield return Wait.Seconds(1);
            for (var i = 0; i < 3; i++)
                yield return LookRound();
            yield return Jump();
            _soundManager.PlaySound(_jumpModSound);
            yield return Wait.Seconds(1);
        }
    }

    private Wait LookRound()
    {
        _graphicRenderer.Key = Standing;
        _flipTarget.FlipFace();
        _soundManager.PlaySound(_loiteringModSound);
        return Wait.Seconds(1);
    }

    private Wait Jump()
    {
        // Stays through the pause after the jump, until LookRound brings back the standing
        // picture.
        _graphicRenderer.Key = Excited;
        return Wait.For(_flipTarget.JumpExcited());
    }
}

/// <summary>Moves to the skier, acts there and returns.</summary>
public abstract class OB_Trap : AObstacleBehaviour
{
    private Routine? _sequence;

    protected override void OnRunBehaviour(IObstacleBehaviour.ActivationTrigger trigger)
    {
        _sequence?.Stop();
        if (_hero != null)
            _sequence = Run(Spring(_hero));
    }

    private IEnumerator<Wait> Spring(DownhillSkiingHero hero)
    {
        // The skier's place is passed on only here, so the later steps do not follow the skier.
        yield return Wait.For(MoveToTarget(hero));
        yield return Wait.For(Run(ExecuteActionOnTargetReached()));
        yield return Wait.For(Run(MoveBackToOrigin()));
    }

    protected abstract Tween MoveToTarget(DownhillSkiingHero hero);
    protected abstract IEnumerator<Wait> ExecuteActionOnTargetReached();
    protected abstract IEnumerator<Wait> MoveBackToOrigin();

    // Ends the whole sequence, also in the middle of a movement.
    protected override void OnStopBehaviour() => StopRoutines();
}

/// <summary>Leaps beside the skier, bites twice, walks back and burps.</summary>
public sealed class OB_Yeti_JumpAndChomp : OB_Trap
{
    private const string Standing = "ski/yeti",
        Leaping = "ski/yeti-leap",
        Biting = "ski/yeti-chomp",
        Burping = "ski/yeti-burp";
    private const float Bite = 0.1f,
        WalkTime = 0.5f;

    private readonly ModSound _jumpToTargetModSound = new("yetiPounce"),
        _eatTargetModSound = new("yetiMunch"),
        _burpModSound = new("yetiBurp");

    internal Node _flipTarget = null!;
    internal SpritePicture _graphicRenderer = null!;

    public override async Task ProcessConfig()
    {
        ModSound[] sounds = [_jumpToTargetModSound, _eatTargetModSound, _burpModSound];
        await Task.WhenAll(sounds.Select(_assetManager.LoadAudioClip));
        await base.ProcessConfig();
    }

    protected override Tween MoveToTarget(DownhillSkiingHero hero)
    {
        const float leap = 0.2f;
        var (target, home) = (hero.Place.X, WorldRoot.Of(Node).PlaceOf(Node).X);
        var left = target <= home;
        _flipTarget.Scale = _flipTarget.Scale with { X = left ? -1 : 1 };
        _graphicRenderer.Key = Leaping;
        _soundManager.PlaySound(_jumpToTargetModSound);
        // Relative to the item, and one skier's width short of the skier. With home 300, target
        // 100 and width 80, the result is 100 + 80 - 300 = -120, which is 180 on the slope.
        var landing = target + (left ? hero.Size.X : -hero.Size.X) - home;
        // The inserted moves run during the sideways one: up for the first 0.1 seconds, down for
        // the second.
        return new Sequence(_flipTarget)
            .Append(_flipTarget.MoveXTo(landing, leap).Ease(Ease.InOutQuad))
            .Insert(0, _flipTarget.MoveYTo(155, leap / 2))
            .Insert(leap / 2, _flipTarget.MoveYTo(0, leap / 2).Ease(Ease.InQuad));
    }

    protected override IEnumerator<Wait> ExecuteActionOnTargetReached()
    {
        for (var i = 0; i < 2; i++)
        {
            _graphicRenderer.Key = Biting;
            yield return Wait.Seconds(Bite);
            _graphicRenderer.Key = Standing;
            _soundManager.PlaySound(_eatTargetModSound);
            yield return Wait.Seconds(Bite);
        }
    }

    protected override IEnumerator<Wait> MoveBackToOrigin()
    {
        _flipTarget.FlipFace();
        yield return Wait.For(_flipTarget.JumpExcited());
        // Not awaited, so that the yeti sways during the walk. Both take WalkTime and end
        // together.
        _flipTarget.WalkWiggle(WalkTime);
        yield return Wait.For(_flipTarget.MoveXTo(0, WalkTime));
        _flipTarget.FlipFace();
        _graphicRenderer.Key = Burping;
        _soundManager.PlaySound(_burpModSound);
        yield return Wait.Seconds(Bite);
        _graphicRenderer.Key = Standing;
    }

    protected override void OnStopBehaviour()
    {
        // Routines end first, so that none can start another movement after the tweens are killed.
        // Killing leaves the yeti wherever it was, hence the explicit return to its place. The
        // facing may stay, since MoveToTarget sets it anew.
        base.OnStopBehaviour();
        Tweens.KillAll(_flipTarget);
        (_flipTarget.Position, _flipTarget.Angle, _graphicRenderer.Key) = (Vector2.Zero, 0, Standing);
    }
}
