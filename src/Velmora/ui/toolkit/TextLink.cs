/*
 * Converts the pointer's world position to the node's space and asks the label for the link there;
 * the press check and the click share this test, so a spot without a link does nothing.
 */
namespace Velmora;

/// <summary>Opens a tapped link in the text on the same node.</summary>
public sealed class TextLink : Component, IPointerClick, IPressable
{
    [Inject]
    private readonly ILinks _links = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    private Label _text = null!;

    protected override void OnCreate()
    {
        _text = Node.Get<Label>()!;
        _text.Hits = true;
    }

    /// <summary>
    /// Without a mouse position this is false.
    /// </summary>
    bool IPressable.Interactable => App.Host.Pointers.MouseWorld is { } mouse && _text.LinkAt(Node.ToLocal(mouse)) is { Length: > 0 };

    public void OnPointerClick(PointerEvent e)
    {
        if (_text.LinkAt(Node.ToLocal(e.World)) is { Length: > 0 } link)
            _links.Open(link, _signalBus);
    }
}
