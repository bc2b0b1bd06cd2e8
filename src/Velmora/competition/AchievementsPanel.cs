/*
 * Adds nothing to AppPanel except the "Other" screen attribute.
 */
namespace Velmora;

[Screen("Other")]
public sealed class AchievementsPanel : AppPanel;
