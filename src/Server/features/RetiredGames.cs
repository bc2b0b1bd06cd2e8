namespace Velmora.Server;

/// <summary>
/// An update may take games away. Whoever picked one of them for a duel picks another: nobody could ever play it, and the two
/// could play nothing else. Tournaments go on with others, or players would pay for what they cannot play.
/// </summary>
[Service]
internal sealed class RetiredGames(Catalogue catalogue, Records records, Tournaments tournaments) : IPeriodic
{
    // The games change with the server's start only, and its first round comes before any call.
    public TimeSpan Every => TimeSpan.FromDays(365);

    public void Run(Work work)
    {
        // A typing error in a record ends nobody's duel.
        if (!records.AreWhole)
            return;
        tournaments.ReplaceRetired(work);
        var games = work.Database.All(
            """
            SELECT id, duel, picker FROM duel_game
            WHERE kind = 'Stock' AND winner IS NULL AND game NOT IN (SELECT value FROM json_each(?1))
            """,
            r => (Id: r.GetString(0), Duel: r.GetString(1), Picker: r.GetString(2)),
            catalogue.Keys
        );
        foreach (var game in games)
        {
            if (Duel.Find(work.Database, game.Duel) is { } duel && duel.Active == game.Id)
            {
                (duel.Active, duel.Selector) = (null, game.Picker);
                duel.Save(work);
            }
            work.Database.Execute("DELETE FROM duel_game WHERE id = ?1", game.Id);
        }
    }
}
