/*
 * Builds the typed requests for sign-in, leaderboards and server events. A constructor puts the
 * required entries into the request, chained setters add optional ones through With, and
 * BuildResponse wraps the reply in the matching response type. The type parameter TRequest lets a
 * setter of a shared base return the concrete request, so a chain keeps its type. Type names come
 * from nameof, so renaming such a class also changes the name handed to the base.
 * SetEventAttribute widens an int to long and unwraps an RLData to its map, while other values
 * pass unchanged.
 */
namespace Velmora;

/// <summary>Signs in with a device and describes it to the server.</summary>
public sealed class DeviceAuthenticationRequest : RLTypedRequest<DeviceAuthenticationRequest, AuthenticationResponse>
{
    /// <summary>
    /// The platform goes out under two keys, deviceOS and operatingSystem, so a change to one
    /// probably concerns the other.
    /// </summary>
    public DeviceAuthenticationRequest(string deviceId, IDevice device)
        : base(nameof(DeviceAuthenticationRequest)) =>
        request
            .AddString("deviceId", deviceId)
            .AddString("deviceOS", device.Platform)
            .AddString("deviceType", device.Kind)
            .AddString("operatingSystem", device.Platform);

    public DeviceAuthenticationRequest SetSegments(RLData value) => With(r => r.AddObject("segments", value));

    public override AuthenticationResponse BuildResponse(RLObject reply) => new(reply);
}

public sealed class SignInWithAppleConnectRequest : RLTypedRequest<SignInWithAppleConnectRequest, AuthenticationResponse>
{
    /// <summary>
    /// The constructor fixes switchIfPossible at true and takes no argument for it.
    /// </summary>
    public SignInWithAppleConnectRequest(string authorizationCode, string clientId)
        : base(nameof(SignInWithAppleConnectRequest)) =>
        request.AddString("authorizationCode", authorizationCode).AddString("clientId", clientId).AddBoolean("switchIfPossible", true);

    public override AuthenticationResponse BuildResponse(RLObject reply) => new(reply);
}

public sealed partial class LogEventRequest
{
    /// <summary>Sets an argument of the server function: a text, a whole number, a record or a list of these.</summary>
    public LogEventRequest SetEventAttribute(string key, object? value) =>
        With(r =>
            r.Add(
                key,
                value switch
                {
                    int number => (long)number,
                    RLData record => record.BaseData,
                    _ => value,
                }
            )
        );
}

/// <summary>A request for one leaderboard. They are listed in boards.messages.</summary>
public abstract class BoardRequest<TRequest, TResponse> : RLTypedRequest<TRequest, TResponse>
    where TRequest : BoardRequest<TRequest, TResponse>
    where TResponse : RLTypedResponse
{
    /// <summary>
    /// Only the board's short code is required here. An option whose setter is not called gets no
    /// entry from this class.
    /// </summary>
    protected BoardRequest(string type, string board)
        : base(type) => request.AddString("leaderboardShortCode", board);

    /// <summary>
    /// With returns TRequest, so calls chain: SetEntryCount(20).SetSocial(true) still has the
    /// concrete type and its BuildResponse.
    /// </summary>
    public TRequest SetEntryCount(long value) => With(r => r.AddNumber("entryCount", value));

    public TRequest SetIncludeFirst(long value) => With(r => r.AddNumber("includeFirst", value));

    public TRequest SetIncludeLast(long value) => With(r => r.AddNumber("includeLast", value));

    public TRequest SetSocial(bool value) => With(r => r.AddBoolean("social", value));

    public TRequest SetFriendIds(IList<string> value) => With(r => r.AddStringList("friendIds", value));

    public TRequest SetTeamIds(IList<string> value) => With(r => r.AddStringList("teamIds", value));

    public TRequest SetTeamTypes(IList<string> value) => With(r => r.AddStringList("teamTypes", value));
}

/// <summary>Requests a page of a leaderboard.</summary>
public abstract class LeaderboardDataRequestOf<TRequest, TResponse>(string board)
    : BoardRequest<TRequest, TResponse>(nameof(LeaderboardDataRequest), board)
    where TRequest : LeaderboardDataRequestOf<TRequest, TResponse>
    where TResponse : RLTypedResponse
{
    /// <summary>
    /// Declared here and not in BoardRequest, so a request for the rows around the player has no
    /// offset to set.
    /// </summary>
    public TRequest SetOffset(long value) => With(r => r.AddNumber("offset", value));

    public TRequest SetChallengeInstanceId(string? value) => With(r => r.AddString("challengeInstanceId", value));
}

/// <summary>Requests the rows of a leaderboard around the player.</summary>
public abstract class AroundMeLeaderboardRequestOf<TRequest, TResponse>(string board)
    : BoardRequest<TRequest, TResponse>(nameof(AroundMeLeaderboardRequest), board)
    where TRequest : AroundMeLeaderboardRequestOf<TRequest, TResponse>
    where TResponse : RLTypedResponse;

/// <summary>A request whose entries all come from the caller, including "@class".</summary>
public sealed class CustomRequest(IDictionary<string, object?> data) : RLTypedRequest<CustomRequest, CustomResponse>(data)
{
    /// <summary>
    /// RelaycastSender ends here: its build wraps the collected map in this request, and its
    /// callers read the reply through JSONData.
    /// </summary>
    public override CustomResponse BuildResponse(RLObject reply) => new(reply);
}
