/*
 * Gives typed, read-only access to replies. Apart from IsEmpty, a property looks its key up in the
 * wrapped record at each access, so nothing is parsed in advance. Nested records and leaderboard
 * rows are wrapped in the same base type and read in the same way. The two leaderboard replies
 * have the same shape but separate row types, so a change to one does not reach the other.
 */
namespace Velmora;

public sealed class AccountDetailsResponse(RLData reply) : RLTypedResponse(reply)
{
    public RLData? Currencies => response.GetObject("currencies");
    /// <summary>
    /// LocalUser.TakeDetails maps these numbers to balances: 1 is coins, 3 hints, 4 freezes, 5 XP
    /// and 6 gems. Replay tokens come from Currencies by name instead.
    /// </summary>
    public long? Currency1 => response.GetLong("currency1");
    public long? Currency2 => response.GetLong("currency2");
    public long? Currency3 => response.GetLong("currency3");
    public long? Currency4 => response.GetLong("currency4");
    public long? Currency5 => response.GetLong("currency5");
    public long? Currency6 => response.GetLong("currency6");
    public RLData? ExternalIds => response.GetObject("externalIds");
    /// <summary>
    /// Null if the reply has no location record, so callers need "?.". Each access wraps the record
    /// anew.
    /// </summary>
    public _Location? Location => response.GetObject("location") is { } location ? new(location) : null;
    public RLData? VirtualGoods => response.GetObject("virtualGoods");

    /// <summary>
    /// Inside this class, response is the location record and not the whole account reply.
    /// </summary>
    public sealed class _Location(RLData record) : RLTypedResponse(record)
    {
        public string? Country => response.GetString("country");
    }
}

/// <summary>The reply to a sign-in. It is empty if the sign-in has failed.</summary>
public sealed class AuthenticationResponse(RLData? reply) : RLTypedResponse(reply ?? new())
{
    /// <summary>
    /// Tells only whether a reply was there at all. A reply that contains "error" gives false here,
    /// so check HasErrors as well.
    /// </summary>
    public bool IsEmpty { get; } = reply is null;
    public bool? NewPlayer => response.GetBoolean("newPlayer");
}

/// <summary>A page of a leaderboard. Each enumeration creates new entries.</summary>
public class LeaderboardDataResponse(RLData reply) : RLTypedResponse(reply)
{
    public RLEnumerable<_LeaderboardData> Data => Entries("data", r => new _LeaderboardData(r));
    public RLEnumerable<_LeaderboardData> First => Entries("first", r => new _LeaderboardData(r));
    public RLEnumerable<_LeaderboardData> Last => Entries("last", r => new _LeaderboardData(r));

    /// <summary>
    /// Pairs the list under the key with the function that turns one record into a row.
    /// </summary>
    protected RLEnumerable<T> Entries<T>(string key, Func<RLData, T> create) => new(response.GetObjectList(key), create);

    public class _LeaderboardData(RLData record) : RLTypedResponse(record)
    {
        public long? Rank => response.GetLong("rank");
        /// <summary>
        /// Accepts two spellings of the key. A row with only "ownerId": "7" gives "7", and if both
        /// are present, userId wins.
        /// </summary>
        public string? UserId => response.GetString("userId") ?? response.GetString("ownerId");
        public string? UserName => response.GetString("userName") ?? response.GetString("username");
        public string? When => response.GetString("when");

        /// <summary>
        /// Reads a numeric column that has no property of its own, by the key used in the row.
        /// </summary>
        public long? GetNumberValue(string key) => response.GetLong(key);
    }
}

/// <summary>The rows of a leaderboard around the player.</summary>
public class AroundMeLeaderboardResponse(RLData reply) : RLTypedResponse(reply)
{
    public RLEnumerable<_LeaderboardData> Data => Entries("data", r => new _LeaderboardData(r));
    public RLEnumerable<_LeaderboardData> First => Entries("first", r => new _LeaderboardData(r));
    public RLEnumerable<_LeaderboardData> Last => Entries("last", r => new _LeaderboardData(r));

    protected RLEnumerable<T> Entries<T>(string key, Func<RLData, T> create) => new(response.GetObjectList(key), create);

    public sealed class _LeaderboardData(RLData record) : RLTypedResponse(record)
    {
        public long? Rank => response.GetLong("rank");
        /// <summary>
        /// Reads userId alone, without the ownerId fallback of the rows in LeaderboardDataResponse.
        /// </summary>
        public string? UserId => response.GetString("userId");
        public string? UserName => response.GetString("userName");
        public string? When => response.GetString("when");

        public long? GetNumberValue(string key) => response.GetLong(key);
    }
}

/// <summary>
/// Adds no members to the base. The separate type lets a request name its own kind of reply.
/// </summary>
public sealed class GetLeaderboardEntriesResponse(RLData reply) : RLTypedResponse(reply);

public sealed class ChangeUserDetailsResponse(RLData reply) : RLTypedResponse(reply);

public sealed class EndSessionResponse(RLData reply) : RLTypedResponse(reply);

public sealed class PushRegistrationResponse(RLData reply) : RLTypedResponse(reply);

public sealed class BuyVirtualGoodResponse(RLData reply) : RLTypedResponse(reply);

public sealed class CustomResponse(RLData reply) : RLTypedResponse(reply);
