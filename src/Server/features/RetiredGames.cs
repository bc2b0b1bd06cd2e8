namespace Velmora.Server;

/// <summary>
/// An update may remove games. The player who picked one of them for a duel picks another: the two could play nothing else. Tournaments go on with
/// other games.
/// </summary>
[Service]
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
