namespace Velmora.Server;

/// <summary>
/// Replaces games that an update has removed, so that duels and tournaments can go on. In a duel the player who picked the game picks another one. A
/// tournament gets other games.
/// </summary>
[Service]
internal sealed class RetiredGames(Catalogue catalogue, Records records, Cups cups) : IPeriodic
{
    // Once after a start is enough, since games change only with a restart. The first run comes before any call.
    public TimeSpan Every => TimeSpan.FromDays(365);

    public void Run(Work work)
    {
        // A game may also be missing because of a typing error in a record. It comes back when the file is corrected.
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
