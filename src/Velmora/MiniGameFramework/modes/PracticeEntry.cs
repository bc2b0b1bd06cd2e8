/*
 * Passes practice scores to MiniGameManager under one shared mode string, with the country and iq
 * read from the player at the time of the call. KeepPractice only hands the entry over, while
 * SubmitPractice also takes a callback and deals with errors.
 */
namespace Velmora;

/// <summary>Sends scores of practice rounds to the leaderboards.</summary>
internal static class PracticeEntry
{
    private const string Mode = "practice";

    public static void KeepPractice(this MiniGameManager games, ILocalUser player, string key, int score, string roundId) =>
        games.KeepPracticeEntry(score, player.country, key, player.iq, Mode, roundId);

    public static void SubmitPractice(
        this MiniGameManager games,
        ILocalUser player,
        string key,
        int score,
        string roundId,
        Action? sent = null
    ) =>
        games.SubmitPracticeEntry(
            score,
            player.country,
            key,
            player.iq,
            Mode,
            roundId,
            sent,
            error =>
            {
                // A failure ends here with a log entry and a message to the player; the caller
                // isn't told.
                Log.Warn($"MinigameWorldRanking failed: {error.readableDescription}");
                VelmoraPrefs.ConnectionErrorMessage();
            }
        );
}
