using System.Security.Cryptography;
using System.Text;

namespace Velmora.Server;

/// <summary>
/// Where players are. Anybody can be many players, but hardly in many places. So where a few win something, or only a few reach somebody,
/// those from one place are <see cref="Few"/> among the others. Among themselves they are as many as they like: a school plays too.
/// </summary>
[Service]
[DatabaseStep(
    "player place",
    """
        -- A sign for the address from which the player called last.
        CREATE TABLE player_place (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, place TEXT NOT NULL) WITHOUT ROWID;
        """
)]
// Nobody needs it any more, but who goes back to the server before.
[DatabaseStep(
    "player place left",
    """
        -- Where players were before, for a week: whoever is rude somewhere goes elsewhere.
        CREATE TABLE player_place_left (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, place TEXT NOT NULL, at INTEGER NOT NULL, PRIMARY KEY (player, place)
        ) WITHOUT ROWID;
        """,
    After = "player place"
)]
internal sealed class Places(Keys keys, TimeProvider clock)
{
    public const int Few = 2,
        Family = 5,
        Class = 30;

    /// <summary>Three places have a prize of their own.</summary>
    private const int MostNear = 2;

    // By place and contest: somebody who is many players in a handful of places would be first in every group. And by player and contest: a cup is
    // played again and again in a day.
    private readonly Attempts _amongOthers = new(Family, TimeSpan.FromDays(7), clock);

    /// <summary>Each call says where its player is now: whoever started the game at somebody's home once would be there for good.</summary>
    public void Keep(Database database, string player, string sender) =>
        database.Execute(
            "INSERT INTO player_place VALUES (?1, ?2) ON CONFLICT DO UPDATE SET place = excluded.place WHERE place <> excluded.place",
            player,
            // The address itself is nobody's business.
            Convert.ToHexString(HMACSHA256.HashData(Encoding.UTF8.GetBytes(keys.Token), Encoding.UTF8.GetBytes(sender)).AsSpan(..8))
        );

    /// <summary>SQL for the place of a player. Each whose place is not known has one of his own.</summary>
    public static string Of(string player) => $"coalesce((SELECT place FROM player_place WHERE player = {player}), {player})";

    public static string Find(Database database, string player) => database.First($"SELECT {Of("?1")}", r => r.GetString(0), player)!;

    /// <summary>
    /// SQL that says whether another player is at somebody's own place and came before him or within a week after him: a family is there already,
    /// and a class comes together. Guests whom somebody makes there to bury him came later, however long they wait.
    /// </summary>
    public static string AreNeighbours(string player, string other) =>
        $"""
            ({AreSame(player, other)} AND (SELECT created FROM player came WHERE came.id = {other})
                < (SELECT created FROM player came WHERE came.id = {player}) + {Newcomers.Week})
            """;

    /// <summary>SQL that says whether two players are at the same place.</summary>
    public static string AreSame(string player, string other) => $"({Of(other)} = {Of(player)})";

    public static bool AreSame(Database database, string player, string other) =>
        database.Number($"SELECT {AreSame("?1", "?2")}", player, other) != 0;

    /// <summary>
    /// A family from one place competes with everybody, and one that came in the last weeks: a crowd would be first there each time. All others
    /// there compete with each other.
    /// </summary>
    /// <param name="contest">All groups that players are dealt to.</param>
    /// <returns>Whose groups are for the player: those of his place, or with nothing everybody's.</returns>
    public string Company(Call call, string contest)
    {
        var own = $"{call.Player} {contest}";
        if (_amongOthers.Taken(own) > 0)
            return "";
        var place = Find(call.Database, call.Player);
        var isAmongOthers = _amongOthers.Take(call, $"{place} {contest} {Newcomers.Newness(call) > 0}") && _amongOthers.Take(call, own);
        return isAmongOthers ? "" : place;
    }

    /// <summary>
    /// SQL behind a query for groups: those with room for the player, where most of his friends are first. Strangers from everywhere leave a fifth of a group
    /// to friends, who come later. A crowd are friends too, so of those who came in the last four weeks a few from each place find room there. Of equal
    /// groups those come last where one of them has blocked the other, who would otherwise only have to be first in each to leave him alone with
    /// robots.
    /// </summary>
    /// <param name="members">A query for its players, each as "member", and the "place" where he joined it: a crowd would go elsewhere then.</param>
    /// <param name="most">The parameter that holds how many play in a group.</param>
    /// <param name="now">The parameter that holds the time.</param>
    /// <param name="company">The parameter that holds whose groups they are.</param>
    public static string WithRoom(string members, string player, string most, string now, string company)
    {
        var isNear = $"place = {Of(player)}";
        var fewNewAreNear = $"total({isNear} AND {Newcomers.IsNew("member", now)}) * {Newcomers.IsNew(player, now)} < {Few}";
        var isFriend = AreFriends(player, "member");
        return $"""
            WHERE (
                SELECT count(*) + iif(max({isFriend}) AND {fewNewAreNear} OR {company} <> '', 0, {most} / 5) < {most}
                FROM ({members})
            )
            ORDER BY (SELECT count(*) FROM ({members}) WHERE {isFriend}) DESC,
                EXISTS (SELECT 1 FROM ({members}) WHERE {Blocks.AreApart(player, "member")})
            """;
    }

    /// <summary>
    /// For which place each player on a contest's board is rewarded, the best first. All from elsewhere count once for each place: somebody who is
    /// many players in a handful of them would win whatever there is. Against who has been here for longer, a few places count at most where all
    /// came in the last four weeks. Those from the own place count one by one, as in a class, but a crowd there leaves a prize too.
    /// </summary>
    /// <param name="joined">SQL for the place where a player of "score" joined the group.</param>
    public static List<(string Player, int Place)> Rewarded(Work work, string board, int most, string joined, object group)
    {
        var soFar = new Dictionary<string, int>();
        var withOlder = new HashSet<string>();
        return work.Database.All(
            $"""
            SELECT player, coalesce(({joined}), player), {Newcomers.IsNew("player", "?4")}
            FROM score WHERE board = ?1 ORDER BY score DESC, at, player LIMIT ?2
            """,
            r =>
            {
                var (player, place, isNew) = (r.GetString(0), r.GetString(1), r.GetBoolean(2));
                var near = soFar.GetValueOrDefault(place);
                var elsewhere = soFar.Keys.Count(other => other != place);
                if (!isNew)
                {
                    elsewhere = Math.Min(elsewhere, withOlder.Count(other => other != place) + Few);
                    withOlder.Add(place);
                }
                soFar[place] = near + 1;
                return (player, 1 + elsewhere + Math.Min(near, MostNear));
            },
            board,
            most,
            group,
            work.Now.ToUnixTimeMilliseconds()
        );
    }

    /// <summary>
    /// SQL for whom a player follows who follows him too. Anybody can follow somebody. One who was blocked since is none, though he is still
    /// followed: the player would meet him in each group.
    /// </summary>
    public static string Friends(string player) =>
        $"SELECT followed FROM follow own WHERE own.player = {player} AND {AreFriends(player, "own.followed")}";

    private static string AreFriends(string player, string other) =>
        $"""
            (
                EXISTS (SELECT 1 FROM follow WHERE follow.player = {player} AND followed = {other})
                AND EXISTS (SELECT 1 FROM follow WHERE follow.player = {other} AND followed = {player})
                AND NOT {Blocks.AreApart(player, other)}
            )
            """;
}
