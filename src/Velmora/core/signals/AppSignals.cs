namespace Velmora;

/// <summary>Every required manager is ready: the main scene may load.</summary>
[Signal]
public sealed class AppInitComplete;

/// <summary>The first screen of this run stands.</summary>
[Signal]
public sealed class FirstPanelShownSignal;

/// <summary>Everything starts again from the loader scene: another player, a log-out or a long stay in the background.</summary>
public sealed class ZingwellReloadSignal;

/// <summary>The server ended the session in mid-play and takes neither it nor the stored password any more.</summary>
[Signal]
public sealed class SignedOutSignal;

[Signal]
public sealed class ZingwellPauseSignal
{
    /// <summary>True when the app goes to the background, false when it returns in time.</summary>
    public bool paused;
}

[Signal]
public sealed class LocalUserAccountSwitch;

[Signal]
public sealed class ConversionDataSignal
{
    /// <summary>Install attribution data, as the attribution service sent it.</summary>
    public string data = "";
}

[Signal]
public sealed class LoginContextSignal
{
    public LoginContext context = null!;
}

[Signal]
public sealed class AnalyticsInitializedSignal;

[Signal]
public sealed class HoldBuffersSignal
{
    public object? token;
}

[Signal]
public sealed class UnholdBuffersSignal
{
    public object? token;
}
