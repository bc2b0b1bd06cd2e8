/*
 * Checks the values that a GameRound derives from its details, mode and JSON: the random seed, the
 * typed configuration and the version label. The tests change one property at a time on a plain
 * object and read the result again, without an app or server.
 */
using Newtonsoft.Json;

namespace Velmora.Tests;

public class GameRoundTests
{
    /// <summary>
    /// Goes through JSON because the details are read that way, with the configuration nested as a
    /// string under its difficulty.
    /// </summary>
    private static MinigameDetails Game(string configJson = "") =>
        JsonConvert.DeserializeObject<MinigameDetails>(
            JsonConvert.SerializeObject(new { key = "riddle1", gameConfigs = new { Easy = configJson } })
        )!;

    [Fact]
    public void Both_players_of_a_duel_get_the_same_seed_and_a_replay_gets_another()
    {
        var round = new GameRound
        {
            minigameDetails = Game(),
            mode = MiniGameModes.PVP,
            matchId = "abc",
            roundNumber = 1,
        };
        // The seed joins match, round number and game key, so both players compute it without
        // exchanging anything. A replay appends R, and the tutorial ignores all of these parts.
        Assert.Equal("abc1riddle1", round.minigameSeed);
        round.isReplay = true;
        Assert.Equal("abc1riddle1R", round.minigameSeed);
        round.mode = MiniGameModes.Tournament;
        Assert.StartsWith("abc1riddle1R1", round.minigameSeed);
        round.mode = MiniGameModes.Tutorial;
        Assert.Equal("Tutorial", round.minigameSeed);
    }

    [Fact]
    public void The_configuration_is_read_once_for_each_game()
    {
        var round = new GameRound { minigameDetails = Game("{\"timer\":20,\"z\":5}") };
        var config = round.GetMinigameConfig<QuestionGameConfig>();
        Assert.Equal(20, Assert.IsType<QuestionGameConfig>(config).timer);
        // The second call asks for the base type but gets the object that was read before.
        // Assigning new details discards it.
        Assert.Same(config, round.GetMinigameConfig<LegacyGameConfig>());

        round.minigameDetails = Game("{\"z\":6}");
        Assert.Equal(6, Assert.IsType<LegacyGameConfig>(round.GetMinigameConfig<LegacyGameConfig>()).z);

        Assert.Null(new GameRound().GetMinigameConfig<LegacyGameConfig>());
    }

    [Fact]
    public void A_custom_configuration_replaces_the_one_of_the_catalogue()
    {
        var round = new GameRound { minigameDetails = Game("{\"z\":6}"), customConfigJson = "{\"x\":2}" };
        var config = Assert.IsType<LegacyGameConfig>(round.GetMinigameConfig<LegacyGameConfig>());
        // The custom JSON is not merged with the catalogue's: x is 2, and z falls back to 0 rather
        // than 6.
        Assert.Equal((2, 0), (config.x, config.z));
    }

    [Fact]
    public void A_round_with_changed_options_counts_as_modded()
    {
        var round = new GameRound { minigameDetails = Game() };
        Assert.Equal("Stock", round.minigameVersion);
        // The label is worked out at each read, so it changes as soon as options are set.
        round.modConfigJSON = "";
        Assert.Equal("Modded", round.minigameVersion);
    }
}
