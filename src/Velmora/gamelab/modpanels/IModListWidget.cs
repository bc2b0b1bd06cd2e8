namespace Velmora;

/// <summary>A picker as the option panel sees it. The panel calls all three before the game fills the list.</summary>
public interface IModListWidget
{
    /// <summary>The game whose priced pieces are locked until they are bought.</summary>
    void SetMinigameKey(string? minigameKey);

    /// <param name="callback">
    /// Hears of every selection: of a locked one its key and a copy of its item, which the receiver gives back; else none of both.
    /// </param>
    void SetLockedItemSelectionCallback(Action<string?, AbstractInjectableWidget?>? callback);

    /// <param name="callback">The list was left with a locked choice, and there is no earlier one to go back to.</param>
    void SetNoLastUnlockedSectionCallback(Action? callback);
}
