/*
 * Checks how records of games and players are read from JSON, written back and changed. Read
 * parses a text into a MinigameDetails, and the tests then look at its derived values, its JSON
 * and ParamObject output, or its state after UpdateConfig. No app is started here, so each test
 * depends only on the text or object that it builds itself.
 */
namespace Velmora.Tests;

public class MinigameDetailsTests
{
    private static MinigameDetails Read(string json) => Json.Read<MinigameDetails>(json)!;

    [Fact]
    public void A_record_keeps_all_values_when_it_is_saved_and_loaded()
    {
        const string stored = """
            {"key":"g1","systemTags":["fast"],"unlockType":"free","status":"released","assetId":"reflex","creatorId":"p7","state":3,
             "isRemixable":true,"gameConfigs":{"Easy":"{\"timer\":5}"},"created":"2026-01-02T03:04:05Z","cellColor":"51b38c",
             "favoritePresetsJson":"[{\"presetName\":\"Wall\",\"favoriteBadgeIcon\":2}]","assetManifest":["image:cat.png"],
             "tutorialPages":[{"stepIndex":1,"title":"Tap"}]}
            """;
        // The text is read, written and read again, so a value that gets lost in writing fails the
        // checks below even if the first reading was right.
        var details = Read(Read(stored).JSON);
        Assert.Equal((MinigameGameType.Published, true, true), (details.GameType, details.isRemixable, details.isFree));
        Assert.Equal(5, details.GetGameConfig<TimerGameConfig>().timer);
        // favoritePresetsJson is a string that itself contains JSON, so its list needs a second
        // parsing. The number 2 in it becomes RedStar.
        Assert.Equal(GameLabFavoriteIcon.RedStar, Assert.Single(details.favoritePresets).favoriteBadgeIcon);
        Assert.Equal("Tap", Assert.Single(details.tutorialPages).title);
        Assert.True(details.ContainsCustomImageAsset);
        Assert.Equal(new DateTime(2026, 1, 2, 3, 4, 5, DateTimeKind.Utc), details.created);
        Assert.Equal(details.JSON, details.JSON);
    }

    [Fact]
    public void Only_values_that_the_creator_may_change_are_sent() =>
        Assert.Equal(
            """{"key":"g1","title":"T","iconUrl":null,"cellColor":null,"previewImageUrl":null,"description":null,"gameConfigs":{},"state":"Saved","presetMapping":{},"favoritePresetsJson":"[]","assetManifest":[],"isRemixable":false}""",
            Read("""{"key":"g1","title":"T","state":1}""").ParamObject.JSON
        );

    /// <summary>
    /// The digits decide: four or five after the last underscore are enough, three are not. Other
    /// text around the pattern is allowed, as in the third case, and null gives false.
    /// </summary>
    [Theory]
    [InlineData(null, false)]
    [InlineData("New_riddle_12345", true)]
    [InlineData("My New_riddle_1234!", true)]
    [InlineData("New_riddle_123", false)]
    public void A_generated_title_is_recognised(string? title, bool generated) =>
        Assert.Equal(generated, new MinigameDetails { title = title }.HasDefaultTitle);

    [Fact]
    public void A_published_game_is_withdrawn_only_if_its_configuration_really_changes()
    {
        var details = Read("""{"state":3,"gameConfigs":{"Custom":"{\"timer\":20}"}}""");
        var config = details.GetGameConfig<TimerGameConfig>();
        // Storing the same timer of 20 again must leave the game published. The change to 9 below
        // is what turns the state into Modified.
        details.UpdateConfig(config);
        Assert.Equal(MinigameState.Published, details.state);
        config.timer = 9;
        details.UpdateConfig(config);
        Assert.Equal(MinigameState.Modified, details.state);
        Assert.Equal(9, details.GetGameConfig<TimerGameConfig>().timer);
    }

    /// <summary>
    /// The comparison is case-sensitive: "released" gives Released, but a capital letter leads to
    /// Inactive. A missing status means Internal.
    /// </summary>
    [Theory]
    [InlineData(null, MiniGameReleaseStatus.Internal)]
    [InlineData("released", MiniGameReleaseStatus.Released)]
    [InlineData("Released", MiniGameReleaseStatus.Inactive)]
    public void Release_status(string? text, MiniGameReleaseStatus status) =>
        Assert.Equal(status, new MinigameDetails { status = text }.releaseStatus);

    [Fact]
    public void The_players_record_keeps_the_weekly_entries()
    {
        var info = Json.Read<PlayerMinigameInfo>(
            """{"minigame":"reflex","allTime":4870,"weekly":[{"ownerId":"p7","rank":3,"score":4100}]}"""
        )!;
        var entry = Assert.Single(info.LeaderboardData);
        Assert.Equal((4870L, "p7", 3L, 4100L), (info.bestScore, entry.UserId, entry.Rank, entry.score));
    }
}
