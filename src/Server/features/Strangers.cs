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
