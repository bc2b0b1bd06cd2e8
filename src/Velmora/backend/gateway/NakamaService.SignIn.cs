/*
 * Signs the player in by device id, e-mail or Apple token, and links or unlinks such accounts. A
 * sign-in has two steps: SignIn obtains a session and stores it in CurrentSession, then Greet
 * describes this client to the server and leads on to OnAuthenticated, which opens the socket.
 * Both steps hand back a SignInEnd, so that refusals and missing answers stay apart up to the
 * handlers. A device sign-in reports after both steps, an e-mail or Apple sign-in after the first.
 * Linking keeps the current session and is an ordinary request through Ask. Connect must have
 * created the client before a sign-in can succeed.
 */
using Nakama;

namespace Velmora;

public sealed partial class NakamaService
{
    // The country is optional, so the sign-in does not wait longer for it.
    private static readonly TimeSpan LongestCountryLookup = TimeSpan.FromSeconds(3);

    /// <summary>The result of one step of a sign-in: a reply, a refusal or no answer.</summary>
    private readonly record struct SignInEnd(AuthenticationResponse? Reply, Error? Refusal, bool NoAnswer);

    /// <summary>
    /// A stored id takes precedence over the one of the device. The device sign-in creates an
    /// account for an unknown id, so a change of this value leads to a different player.
    /// </summary>
    private string DeviceId => VelmoraPrefs.Store.GetString("userGUID", _device.UniqueId);

    public async void AuthWithDevice(Action<AuthenticationResponse>? responseHandler)
    {
        Log.Info($"MIGR: {nameof(NakamaService)}: Attempting Device Authentication... ");
        var prefs = VelmoraPrefs.Store;
        var deviceId = DeviceId;
        var segments = Segments();
        if (await FindCountry() is { } country)
            segments.AddString("country", country).AddString("platform", "ANDROID");

        var request = new DeviceAuthenticationRequest(deviceId, _device);
        var scriptData = new RLRequestData().AddString("afid", _attribution.InstallId);
        // The same segments go to one of two places: into the script data if the preference
        // exists, otherwise onto the request itself.
        if (prefs.Has("relaycast.userid"))
            scriptData.AddObject("segments", segments);
        else
            request.SetSegments(segments);
        request.SetScriptData(scriptData);

        const string Call = "AuthenticateDeviceAsync";
        var end = await SignIn(Call, client => client.AuthenticateDeviceAsync(deviceId, username: null, create: true));
        // The result of the greeting replaces that of the sign-in. If only the greeting fails, the
        // handler gets an empty reply or an error although the session exists, and SetUpLater goes
        // on with the set-up.
        if (end.Reply is not null)
            end = await Greet(request.request, Call);
        // Only two refusals get a text. A 401 counts here only without a usable session, since
        // with one it came from the greeting and says nothing about the key. After a 503, for
        // example, Refusal is null, so the reply is empty.
        var word = end.Refusal?.errorKey switch
        {
            // The server's 429 error includes a message for the player.
            "429" => end.Refusal.readableDescription,
            "401" when !authenticated => "This server does not take the game's key.",
            _ => null,
        };
        var why = word == null ? null : new RLRequestData().AddObject("error", new RLRequestData().AddString("message", word));
        responseHandler?.Invoke(end.Reply ?? new AuthenticationResponse(why));
    }

    public async void AuthWithEmail(
        string email,
        string pass,
        Action<AuthenticationResponse>? responseHandler,
        Action<Error>? errorHandler,
        Action? noReplyHandler = null
    )
    {
        Log.Info($"MIGR: {nameof(NakamaService)}: Attempting Email Authentication... ");
        var request = new AuthenticationRequest()
            .SetUserName(email)
            .SetPassword(pass)
            .SetScriptData(new RLRequestData().AddObject("segments", Segments()));
        const string Call = "AuthenticateEmailAsync";
        // Name the device, so that it can still sign in after the player changes the password here.
        var vars = new Dictionary<string, string> { ["device"] = DeviceId };
        // With create set to false, an unknown address is refused instead of becoming a new
        // account.
        var end = await SignIn(Call, client => client.AuthenticateEmailAsync(email, pass, username: null, create: false, vars));
        // Report comes before the greeting, so the handler runs before this sign-in has set up the
        // socket. The result of Greet is not passed on, because a failed greeting is repeated
        // later.
        Report(end, responseHandler, errorHandler, noReplyHandler);
        if (end.Reply is not null)
            await Greet(request.request, Call);
    }

    public async void AuthWithApple(
        string infoIDToken,
        Action<AuthenticationResponse>? responseHandler,
        Action<Error>? errorResponseHandler,
        Action? noReplyHandler = null
    )
    {
        Log.Info($"MIGR: {nameof(NakamaService)}: Attempting Apple SignIn... ");
        // Taken before the call, because SignIn replaces the session and the lambda runs on
        // another thread.
        var current = _session;
        const string Call = "AuthenticateAppleAsync";
        var end = await SignIn(
            Call,
            async client =>
            {
                try
                {
                    return await client.AuthenticateAppleAsync(infoIDToken, username: null, create: false);
                }
                // Link an Apple account that the server does not know yet to the current account.
                catch (ApiResponseException e) when (e.StatusCode == 404 && current is not null)
                {
                    // If linking fails, the exception leaves the lambda and SignIn reports it like
                    // any other failure.
                    await client.LinkAppleAsync(current, infoIDToken);
                    // Linking returns no session, so authenticate again: the token now leads to
                    // the account that was just linked.
                    return await client.AuthenticateAppleAsync(infoIDToken, username: null, create: false);
                }
            }
        );
        Report(end, responseHandler, errorResponseHandler, noReplyHandler);
        if (end.Reply is not null)
            await Greet(new SignInWithAppleConnectRequest(infoIDToken, _device.PackageId).request, Call);
    }

    public void LinkWithEmail(
        string email,
        string pass,
        Action<AuthenticationResponse>? responseHandler,
        Action<Error>? errorHandler,
        Action? noReplyHandler = null
    ) => Link("Email", RLJson.To($"[{email}, {pass}]"), responseHandler, errorHandler, noReplyHandler);

    public void LinkWithApple(
        string tokenString,
        Action<AuthenticationResponse>? responseHandler,
        Action<Error>? errorResponseHandler,
        Action? noReplyHandler = null
    ) => Link("Apple", tokenString, responseHandler, errorResponseHandler, noReplyHandler);

    public void UnlinkApple()
    {
        Log.Info("[NakamaService] UnlinkApple: Attempting to unlink Apple... ");
        Send(new LogEventRequest_SocialConnect().Set_state("Unlink").Set_socialType("Apple"));
    }

    public void UnlinkGoogle() => Log.Error("[NakamaService] UnlinkGoogle is not supported");

    private async void Link(
        string type,
        string details,
        Action<AuthenticationResponse>? responseHandler,
        Action<Error>? errorHandler,
        Action? noReplyHandler
    )
    {
        Log.Info($"[NakamaService] LinkWith{type}: Attempting {type} Linking... ");
        // Ask returns null after a failure, and also without a session, because SendRPC then
        // throws and Answer catches it. Both count as no answer. The details may hold a password,
        // which Masked keeps out of the log under the name requestDetails.
        var reply = await Ask(new LogEventRequest_SocialConnect().Set_state("Link").Set_socialType(type).Set_requestDetails(details));
        if (reply is null)
            Report(new(null, null, NoAnswer: true), responseHandler, errorHandler, noReplyHandler);
        else if (reply.HasErrors)
            errorHandler?.Invoke(Error.FromRLData(reply.Errors ?? new()));
        else
            responseHandler?.Invoke(new AuthenticationResponse(reply.BaseData));
    }

    /// <summary>
    /// Calls one handler at most. A 503 has no Refusal and counts as no answer: it goes to
    /// noReplyHandler or, if that is null, to errorHandler as Error.NoReply. An ordinary 429 also
    /// counts as no answer but keeps its Refusal, so errorHandler then gets the server's message.
    /// </summary>
    private static void Report(
        SignInEnd end,
        Action<AuthenticationResponse>? responseHandler,
        Action<Error>? errorHandler,
        Action? noReplyHandler
    )
    {
        if (end.Reply is not null)
            responseHandler?.Invoke(end.Reply);
        else if (end.NoAnswer && noReplyHandler is not null)
            noReplyHandler();
        else
            errorHandler?.Invoke(end.Refusal ?? Error.NoReply);
    }

    /// <summary>Creates a session. It stays valid even if the next steps fail.</summary>
    private async Task<SignInEnd> SignIn(string call, Func<IClient, Task<ISession>> authenticate)
    {
        Log.Info($"MIGR: {nameof(NakamaService)}: OUT >>>> {call}...");
        ISession session;
        try
        {
            // Thrown inside the try on purpose: a sign-in before Connect ends as no answer instead
            // of an exception.
            var client = _client ?? throw new InvalidOperationException("The service is not connected");
            session = await Task.Run(() => authenticate(client));
        }
        catch (ApiResponseException e)
        {
            Log.Warn($"Nakama Error: {e.Message}, {call}");
            return Refused(e);
        }
        catch (Exception e)
        {
            Log.Warn($"Nakama Error: {e.Message}, {call}");
            return new(null, null, NoAnswer: true);
        }
        // The service was disposed of during the call. Storing this session would overwrite the
        // tokens that the next service restores.
        if (_ended)
            return new(null, null, NoAnswer: true);
        // Set this before raising OnSignedIn: its handlers may make calls, which take the session
        // from here. The setter also stores the tokens for the next run.
        CurrentSession = session;
        Log.Info($"MIGR: {nameof(NakamaService)}:  {call}  <<<<<< {session.Username} ({session.UserId}), new: {session.Created}");
        OnSignedIn?.Invoke(session.UserId, session.Created);
        return new(new AuthenticationResponse(null), null, false);
    }

    // The description of this client that the server has not confirmed yet, or null.
    private RLRequest? _unheard;

    /// <summary>Describes this client to the server, then sets up the session.</summary>
    private async Task<SignInEnd> Greet(RLRequest template, string call)
    {
        if (_session is { Created: true })
            template.AddObject("scriptData", new RLRequestData().AddBoolean("newPlayer", true));

        // SendRPC names the call by the part after the first dot: ".PostAuthentication" splits
        // into "" and "PostAuthentication". The template itself is changed, so a repeated greeting
        // carries the same data.
        var end = await PostAuthenticate(template.AddString("@class", ".PostAuthentication"), call);
        // Retry the missing steps later.
        _unheard = end.Reply is null ? template : null;
        // After a failure, OnAuthenticated runs 2.5 seconds later, opens the socket and then sends
        // the kept greeting again. After a success it is awaited here, but a socket that does not
        // open leaves the result unchanged.
        if (end.Reply is null)
            SetUpLater();
        else
            await OnAuthenticated();
        return end;
    }

    /// <summary>
    /// SendRPC fails in two ways: it passes a server error to the callback and returns null, and it
    /// throws anything else. Both end up in failure, so no exception of the call gets out.
    /// OnAuthenticated relies on this when it repeats the greeting without awaiting it.
    /// </summary>
    private async Task<SignInEnd> PostAuthenticate(RLRequest request, string call)
    {
        Exception? failure = null;
        try
        {
            if (await SendRPC(request, e => failure = e) is { } reply)
            {
                Log.Info($"MIGR: {nameof(NakamaService)}: PostAuthentication <<<< {Json.Masked(reply.JSON)}");
                return new(new AuthenticationResponse(reply), null, false);
            }
        }
        catch (Exception e)
        {
            failure = e;
        }
        Log.Error($"MIGR: {nameof(NakamaService)}: Post-Authentication: OnAuthenticated Failed");
        Log.Error($"Nakama Error: {failure?.Message}, {call}: OnAuthenticated");
        return failure is ApiResponseException refusal ? Refused(refusal) : new(null, null, NoAnswer: true);
    }

    // The message of a server error (5xx) is no use to the player.
    private static SignInEnd Refused(ApiResponseException e) =>
        new(null, e.StatusCode >= 500 ? null : Error.FormNKApiResponseException(e), NoAnswer: !IsRefusal(e));

    /// <summary>
    /// The server refused the sign-in for good. Server errors and rate limits (429) do not count, except for an account that is
    /// locked after too many wrong passwords, which may last for weeks.
    /// </summary>
    private static bool IsRefusal(ApiResponseException e) =>
        e is { StatusCode: >= 400 and < 500 and not 429 } or { StatusCode: 429, GrpcStatusCode: Unauthenticated };

    private static RLRequestData Segments()
    {
        var segments = new RLRequestData().AddString("ClientVersion", $"{VelmoraPrefs.thisVersion}");
        return VelmoraPrefs.Store.GetInt("SunsetShown") == 1 ? segments.AddBoolean("SunsetShown", true) : segments;
    }

    private async Task<string?> FindCountry()
    {
        // A missing or empty address turns the lookup off, and the sign-in goes on without a
        // country.
        if (NakamaSettings.Instance.countryLookupAddress is not { Length: > 0 } address)
            return null;
        try
        {
            // The timeout ends only the waiting, not the request itself. A late answer is ignored.
            var reply = await _web.GetText(address).WaitAsync(LongestCountryLookup);
            return reply.Ok ? RLObject.FromJson(reply.Body)?.GetString("country") : null;
        }
        catch (TimeoutException)
        {
            return null;
        }
    }
}
