namespace Velmora.Tests;

/// <summary>The games that come with the app.</summary>
public static class StockGames
{
    public static MinigameDetails Get(string key) => VersionedMiniGameList.Shipped.miniGameList.First(game => game.key == key);

    /// <summary>The configuration that the game is played with.</summary>
    public static string Level(string key) => Get(key).GetGameConfigJson()!;
}
