namespace Velmora;

/// <summary>A ready-made look of a game template.</summary>
public sealed class GameLabTemplateTheme
{
    public string id = "",
        name = "",
        description = "";
    public string? iconUrl,
        previewImageUrl;

    /// <summary>The game's configuration JSON.</summary>
    public string config = "";
    public Dictionary<string, string> presetMapping = [];

    /// <summary>There is nothing to play before its maker has built something.</summary>
    public bool isBlank;

    public string ConfigJson => config;
}
