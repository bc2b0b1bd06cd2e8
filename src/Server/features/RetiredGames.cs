namespace Velmora.Server;

/// <summary>
/// An update may take games away. Whoever picked one of them for a duel picks another: nobody could ever play it, and the two
/// could play nothing else. Tournaments go on with others, or players would pay for what they cannot play.
/// </summary>
[Service]
[DatabaseStep(
    "duel game running",
    """
        -- Of all that were ever played few run, and the server starts when it has looked at them.
        CREATE INDEX duel_game_running ON duel_game (game) WHERE kind = 'Stock' AND winner IS NULL
        """,
    After = "duel"
)]
internal sealed class RetiredGames(Catalogue catalogue, Records records, Cups cups) : IPeriodic
{
    // The games change with the server's start only, and its first round comes before any call.
    public TimeSpan Every => TimeSpan.FromDays(365);

    public void Run(Work work)
    {
        // A typing error in a record ends nobody's duel.
        if (!records.AreWhole)
            return;
        cups.ReplaceRetired(work);
        work.Database.All(
                """
                SELECT id, duel, picker FROM duel_game
                WHERE kind = 'Stock' AND winner IS NULL AND game NOT IN (SELECT value FROM json_each(?1))
                """,
                LostGame.Read,
                catalogue.Keys
            )
            .ForEach(game => game.TakeAway(work));
    }
}
