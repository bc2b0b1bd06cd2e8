namespace Velmora.Tests;

/// <summary>The games and levels that come with the app.</summary>
public static class StockGames
{
    public static MinigameDetails Get(string key) => VersionedMiniGameList.Shipped.miniGameList.First(game => game.key == key);

    /// <summary>Keys of a game and its stock levels: the game first, then the levels in their order.</summary>
    public static IEnumerable<string> PlayedBy(string game) =>
        VersionedMiniGameList
            .Shipped.miniGameList.Where(level => level.assetId == game)
            .OrderBy(level => level.key != game)
            .Select(level => level.key);

    /// <summary>The configuration of a stock game or level.</summary>
    public static string Level(string key) => Get(key).GetGameConfigJson()!;
}
