/*
 * A screen whose own code only selects the SOCIAL navigation state.
 */
namespace Velmora;

[Screen("Social")]
public sealed class SocialPanel : AppPanel
{
    public override NavToggleButton.ToggleState toggleState => NavToggleButton.ToggleState.SOCIAL;
}
