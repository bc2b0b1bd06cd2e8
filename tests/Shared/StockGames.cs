namespace Velmora.Tests;

/// <summary>The games that come with the app.</summary>
public static class StockGames
{
    public static MinigameDetails Get(string key) => VersionedMiniGameList.Shipped.miniGameList.First(game => game.key == key);

    /// <summary>Keys of everything that one game plays: itself, then the levels that were built for it, in their order.</summary>
    public static IEnumerable<string> PlayedBy(string game) =>
        VersionedMiniGameList
            .Shipped.miniGameList.Where(level => level.assetId == game)
            .OrderBy(level => level.key != game)
            .Select(level => level.key);

    /// <summary>The configuration that the game is played with.</summary>
    public static string Level(string key) => Get(key).GetGameConfigJson()!;
}
