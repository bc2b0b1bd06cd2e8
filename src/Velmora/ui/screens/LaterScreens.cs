/*
 * Gives each of these screens its own type, which code can name as a navigation target, and a
 * Screen key. Some panels also override toggleState to tie themselves to a state of the bottom
 * bar.
 */
namespace Velmora;

// Stalls of the fair that open later. Whoever builds one takes its class from here.

[Screen("Main")]
public sealed class AsyncGamesPanel : AppPanel
{
    public override NavToggleButton.ToggleState toggleState => NavToggleButton.ToggleState.HOME;
}

[Screen("Social")]
public sealed class SocialPanel : AppPanel
{
    public override NavToggleButton.ToggleState toggleState => NavToggleButton.ToggleState.SOCIAL;
}

[Screen("Store")]
public sealed class StorePanel : AppPanel
{
    public override NavToggleButton.ToggleState toggleState => NavToggleButton.ToggleState.STORE;
}

[Screen("GameLab")]
public sealed class GameLabCreatePanel : AppPanel
{
    public override NavToggleButton.ToggleState toggleState => NavToggleButton.ToggleState.GAMELAB;
}

[Screen("Stats")]
public sealed class FullPlayerProfilePanel : AppPanel
{
    public IPlayer? Player { get; set; }
}

/// <summary>
/// This panel and the popup below share one key, so the key alone doesn't tell them apart.
/// </summary>
[Screen("Leagues")]
public sealed class LeaguesMainPanel : AppPanel;

[Screen("Leagues")]
public sealed class LeaguesSplashPopup : Popup;
