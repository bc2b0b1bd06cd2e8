/*
 * A pooled tab whose width follows its title. Build creates the nodes once, Setup prepares the tab
 * for a category, and Reset detaches it from its group.
 */
namespace Velmora;

/// <summary>A tab for one category within a panel, such as one kind of bricks.</summary>
public sealed class GameLabSubTab : AbstractInjectableWidget
{
    public const float Height = 52;
    private const float Side = 26;

    [WidgetPool("GameLab/GameLabSubTab", 3)]
    public sealed class Factory : WidgetFactory<GameLabSubTab>;

    private Label _label = null!;

    public Toggle Toggle { get; private set; } = null!;

    public void Setup(string title, ToggleGroup group)
    {
        _label.Text = title;
        _label.Face = Face.ExtraBold;
        // A title 80.3 wide gives 81 + 2 * 26 = 133. It is measured in the face of a selected tab,
        // before Show(false) changes it, so the title also fits when selected.
        Node.Box.Width = MathF.Ceiling(_label.Measure().X) + 2 * Side;
        Show(false);
        Toggle.Group = group;
    }

    private void Show(bool on)
    {
        Node.Get<Box>()!.Style = on ? Styles.SubTabOn : Styles.SubTabOff;
        (_label.Color, _label.Face) = on ? (Look.Ink, Face.ExtraBold) : (Look.Cream, Face.Bold);
    }

    public override void Reset()
    {
        // Leaves the group before going off, and does so silently, so that a returned tab doesn't
        // trigger a category change.
        Toggle.Group = null;
        Toggle.SetSilently(false);
    }

    [Template("Injected/Widgets/GameLab/GameLabSubTab")]
    private static Node Build()
    {
        var node = new Node("SubTab");
        node.Box.Size = new(120, Height);
        node.AddBox(Styles.SubTabOff);
        var tab = node.Add<GameLabSubTab>();
        tab._label = node.Fill("Title").Write("", TextStyle.Strong, Align.Middle);
        tab._label.Wrap = false;
        tab.Toggle = node.Add<Toggle>();
        // The look follows the toggle from here on, so users of the tab only set the toggle.
        tab.Toggle.Shown += tab.Show;
        var click = node.Add<ClickReaction>();
        (click.PulseOnClick, click.ClickSound) = (false, "tab");
        return node;
    }
}
