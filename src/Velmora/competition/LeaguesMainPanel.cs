/*
 * Adds nothing to AppPanel except the "Leagues" screen attribute.
 */
namespace Velmora;

[Screen("Leagues")]
public sealed class LeaguesMainPanel : AppPanel;
