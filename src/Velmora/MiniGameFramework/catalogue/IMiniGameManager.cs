namespace Velmora;

/// <summary>The catalogue as a round's host needs it.</summary>
public interface IMiniGameManager
{
    string version { get; }
    Task<MinigameDetails?> GetMinigameDetails(string? key);
    string GetMiniGameTitle(string? key);

    /// <summary>None for a game whose options can't be changed, and for players' games.</summary>
    Task<ModPanelBuilder?> GetModPanelBuilder(string? key);

    /// <summary>A new controller of the game; none when this build cannot play it, or when it was only to be loaded.</summary>
    Task<IMiniGameController?> GetControllerPrefabForKey(string key, bool instantiate);

    Task<DynamicDetails?> GetMinigameDynamicDetails(string? key);
}
