namespace Velmora.Server;

/// <summary>Whether players know each other. Messages and invitations to strangers are limited.</summary>
internal static class Contacts
{
    public static bool Knows(Database database, string player, string other) =>
        database.Number($"SELECT {Knows("?1", "?2")}", player, other) != 0;

    /// <summary>
    /// SQL for whether a player knows another one: follows them, has written to them or has accepted a duel with them. Robots and players
    /// always know each other.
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
