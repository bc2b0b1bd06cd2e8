/*
 * Gives the Tournaments screen a panel type of its own; the behaviour comes from AppPanel.
 */
namespace Velmora;

[Screen("Tournaments")]
public sealed class TournamentListPanel : AppPanel;
