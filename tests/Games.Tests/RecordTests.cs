namespace Games.Tests;

public class RecordTests
{
    /// <summary>A slip in a key would hide the game from players without a word.</summary>
    [Fact]
    public void Every_game_has_its_record_and_every_record_its_game() =>
        Assert.Equal(
            new MinigameAssetList().Keys.Order(StringComparer.Ordinal),
            VersionedMiniGameList.Shipped.miniGameList.Select(game => game.assetId!).Distinct().Order(StringComparer.Ordinal)
        );
}
