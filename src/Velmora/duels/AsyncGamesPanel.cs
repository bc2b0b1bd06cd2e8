/*
 * Pairs the screen attribute "Main" with the HOME toggle state.
 */
namespace Velmora;

[Screen("Main")]
public sealed class AsyncGamesPanel : AppPanel
{
    public override NavToggleButton.ToggleState toggleState => NavToggleButton.ToggleState.HOME;
}
