namespace Velmora;

/// <summary>The part of the game catalogue that is needed to play a round.</summary>
public interface IMiniGameManager
{
    string version { get; }
    Task<MinigameDetails?> GetMinigameDetails(string? key);
    string GetMiniGameTitle(string? key);

    /// <summary>The options of a game. Null if they cannot be changed, which includes all games of players.</summary>
    Task<ModPanelBuilder?> GetModPanelBuilder(string? key);

    /// <summary>
    /// Creates the controller of a game. Null if this build does not support the game, or if <c>instantiate</c> is false, which
    /// only loads it.
    /// </summary>
    Task<IMiniGameController?> GetControllerPrefabForKey(string key, bool instantiate);

    Task<DynamicDetails?> GetMinigameDynamicDetails(string? key);
}
