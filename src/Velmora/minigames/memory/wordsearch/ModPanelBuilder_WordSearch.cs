namespace Velmora;

public sealed class ModPanelBuilder_WordSearch : ModPanelBuilder<MG_WordSearch.WordSearchConfig, MG_WordSearch.IModData>
{
    public override Task BuildTabs(ModPanelTabBuilder tabs) =>
        Task.WhenAll(
            BuildWordsTab(tabs),
            BuildColorTab(tabs, "Board Color", 1, color => _moddedConfig.boardColor = color),
            BuildGradientTab(tabs, "Back Color", 2, gradient => _moddedConfig.gradient = gradient)
        );

    private async Task BuildWordsTab(ModPanelTabBuilder tabs)
    {
        var typed = new string[_stockConfig.wordCount];
        Array.Fill(typed, "");
        var words = await tabs.AddTab<WordInputList>("Words", 0, ModWidgetKeys.WORD_INPUT_LIST);
        words?.Init(
            typed.Length,
            "Type a word",
            (place, text) =>
            {
                typed[place] = text.ToString();
                Change<string[]>(all => _moddedConfig.words = all)([.. typed]);
            }
        );
    }

    public override string? ValidateConfig()
    {
        if (_moddedConfig.words == null)
            return null;
        var words = _moddedConfig.words = [.. _moddedConfig.words.Where(word => !string.IsNullOrEmpty(word))];
        foreach (var word in words)
        {
            var shown = $"Oops! <u>{Label.Literal(word)}</u>";
            if (word.Length < 2)
                return $"{shown} is too short! Words must be at least 2 letters";
            if (word.Length > WordGrid.Size)
                return $"{shown} is too long! Words can have up to {WordGrid.Size} letters";
            if (words.Count(other => other.Contains(word, StringComparison.Ordinal) || word.Contains(other, StringComparison.Ordinal)) > 1)
                return $"{shown} is invalid. Words cannot contain duplicates or parts of other words";
        }
        return null;
    }
}
