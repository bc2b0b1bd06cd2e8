namespace Velmora.Server;

/// <summary>
/// Anybody can be many players, also some who came long ago. Together they would bury somebody, so what strangers do to a player has an
/// end for all of them together.
/// </summary>
/// <param name="mostFromPlace">So many from a place turn to somebody elsewhere in a day. At his own place it is a class.</param>
internal sealed class Strangers(int mostFromPlace, TimeProvider clock)
{
    // Also those whom he has blocked since, who have left the fair, or who are elsewhere by now: the next guest may be the same one.
    private readonly Attempts _today = new(int.MaxValue, TimeSpan.FromDays(1), clock);

    /// <summary>Whether whoever calls may be one more who turns to a player. Then he counts.</summary>
    public bool MayTurnTo(Call call, string player)
    {
        var group = GroupOf(call, call.Player, player);
        var most = Places.AreSame(call.Database, call.Player, player) ? Places.Class : mostFromPlace;
        return !Blocks.HasPeace(call, player) && _today.Taken(group) < most && _today.Take(call, group);
    }

    /// <summary>A stranger makes room for the next one of his group.</summary>
    public void MakeRoom(Work work, string stranger, string player)
    {
        var group = GroupOf(work, stranger, player);
        work.Afterwards(() => _today.GiveBack(group));
    }

    /// <summary>
    /// Those at a stranger's place with whom he shares what they may do to a player. Whoever came lately takes nothing from those who were there
    /// before. At the player's own place it is those who came on the same day: whoever is many players there takes little from a class.
    /// </summary>
    private static string GroupOf(Work work, string stranger, string player) =>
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

    public static bool Knows(Database database, string player, string other) =>
        database.Number($"SELECT {Knows("?1", "?2")}", player, other) != 0;

    /// <summary>
    /// SQL that says whether a player knows another one: he follows him, has written to him or plays with him. Robots are no strangers.
    /// </summary>
    public static string Knows(string player, string other) =>
        $"""
            (
                {Likes(player, other)} OR EXISTS (
                    SELECT 1 FROM duel_member played
                    WHERE played.player = {player} AND played.duel = min({player}, {other}) || '.' || max({player}, {other}) AND played.accepted
                )
            )
            """;

    /// <summary>SQL that says whether a player has turned to another one himself. Some accept every duel.</summary>
    public static string Likes(string player, string other) =>
        FollowsOr(
            player,
            other,
            $"""
            SELECT 1 FROM chat_message
            WHERE chat_message.one = min({player}, {other}) AND chat_message.two = max({player}, {other}) AND sender = {player}
            """
        );

    /// <summary>
    /// The same in words: the page of a duel offers a face after each round, and somebody may have one from the player as a hundred opponents.
    /// </summary>
    /// <param name="other">A column with the name of its table: "partner" alone would be the chat's own.</param>
    public static string TalksTo(string player, string other) =>
        FollowsOr(player, other, $"SELECT 1 FROM chat WHERE chat.player = {player} AND partner = {other} AND talks");

    private static string FollowsOr(string player, string other, string hasWritten) =>
        $"""
            (
                EXISTS (SELECT 1 FROM follow WHERE follow.player = {player} AND followed = {other})
                OR EXISTS ({hasWritten})
                OR EXISTS (SELECT 1 FROM robot WHERE robot.player IN ({player}, {other}))
            )
            """;
}
