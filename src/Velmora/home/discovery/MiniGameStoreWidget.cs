namespace Velmora;

/// <summary>The tile of a game whose record is at hand: on profiles, in results, in grids of all kinds.</summary>
public sealed class MiniGameStoreWidget : InfiniteListItem<MinigameDetails>
{
    private const float Side = 168;

    [WidgetPool("Minigame/MiniGameStoreWidget", 32)]
    public sealed class Factory : WidgetFactory<MiniGameStoreWidget>;

    private MiniGameWidget _miniGameWidget = null!;
    private Node? _editModeGroup;

    /// <summary>The record shown.</summary>
    public MinigameDetails? _gameConfig => Data;

    public Rgba TitleColor { get => _miniGameWidget.TitleColor; set => _miniGameWidget.TitleColor = value; }

    /// <summary>A tile without words and without a pool, as a part of something else.</summary>
    public static MiniGameStoreWidget On(Node node, bool words = false)
    {
        var widget = node.Add<MiniGameStoreWidget>();
        widget._miniGameWidget = MiniGameWidget.On<MiniGameWidget>(node.Fill("Tile"), node.Box.Size.X, words);
        return widget;
    }

    /// <summary>Until the next reset; call it before the tile gets its game.</summary>
    public void DisableCreatorIcon() => _miniGameWidget.ShowMaker = false;

    public void SetEditMode(bool isEditMode)
    {
        if (_editModeGroup != null) _editModeGroup.On = isEditMode;
    }

    public override void Refresh()
    {
        if (Data is { } details && _miniGameWidget.MiniGameKey != details.key) _miniGameWidget.Show(details);
    }

    public override void Reset()
    {
        SetEditMode(false);
        _miniGameWidget.Reset();
        base.Reset();
    }

    [Template("Injected/Widgets/Minigame/MiniGameStoreWidget")]
    private static Node Build()
    {
        var node = new Node("Game");
        node.Box.Size = new(Side, Side + 66);
        node.Add<TapArea>();
        var widget = On(node, words: true);
        widget._editModeGroup = node.AddIconSlab(Material.Icons.MaterialIconKind.CloseThick, SlabKind.Destructive, Side - 44, -12, 56).Node;
        widget._editModeGroup.Add<OpacityGroup>().BlocksHits = false;
        widget._editModeGroup.On = false;
        node.Add<ClickReaction>();
        return node;
    }
}
