namespace Velmora;

/// <summary>All required managers are ready, so the main scene can load.</summary>
[Signal]
public sealed class AppInitComplete;

/// <summary>The first screen of this run is visible.</summary>
[Signal]
public sealed class FirstPanelShownSignal;

/// <summary>The app restarts from the loader scene: after a log-out, a change of player or a long time in the background.</summary>
public sealed class ZingwellReloadSignal;

/// <summary>The server has ended the session and also refuses the stored password.</summary>
[Signal]
public sealed class SignedOutSignal;

[Signal]
public sealed class ZingwellPauseSignal
{
    /// <summary>True when the app goes to the background. False when it returns before the time limit.</summary>
    public bool paused;
}

[Signal]
public sealed class LocalUserAccountSwitch;

[Signal]
public sealed class ConversionDataSignal
{
    /// <summary>Data of the attribution service about the installation.</summary>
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
