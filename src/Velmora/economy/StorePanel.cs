namespace Velmora;

[Screen("Store")]
public sealed class StorePanel : AppPanel
{
    public override NavToggleButton.ToggleState toggleState => NavToggleButton.ToggleState.STORE;
}
