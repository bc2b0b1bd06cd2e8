namespace Velmora.Server;

/// <summary>Whom a player knows: of all others only so many reach him.</summary>
internal static class Strangers
{
    public static bool Knows(Database database, string player, string other) =>
        database.Number($"SELECT {Knows("?1", "?2")}", player, other) != 0;

    /// <summary>
    /// SQL that says whether a player knows another one: he follows him, has written to him or plays with him. Robots are no strangers.
    /// </summary>
    public static string Knows(string player, string other) =>
        $"""
            (
                EXISTS (SELECT 1 FROM follow WHERE follow.player = {player} AND followed = {other})
                OR EXISTS (
                    SELECT 1 FROM chat_message
                    WHERE chat_message.one = min({player}, {other}) AND chat_message.two = max({player}, {other}) AND sender = {player}
                )
                OR EXISTS (SELECT 1 FROM robot WHERE robot.player IN ({player}, {other}))
                OR EXISTS (
                    SELECT 1 FROM duel_member played
                    WHERE played.player = {player} AND played.duel = min({player}, {other}) || '.' || max({player}, {other}) AND played.accepted
                )
            )
            """;
}
