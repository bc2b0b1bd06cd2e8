/*
 * Shows the themes of a template as a grid of cells, one of which can be selected at a time. A
 * press on an item's play button goes from the item to the list and from there to
 * previewGameCallback, which the owner of the list sets. Items come from a pool: Refresh fills an
 * item from its data, and Reset clears its picture, callback and selection before it is used
 * again.
 */
using Material.Icons;

namespace Velmora;

/// <summary>The themes of a template. The player selects one and can try each of them.</summary>
public sealed class GameThemeList : InfiniteList<GameLabTemplateTheme, GameThemeListItem>
{
    public Action<GameLabTemplateTheme>? previewGameCallback;

    protected override InfiniteListItemSelectionType SelectionType => InfiniteListItemSelectionType.Single;

    protected override void InitListItem(GameThemeListItem listItem, GameLabTemplateTheme data)
    {
        base.InitListItem(listItem, data);
        // Reads previewGameCallback at the press, not here, so the owner may set it after the list
        // has made its items.
        listItem.PreviewGameThemeClicked = theme => previewGameCallback?.Invoke(theme);
    }

    public static GameThemeList On(Node node)
    {
        ChoiceCell.Grid(node);
        return node.Add<GameThemeList>();
    }
}

public sealed class GameThemeListItem : InfiniteListItem<GameLabTemplateTheme>
{
    private static readonly BoxStyle Ground = new()
    {
        Fill = Look.PickerCell,
        Corner = ChoiceCell.Corner,
        Lip = 6,
        LipColor = "#262D6A",
    };

    [WidgetPool("GameLab/GameThemeListItem", 6)]
    public sealed class Factory : WidgetFactory<GameThemeListItem>;

    [Inject]
    private readonly Config _config = null!;

    private ChoiceCell _cell = null!;
    private RemoteTexture _iconRemoteTexture = null!;
    private Label _nameLabel = null!;
    private RaisedButton _playButton = null!;

    public Action<GameLabTemplateTheme>? PreviewGameThemeClicked;

    public override void Refresh()
    {
        _nameLabel.Text = Data!.name;
        // A blank theme has nothing to try, so its play button is off. It is set both ways because
        // a reused item may come from the other kind.
        _playButton.Node.On = !Data.isBlank;
        // Art found under "themes/" wins. Without it, the address is made from the config, with a
        // missing icon passed as an empty string.
        _iconRemoteTexture.url = MinigameArt.Find("themes/", Data.iconUrl) ?? MinigameArt.Address(_config, Data.iconUrl ?? "");
    }

    public override void SetSelected(bool isSelected, bool animate)
    {
        _cell.SetSelected(isSelected, animate);
        // The "with" copy leaves the shared Ground as it is. Changing Ground itself would colour
        // the other cells too.
        _cell.Ground = isSelected ? Ground with { Fill = Look.SelectedCell, LipColor = "#3C479C" } : Ground;
    }

    private void PreviewGameTheme()
    {
        if (Data != null)
            PreviewGameThemeClicked?.Invoke(Data);
    }

    public override void Reset()
    {
        _iconRemoteTexture.url = null;
        PreviewGameThemeClicked = null;
        SetSelected(false, animate: false);
        base.Reset();
    }

    [Template("Injected/Widgets/GameLab/GameThemeListItem")]
    private static Node Build()
    {
        var node = new Node("Theme");
        var item = node.Add<GameThemeListItem>();
        item._cell = ChoiceCell.On(node, Ground);
        var window = node.Put("Art", 12, 12, 261, 170);
        window.Add<Mask>().Corner = 24;
        item._iconRemoteTexture = window.Fill("Picture").Add<RemoteTexture>();
        item._nameLabel = node.Text("", TextStyle.Name.At(24), 20, 192, 180, 36).Shrink(20).OneLine();
        item._playButton = node.AddIconButton(MaterialIconKind.Play, ButtonKind.Light, 209, 168, 68);
        item._playButton.Clicked += item.PreviewGameTheme;
        return node;
    }
}
