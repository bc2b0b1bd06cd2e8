/*
 * Offers the templates for a new game in a grid of one or two columns, of which one can be
 * selected. Init sizes the cells by the number of templates before the base class creates the
 * items. Each item shows its name and icon at once, and takes the background color of its game
 * when the details arrive.
 */
namespace Velmora;

/// <summary>The list of templates for new games. The player selects one.</summary>
public sealed class GameTemplateList : InfiniteList<GameLabTemplate, GameTemplateListItem>
{
    protected override InfiniteListItemSelectionType SelectionType => InfiniteListItemSelectionType.Single;

    public override void Init(
        IEnumerable<GameLabTemplate> dataSet,
        Action<GameLabTemplate>? onItemClicked = null,
        Action<List<GameLabTemplate>>? onSelectionChanged = null
    )
    {
        var templates = dataSet.ToList();
        // A single template fills the whole row.
        var grid = (InfiniteGridLayoutGroup)Layout;
        // No templates or one give 1 column, and two or more give 2. The lower limit keeps an
        // empty list from asking for 0 columns.
        grid.constraintCount = Math.Clamp(templates.Count, 1, 2);
        grid.cellSize = new(templates.Count == 1 ? 586 : ChoiceCell.Width, ChoiceCell.Height);
        base.Init(templates, onItemClicked, onSelectionChanged);
    }

    /// <param name="node">As wide as the popup.</param>
    public static GameTemplateList On(Node node)
    {
        // Sets up the grid before the list is added, because Init casts Layout to it.
        ChoiceCell.Grid(node);
        return node.Add<GameTemplateList>();
    }
}

public sealed class GameTemplateListItem : InfiniteListItem<GameLabTemplate>
{
    [WidgetPool("GameLab/GameTemplateListItem", 6)]
    public sealed class Factory : WidgetFactory<GameTemplateListItem>;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly Config _config = null!;

    /// <summary>
    /// Tells an answer for the current template from one for an earlier template, as items are
    /// reused.
    /// </summary>
    private readonly Latest _latest;
    private ChoiceCell _cell = null!;
    private GamePicture _icon = null!;
    private Label _nameLabel = null!;

    public GameTemplateListItem() => _latest = new(this);

    public override async void Refresh()
    {
        var template = Data!;
        _nameLabel.Text = template.name;
        // Looks for a picture among the tiles first, and otherwise makes an address from the
        // config. A missing icon address counts as empty.
        _icon.Art = MinigameArt.Find("tiles/", template.iconUrl) ?? MinigameArt.Address(_config, template.iconUrl ?? "");
        // Shown until the details arrive. It also replaces the color that the item's last template
        // left, and stays if there are no details.
        _cell.Ground = Ground(Look.Violet);
        var token = _latest.Begin();
        // The item may show another template by the time the answer comes. Staleness is therefore
        // checked after the wait, not before it.
        if (await _miniGameManager.GetMinigameDetails(template.assetId) is { } game && !token.Stale)
            _cell.Ground = Ground(game.background);
    }

    /// <summary>
    /// Pairs the color with a darker shade of itself for the tile.
    /// </summary>
    private static BoxStyle Ground(Rgba tone) =>
        Styles.Tile(new(tone, Shapes.Dusk(tone, 0.5f)), ChoiceCell.Corner) with
        {
            Shadow = Styles.CardShadow,
        };

    public override void SetSelected(bool isSelected, bool animate) => _cell.SetSelected(isSelected, animate);

    public override void Reset()
    {
        _latest.Dispose();
        _icon.Art = "";
        // Without this, the next template to use the item could look selected. No animation is
        // needed for an item that is being put away.
        SetSelected(false, animate: false);
        base.Reset();
    }

    [Template("Injected/Widgets/GameLab/GameTemplateListItem")]
    private static Node Build()
    {
        var node = new Node("Template");
        var item = node.Add<GameTemplateListItem>();
        item._cell = ChoiceCell.On(node, Ground(Look.Violet));
        item._icon = GamePicture.On(node.PutMiddle("Icon", new(0, 24), 160), "");
        var name = node.PutLow("Name", 46, 16);
        name.AddBox(new BoxStyle { Fill = Look.Ink.WithAlpha(0.66f), Corner = 16 }).Hits = false;
        item._nameLabel = name.Fill("Text").Write("", TextStyle.Name.At(24), Align.Middle).Shrink(20).OneLine();
        return node;
    }
}
