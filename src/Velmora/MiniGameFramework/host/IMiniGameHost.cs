namespace Velmora;

/// <summary>The methods of the host that a minigame can call.</summary>
public interface IMiniGameHost
{
    /// <summary>The root node of the host.</summary>
    Node Node { get; }

    /// <summary>The player gets no penalty after returning from another app.</summary>
    bool AllowLoseFocus { get; }

    PointsDisplayManager? PointsManager { get; }

    /// <summary>Call this when the timer starts.</summary>
    void RoundStarted() { }

    void StartQuestion(int questionNum);
    void CompleteQuestion(int questionNum, bool isCorrect, bool timeExpired);

    /// <summary>Plays the sound and vibration of a wrong answer.</summary>
    void Buzz();

    void AnimateCorrectAnswer();
    void AnimateScoreChanged();
    void AnimateAnswerPointers(IReadOnlyList<Node> positions, bool correctlyAnswered, float size, bool withDelay = false);
    void HideAnswerPointers();

    /// <summary>Shows and plays the warning for the last seconds, or ends it. Previews have no timer.</summary>
    void ShowHurry(bool late) { }

    /// <param name="height">Height of the sign above the middle of the screen.</param>
    void ShowTimeIsUp(float height) { }

    /// <summary>
    /// Call this when the last move is made but the round has not ended yet. The score then counts, whatever happens next.
    /// </summary>
    void ScoreStands(int score) { }

    /// <summary>Ends the round. <c>complete</c> is false if the player gave up.</summary>
    void RoundComplete(bool complete);

    /// <summary>Call this if the game could not be loaded or has failed. The player is told and leaves the game.</summary>
    void RoundFailed();
}
