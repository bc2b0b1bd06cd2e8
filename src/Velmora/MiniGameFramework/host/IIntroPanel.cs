namespace Velmora;

/// <summary>The screen between choosing a game and playing it.</summary>
public interface IIntroPanel
{
    void SetParent(Node parent);

    /// <summary>Shows the intro. Calls <c>complete</c> when it is over.</summary>
    void ShowIntro(GameRound gameRound, Action complete);

    /// <summary>Sets the game whose assets the intro waits for.</summary>
    void SetGameController(IMiniGameController mgController);

    /// <summary>Closes the intro without a callback, because the round is cancelled.</summary>
    void CloseIntro();
}
