namespace Velmora;

/// <summary>What the player sees between choosing a game and playing it.</summary>
public interface IIntroPanel
{
    void SetParent(Node parent);

    /// <summary>Shows the intro and calls back when it is over.</summary>
    void ShowIntro(GameRound gameRound, Action complete);

    /// <summary>The intro waits for this game's assets.</summary>
    void SetGameController(IMiniGameController mgController);

    /// <summary>There will be no round: the intro goes away without calling back.</summary>
    void CloseIntro();
}
