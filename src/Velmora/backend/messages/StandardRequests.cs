namespace Velmora;

/// <summary>What the server learns about a device that signs in.</summary>
public sealed class DeviceAuthenticationRequest : RLTypedRequest<DeviceAuthenticationRequest, AuthenticationResponse>
{
    public DeviceAuthenticationRequest(string deviceId, IDevice device) : base(nameof(DeviceAuthenticationRequest)) => request
        .AddString("deviceId", deviceId)
        .AddString("deviceOS", device.Platform)
        .AddString("deviceType", device.Kind)
        .AddString("operatingSystem", device.Platform);

    public DeviceAuthenticationRequest SetSegments(RLData value) => With(r => r.AddObject("segments", value));

    public override AuthenticationResponse BuildResponse(RLObject reply) => new(reply);
}

public sealed class SignInWithAppleConnectRequest : RLTypedRequest<SignInWithAppleConnectRequest, AuthenticationResponse>
{
    public SignInWithAppleConnectRequest(string authorizationCode, string clientId) : base(nameof(SignInWithAppleConnectRequest)) => request
        .AddString("authorizationCode", authorizationCode)
        .AddString("clientId", clientId)
        .AddBoolean("switchIfPossible", true);

    public override AuthenticationResponse BuildResponse(RLObject reply) => new(reply);
}

public sealed partial class LogEventRequest
{
    /// <summary>One argument of the server function: a text, a whole number, a record, or a list of one of these.</summary>
    public LogEventRequest SetEventAttribute(string key, object? value) => With(r => r.Add(key, value switch
    {
        int number => (long)number,
        RLData record => record.BaseData,
        _ => value,
    }));
}

/// <summary>A request whose caller gives every entry, "@class" included.</summary>
public sealed class CustomRequest(IDictionary<string, object?> data) : RLTypedRequest<CustomRequest, CustomResponse>(data)
{
    public override CustomResponse BuildResponse(RLObject reply) => new(reply);
}
