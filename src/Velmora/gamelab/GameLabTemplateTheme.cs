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

    /// <summary>The theme has an empty level, so it cannot be played before the player has built something.</summary>
    public bool isBlank;

    public string ConfigJson => config;
}
