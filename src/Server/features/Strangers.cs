namespace Velmora.Server;

/// <summary>
/// Anybody can be many players, also some who came long ago. Together they would bury somebody, so what strangers do to a player has an
/// end for all of them together.
/// </summary>
internal static class Strangers
{
    public static bool Are(Database database, string player, string other) =>
        database.Number($"SELECT {Knows("?1", "?2")}", player, other) == 0;

    /// <summary>
    /// Those at a stranger's place with whom he shares what they may do to a player. Whoever came lately takes nothing from those who were there
    /// before. At the player's own place it is those who came on the same day: whoever is many players there takes little from a class.
    /// </summary>
    public static string GroupOf(Work work, string stranger, string player) =>
        work.Database.First(
            $"""
            SELECT {Places.Of("?1")} || ' ' || ?2 || ' '
                || iif({Places.AreSame("?1", "?2")}, {Newcomers.DayOf("?1")}, {Newcomers.Newness("?1", "?3")})
            """,
            r => r.GetString(0),
            stranger,
            player,
            work.Now.ToUnixTimeMilliseconds()
        )!;

    /// <summary>
    /// How many of the group of whoever calls may turn to a player in a day, blocked or not. At his own place it is a class.
    /// </summary>
    /// <param name="elsewhere">From any other place.</param>
    public static long MostInGroup(Call call, string player, int elsewhere) =>
        call.Database.Number(
            $"""
            SELECT CASE
                WHEN {Blocks.HasPeace("?1", "?2", "?3")} THEN 0
                WHEN {Places.AreSame("?1", "?2")} THEN {Places.Class}
                ELSE ?4
            END
            """,
            player,
            call.Player,
            call.Now.ToUnixTimeMilliseconds(),
            elsewhere
        );

    /// <summary>
    /// SQL that says whether a player knows another one: he follows him, has written to him or plays with him. Robots are no strangers.
    /// </summary>
    public static string Knows(string player, string other) =>
        $"""
            (
                EXISTS (SELECT 1 FROM follow WHERE follow.player = {player} AND followed = {other})
                OR EXISTS (
                    SELECT 1 FROM duel_member played
                    WHERE played.player = {player} AND played.duel = min({player}, {other}) || '.' || max({player}, {other}) AND played.accepted
                )
                OR EXISTS (
                    SELECT 1 FROM chat_message
                    WHERE chat_message.one = min({player}, {other}) AND chat_message.two = max({player}, {other}) AND sender = {player}
                )
                OR EXISTS (SELECT 1 FROM robot WHERE robot.player IN ({player}, {other}))
            )
            """;
}
