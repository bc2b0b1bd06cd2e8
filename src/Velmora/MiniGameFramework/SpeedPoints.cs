namespace Velmora;

public static class SpeedPoints
{
    /// <param name="share">0 returns <c>from</c> and 1 returns <c>to</c>. Values outside are limited to these.</param>
    public static int Between(float from, float to, float share) => (int)MathF.Floor(Math.Clamp(share, 0, 1) * (to - from) + from);
}

/// <summary>
/// Configuration of a game with one timer and many steps. A faster step gives more points, and the remaining time gives a bonus.
/// </summary>
public class StepGameConfig : TimerGameConfig
{
    public int minSingleScore = 50;
    public int maxSingleScore = 500;
    public int minCompletionBonus = 500;
    public int maxCompletionBonus = 2500;

    /// <param name="seconds">Seconds since the previous step.</param>
    /// <param name="window">Seconds after which a step gives the minimum.</param>
    public int StepPoints(float seconds, float window) =>
        SpeedPoints.Between(maxSingleScore, minSingleScore, MathF.Min(MathF.Max(seconds, 0), window) / window);

    public int CompletionBonus(float secondsLeft) => SpeedPoints.Between(minCompletionBonus, maxCompletionBonus, secondsLeft / timer);
}

/// <summary>Base class of games with steps. It counts the points, and the game decides where they appear.</summary>
public abstract class StepGameController<T> : MiniGameController<T>
    where T : StepGameConfig, new()
{
    private float _lastStep;

    /// <summary>Adds the points of a correct step and returns them.</summary>
    protected int MG_addStepPoints(float window)
    {
        var now = _gridTimer.CurrentTime;
        var points = _gameConfig.StepPoints(now - _lastStep, window);
        _lastStep = now;
        ScoreEarned += points;
        return points;
    }

    /// <summary>Adds the bonus for the remaining time. It appears while the points of the last step are still visible.</summary>
    /// <param name="place">Sets the position of the bonus.</param>
    protected Sequence? MG_addCompletionBonus(Sequence? lastStep, Action<DefaultPointsVfx> place)
    {
        var bonus = _gameConfig.CompletionBonus(TimeRemaining);
        ScoreEarned += bonus;
        if (PointsManager?.GetPooledObject(PointsDisplayManager.LabeledVfxKey) is not LabeledPointsVfx effect)
            return lastStep;
        place(effect.SetLabel("Bonus score").SetPointsValue(bonus));
        var shown = effect.Animate();
        shown.Delay((lastStep?.Duration ?? 0) / 2);
        return shown;
    }
}
