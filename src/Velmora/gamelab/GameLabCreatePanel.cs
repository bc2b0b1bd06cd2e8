/*
 * Adds only the GAMELAB toggle state to the common panel.
 */
namespace Velmora;

[Screen("GameLab")]
public sealed class GameLabCreatePanel : AppPanel
{
    public override NavToggleButton.ToggleState toggleState => NavToggleButton.ToggleState.GAMELAB;
}
