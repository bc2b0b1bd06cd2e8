namespace Velmora;

/// <summary>Puts the score of a round played alone on the boards.</summary>
internal static class PracticeEntry
{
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
            "practice",
            roundId,
            sent,
            error =>
            {
                Log.Warn($"MinigameWorldRanking failed: {error.readableDescription}");
                VelmoraPrefs.ConnectionErrorMessage();
            }
        );
}
