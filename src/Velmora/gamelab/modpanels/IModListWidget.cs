namespace Velmora;

/// <summary>A picker on the options panel. The panel calls all three methods before the game fills the list.</summary>
public interface IModListWidget
{
    /// <summary>Sets the game for which locked entries must be bought; null locks nothing.</summary>
    void SetMinigameKey(string? minigameKey);

    /// <param name="callback">
    /// Called for every selection. For a locked entry, it receives the entry's key and a copy of its item, which the receiver must
    /// dispose; otherwise null for both.
    /// </param>
    void SetLockedItemSelectionCallback(Action<string?, AbstractInjectableWidget?>? callback);

    /// <param name="callback">Called when a locked selection is dropped and there is no earlier selection to return to.</param>
    void SetNoLastUnlockedSectionCallback(Action? callback);
}
