/*
 * Builds the tabs for editing the words, board colour and gradient of a word search, and checks
 * the words. Edits are written to _moddedConfig as they come in. ValidateConfig cleans the words
 * stored there and returns a message for the first one that breaks a rule, or null if they all
 * pass.
 */
namespace Velmora;

public sealed class ModPanelBuilder_WordSearch : ModPanelBuilder<MG_WordSearch.WordSearchConfig, MG_WordSearch.IModData>
{
    public override Task BuildTabs(ModPanelTabBuilder tabs) =>
        Task.WhenAll(
            BuildWordsTab(tabs),
            BuildColorTab(tabs, "Board Color", 1, color => _moddedConfig.boardColor = color, of: options => options.boardColor),
            BuildGradientTab(tabs, "Back Color", 2, gradient => _moddedConfig.gradient = gradient)
        );

    private async Task BuildWordsTab(ModPanelTabBuilder tabs)
    {
        string[] typed =
        [
            .. Enumerable
                .Range(0, _stockConfig.wordCount)
                .Select(place => (_goesOn ? _moddedConfig.words?.ElementAtOrDefault(place) : null) ?? ""),
        ];
        var words = await tabs.AddTab<WordInputList>("Words", 0, ModWidgetKeys.WORD_INPUT_LIST);
        words?.Init(
            typed,
            "Type a word",
            (place, text) =>
            {
                typed[place] = text.ToString();
                // Hands over a copy, so that later typing into typed does not alter an array
                // already given to the config.
                Change<string[]>(all => _moddedConfig.words = all)([.. typed]);
            }
        );
    }

    public override string? ValidateConfig()
    {
        if (_moddedConfig.words == null)
            return null;
        // Stores the cleaned list, so later words move up: "cat", "", " dog " becomes "cat",
        // "dog". If every field is blank, the list is empty and passes.
        var words = _moddedConfig.words = [.. _moddedConfig.words.Select(word => word?.Trim() ?? "").Where(word => word.Length > 0)];
        foreach (var word in words)
        {
            var shown = $"Oops! <u>{Label.Literal(word)}</u>";
            if (word.Any(char.IsWhiteSpace))
                return $"{shown} has a blank! Write each word into a field of its own";
            // Other characters may need more than one cell, or none.
            if (!word.All(letter => char.IsLetterOrDigit(letter) || char.IsPunctuation(letter)))
                return $"{shown} cannot be hidden! Words are made of letters";
            if (word.Length < 2)
                return $"{shown} is too short! Words must be at least 2 letters";
            if (word.Length > WordGrid.Size)
                return $"{shown} is too long! Words can have up to {WordGrid.Size} letters";
            // The word counts itself, so 1 is normal. With "cat" and "Cats", both count for "cat",
            // which makes 2 and rejects it.
            if (words.Count(other => Contains(other, word) || Contains(word, other)) > 1)
                return $"{shown} is invalid. Words cannot contain duplicates or parts of other words";
        }
        return null;

        // Ignores the case, because the board shows capitals only.
        static bool Contains(string word, string part) => word.Contains(part, StringComparison.OrdinalIgnoreCase);
    }
}
