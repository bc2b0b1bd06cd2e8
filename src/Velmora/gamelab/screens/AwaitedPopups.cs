namespace Velmora;

// The Game Lab brings these two; this file goes when they come.

/// <summary>Offers the ready-made looks of a game template.</summary>
[Screen("GameLab")]
public sealed class SelectThemePopup : Popup
{
    public void Setup(string templateKey, string mainButtonText, Action<GameLabTemplateTheme> callback) { }
}

/// <summary>A game has just been published.</summary>
[Screen("GameLab")]
public sealed class PublishGameSuccessPopup : Popup
{
    public void Setup(MinigameDetails gameDetails) { }
}
