namespace Velmora;

/// <summary>
/// Base class of all minigame configurations. The framework adds a timer or a timer with questions, depending on the subclass.
/// </summary>
public class BaseGameConfig
{
    /// <summary>
    /// Changes unplayable values to the nearest playable ones. Called once at the start of a round, after the player's changes
    /// were applied. Must not change playable values.
    /// </summary>
    public virtual void Clamp() { }
}

/// <summary>
/// Base interface for the options of a game that players may change. Each game extends it with its own <c>IModData</c>. Shared
/// interfaces such as <see cref="IBackgroundModData"/> do not extend it, because not every game with a background lets players
/// change it.
/// </summary>
public interface IGameOptions;

public class TimerGameConfig : BaseGameConfig
{
    /// <summary>Seconds for the round, or for each question in a question game.</summary>
    public int timer = 8;
}

public class QuestionGameConfig : TimerGameConfig
{
    private const int MaxQuestions = 100;

    public int questions = 1;

    /// <summary>Points for a correct answer in the last moment.</summary>
    public int MinPointsPerCorrectAnswer = 100;

    /// <summary>Points for an immediate correct answer.</summary>
    public int MaxPointsPerCorrectAnswer = 1000;

    public override void Clamp()
    {
        questions = Math.Min(questions, MaxQuestions);
        // A timer of 0 means "no time limit", but only in games without questions. Here the player could never answer.
        if (questions > 0)
            timer = Math.Max(timer, 1);
    }
}

/// <summary>A configuration with generic values. Each game uses them in its own way.</summary>
public class LegacyGameConfig : QuestionGameConfig
{
    public int x;
    public int y;
    public int z;
    public string? a;
    public string? b;
    public string? c;
}
