/*
 * Counts finished rounds, duels, records and XP in the local profile. A finished round arrives by
 * signal at OnRoundFinished, which updates the statistics and then the list of recent games. XP
 * comes in through CreditXP, which credits the wallet and has ComputeIQ derive the level anew.
 * StatsOf creates missing statistics on demand, so callers need not check for a first play.
 */
namespace Velmora;

// Shows the player's progress at once. The next account details replace it with the numbers of the server.
public sealed partial class LocalUser
{
    public int roundsInSession { get; private set; }
    /// <summary>
    /// Compares with the level stored at the last account details, or 1 if none is stored. With 3
    /// stored and iq 4 it is true.
    /// </summary>
    public bool newIQ => VelmoraPrefs.Store.GetInt(LastLevelUp, 1) < iq;
    /// <summary>
    /// Returns a copy, so callers cannot change the stored order.
    /// </summary>
    public List<string> MiniGameShortCuts => [.. _recentInvites];

    /// <summary>
    /// Derives the level from the total in xp and does not use the argument. Until the level table
    /// is loaded, the old level stays. While newIQ holds, each call fires the signal again.
    /// </summary>
    public override void ComputeIQ(int newXP)
    {
        if (!_levelTable.Value.isLoaded)
            return;
        iq = _levelTable.Value.CalculateIQForXP(xp);
        if (newIQ)
            _signalBus.Fire(new LocalUserLevelUpSignal { iqxp = _levelTable.Value.IQXPForIQ(iq - 1) });
    }

    public void CreditXP(int amount)
    {
        if (amount < 0)
            Log.Error("Attempted to credit negative XP");
        // Zero is ignored silently, a negative amount after an error in the log.
        if (amount <= 0)
            return;
        Wallet.Xp.Credit(amount);
        ComputeIQ(1);
    }

    private void OnRoundFinished(FinishedRoundSignal signal)
    {
        // Tutorials and surrendered rounds count nowhere. Previews and private games count in the
        // statistics but stay out of the recent games.
        var round = signal.round;
        if (round.mode == MiniGameModes.Tutorial || round.isSurrender)
            return;
        UpdateMinigameStats(round);
        if (
            round.mode != MiniGameModes.Preview
            && round.minigameDetails is { key: { } key } details
            && details.GameType != MinigameGameType.Private
        )
        {
            UpdateRecentGames(key);
        }
    }

    public void UpdateMinigameStats(GameRound round)
    {
        basicMinigameStats.playRound();
        roundsInSession++;
        if (round.minigameKey is { } key)
        {
            var game = StatsOf(detailedMinigameStats.minigames, key);
            game.playRound();
            game.UpdateBestTime(round.userScore);
        }
        if (round.minigameDetails?.category is { } category)
            StatsOf(detailedMinigameStats.categories, category).playRound();
    }

    public void UpdateMinigameStats(NewRecordMessage newRecordMessage)
    {
        // Changes the best time without counting a round.
        if (newRecordMessage.minigameKey is { } key)
            StatsOf(detailedMinigameStats.minigames, key).UpdateBestTime(newRecordMessage.newRecord);
    }

    public async void UpdatePVPStats(PingPongGame game)
    {
        if (!game.IsComplete)
        {
            Log.Error($"Game Incomplete! Can't update pvp stats. GameId: {game.GameId}");
            return;
        }
        // The overall and per-game counts change at once. The category is known only after the
        // details have loaded.
        basicMinigameStats.incrementPvPStats(game.PlayerWonGame);
        StatsOf(detailedMinigameStats.minigames, game.Minigame!).incrementPvPStats(game.PlayerWonGame);
        if (await _minigames.Value.GetMinigameDetails(game.Minigame!) is not { } details)
            return;
        if (details.category is { } category)
            StatsOf(detailedMinigameStats.categories, category).incrementPvPStats(game.PlayerWonGame);
        FireUpdate();
    }

    private static TimedMinigameStats StatsOf(Dictionary<string, TimedMinigameStats> map, string key)
    {
        if (!map.TryGetValue(key, out var stats))
            map[key] = stats = new();
        return stats;
    }

    public void UpdateRecentGames(string minigameKey)
    {
        // Removing the key first keeps it from appearing twice. With a limit of 3, playing d after
        // [a, b, c] gives [d, a, b].
        _recentInvites.Remove(minigameKey);
        _recentInvites.Insert(0, minigameKey);
        if (_recentInvites.Count > _config.recentGamesLimit)
            _recentInvites.RemoveRange(_config.recentGamesLimit, _recentInvites.Count - _config.recentGamesLimit);
    }

    public void UpdateAchievement(AchievementManager.AchievementProgress update)
    {
        // Replaces the entry with the same key. The new one goes to the end, so the position can
        // change.
        var old = achievements.FindIndex(progress => progress.key == update.key);
        if (old >= 0)
            achievements.RemoveAt(old);
        achievements.Add(update);
    }
}
