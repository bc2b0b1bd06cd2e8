/*
 * Gives the leagues splash a popup type of its own that OpenPopup can name; the behaviour comes
 * from Popup.
 */
namespace Velmora;

[Screen("Leagues")]
public sealed class LeaguesSplashPopup : Popup;
