/*
 * Adds a category line to the base tile and forwards OnClick to the button on its root node, so
 * handlers stay attached when Clear empties the tile.
 */
namespace Velmora;

/// <summary>A tile that also shows the game's category.</summary>
public sealed class MiniGameProfileWidget : MiniGameWidget
{
    private const float Side = 168;

    [WidgetPool("Minigame/MiniGameProfileWidget", 6)]
    public sealed class Factory : WidgetFactory<MiniGameProfileWidget>;

    private Label _categoryLabel = null!;
    private ClickReaction _button = null!;

    public event Action OnClick
    {
        add => _button.Clicked += value;
        remove => _button.Clicked -= value;
    }

    protected override void Show(MinigameDetails details)
    {
        base.Show(details);
        _categoryLabel.Text = MiniGameManager.CategoryForKey(details.key);
    }

    protected override void Clear()
    {
        base.Clear();
        _categoryLabel.Text = "";
    }

    [Template("Injected/Widgets/Minigame/MiniGameProfileWidget")]
    private static Node Build()
    {
        var node = new Node("Game");
        // Room for the category below the maker's name.
        node.Box.Size = SizeOf(Side) + new System.Numerics.Vector2(0, 26);
        node.Add<TapArea>();
        var tile = On<MiniGameProfileWidget>(node, Side);
        // The maker's line ends at 168 + 38 + 28 = 234, the height that SizeOf gives. The category
        // runs from 232 to 260, which is exactly the lower edge after the extra 26.
        tile._categoryLabel = node.Text("", TextStyle.Small, 0, Side + 64, Side, 28).Tone(Look.Mist).OneLine();
        tile._button = node.Add<ClickReaction>();
        return node;
    }
}
