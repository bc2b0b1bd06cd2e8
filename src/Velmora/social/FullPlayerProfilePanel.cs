/*
 * Holds the player that the panel is about, null until set.
 */
namespace Velmora;

[Screen("Stats")]
public sealed class FullPlayerProfilePanel : AppPanel
{
    public IPlayer? Player { get; set; }
}
