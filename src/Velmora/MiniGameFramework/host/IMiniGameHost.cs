namespace Velmora;

/// <summary>What a minigame asks of the screen that hosts its round.</summary>
public interface IMiniGameHost
{
    /// <summary>The scene object of the host.</summary>
    Node Node { get; }

    /// <summary>Coming back from another app costs no penalty.</summary>
    bool AllowLoseFocus { get; }

    PointsDisplayManager? PointsManager { get; }

    /// <summary>The clock runs.</summary>
    void RoundStarted() { }

    void StartQuestion(int questionNum);
    void CompleteQuestion(int questionNum, bool isCorrect, bool timeExpired);

    /// <summary>The sound and the vibration of a wrong answer.</summary>
    void Buzz();

    void AnimateCorrectAnswer();
    void AnimateScoreChanged();
    void AnimateAnswerPointers(IReadOnlyList<Node> positions, bool correctlyAnswered, float size, bool withDelay = false);
    void HideAnswerPointers();

    /// <summary>The clock shows and sounds that it is late, or no longer. Previews have no clock.</summary>
    void ShowHurry(bool late) { }

    /// <summary>The clock has ended the round.</summary>
    /// <param name="height">Of the sign that says so, above the middle of the screen.</param>
    void ShowTimeIsUp(float height) { }

    /// <summary>All is played, but the end waits, perhaps for long: whatever happens meanwhile, the round counts.</summary>
    void ScoreStands(int score) { }

    /// <summary>The round is over: played to its end, or given up.</summary>
    void RoundComplete(bool complete);

    /// <summary>The game could not be loaded or broke off: tell the player and leave.</summary>
    void RoundFailed();
}
