namespace Velmora;

public static class SpeedPoints
{
    /// <param name="share">0 gives the first value, 1 the second; beyond them nothing changes.</param>
    public static int Between(float from, float to, float share) => (int)MathF.Floor(Math.Clamp(share, 0, 1) * (to - from) + from);
}

/// <summary>
/// A game with one clock and many steps. Each step brings the more, the sooner it follows the one before; the time that is
/// left at the end brings a bonus.
/// </summary>
public class StepGameConfig : TimerGameConfig
{
    public int minSingleScore = 50;
    public int maxSingleScore = 500;
    public int minCompletionBonus = 500;
    public int maxCompletionBonus = 2500;

    /// <param name="seconds">Since the step before.</param>
    /// <param name="window">After these seconds a step brings the least.</param>
    public int StepPoints(float seconds, float window) =>
        SpeedPoints.Between(maxSingleScore, minSingleScore, MathF.Min(MathF.Max(seconds, 0), window) / window);

    public int CompletionBonus(float secondsLeft) => SpeedPoints.Between(minCompletionBonus, maxCompletionBonus, secondsLeft / timer);
}

/// <summary>Base of such games: it counts the points, the game shows where they come from.</summary>
public abstract class StepGameController<T> : MiniGameController<T>
    where T : StepGameConfig, new()
{
    private float _lastStep;

    /// <summary>Adds the points of a right step and gives them.</summary>
    protected int MG_addStepPoints(float window)
    {
        var now = _gridTimer.CurrentTime;
        var points = _gameConfig.StepPoints(now - _lastStep, window);
        _lastStep = now;
        ScoreEarned += points;
        return points;
    }

    /// <summary>Adds the bonus for the time that is left. It appears while the points of the last step still rise.</summary>
    /// <param name="place">Says where it appears.</param>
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
