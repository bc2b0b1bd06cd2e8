namespace Velmora;

/// <summary>
/// Root of every minigame's configuration. The level a configuration derives from decides what the framework
/// does with it: a timer, or a timer and the question loop.
/// </summary>
public class BaseGameConfig
{
    /// <summary>
    /// Moves values that would make the round unplayable to the nearest playable ones. Runs once when a round
    /// starts, after stored values and a player's changes were read. Playable values stay untouched.
    /// </summary>
    public virtual void Clamp() { }
}

/// <summary>
/// What players may change of a game: its own <c>IModData</c> extends this. Shared ones such as <see cref="IBackgroundModData"/>
/// do not: a configuration may have a ground that its game does not offer.
/// </summary>
public interface IGameOptions;

public class TimerGameConfig : BaseGameConfig
{
    /// <summary>Seconds for the round, or for each question of a question game.</summary>
    public int timer = 8;
}

public class QuestionGameConfig : TimerGameConfig
{
    private const int MaxQuestions = 100;

    public int questions = 1;

    /// <summary>Points for a correct answer with no time left.</summary>
    public int MinPointsPerCorrectAnswer = 100;

    /// <summary>Points for a correct answer given at once.</summary>
    public int MaxPointsPerCorrectAnswer = 1000;

    public override void Clamp()
    {
        questions = Math.Min(questions, MaxQuestions);
        // Without questions a timer of 0 means "no time limit"; with them nobody could answer.
        if (questions > 0)
            timer = Math.Max(timer, 1);
    }
}

/// <summary>Generic slots that each game gives its own meaning.</summary>
public class LegacyGameConfig : QuestionGameConfig
{
    public int x;
    public int y;
    public int z;
    public string? a;
    public string? b;
    public string? c;
}
