namespace Velmora;

/// <summary>A stock game that players use as a template for their own games.</summary>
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
