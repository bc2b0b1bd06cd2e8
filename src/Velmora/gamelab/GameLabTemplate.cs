namespace Velmora;

/// <summary>A stock game from which players make their own.</summary>
public sealed class GameLabTemplate
{
    public string name = "",
        description = "";

    /// <summary>Key of the stock game.</summary>
    public string assetId = "";
    public int order;
    public string? iconUrl;
    public List<GameLabTemplateTheme> themes = [];
    public List<TutorialPageData> tutorialPages = [];
}
