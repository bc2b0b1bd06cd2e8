/*
 * Shows one game as a tile with a picture, a title and a toggle. Build assembles the node and
 * fills the widget's fields, and OnCreate then connects the toggle with its group and with the
 * callback. Setting miniGame loads the picture and the title. The owner must pass its callback
 * before it sets selected, or it does not hear of that selection.
 */
namespace Velmora;

/// <summary>A game in the list of the test launcher.</summary>
public sealed class DevMiniGameWidget : AbstractInjectableWidget
{
    public const string TemplateKey = "Injected/Widgets/DevMiniGameWidget";
    public const float Side = 160,
        Height = 206;

    public sealed class Factory : WidgetFactory<DevMiniGameWidget>;

    [Inject]
    private readonly DevMiniGameManager _miniGameManager = null!;

    private GamePicture _icon = null!;
    private Label _title = null!;
    private Toggle _toggle = null!;
    private Action<DevMiniGameWidget>? _callback;
    private string _miniGame = "";

    public string miniGame
    {
        get => _miniGame;
        set
        {
            _miniGame = value;
            _icon.Art = "tiles/" + value;
            _title.Text = _miniGameManager.GetMiniGameTitle(value);
        }
    }

    public bool selected
    {
        get => _toggle.IsOn;
        set => _toggle.IsOn = value;
    }

    public void NotifyOnSelected(Action<DevMiniGameWidget> callback) => _callback = callback;

    protected override void OnCreate()
    {
        // The tile must already be below a node with a ToggleGroup, because the group is looked up
        // here among its parents.
        _toggle.Group = Node.FindParent<ToggleGroup>();
        _toggle.Changed += on =>
        {
            // Switching off is not reported, so the callback only gets a tile that has just been
            // chosen.
            if (on)
                _callback?.Invoke(this);
        };
    }

    /// <summary>
    /// Drops the callback, so that a reused tile cannot report to its former owner.
    /// </summary>
    public override void Reset()
    {
        _callback = null;
        _miniGame = "";
    }

    [Template(TemplateKey)]
    private static Node Build()
    {
        var node = new Node("Game");
        node.Box.Size = new(Side, Height);
        var widget = node.Add<DevMiniGameWidget>();
        // Reaches 10 beyond the tile at the left, top and right, but ends level with its bottom:
        // -10 + 216 = 206.
        var frame = node.Put("Frame", -10, -10, Side + 20, Height + 10);
        frame.AddBox(Styles.Selected(Styles.Card)).Hits = false;
        frame.On = false;
        widget._icon = GamePicture.On(node.Put("Icon", 0, 0, Side, Side), "");
        widget._title = node.Text("", TextStyle.Small, 0, Side + 6, Side, 30, Align.Middle).OneLine();
        node.Add<TapArea>();
        widget._toggle = node.Add<Toggle>();
        widget._toggle.Shown += on => frame.On = on;
        return node;
    }
}
