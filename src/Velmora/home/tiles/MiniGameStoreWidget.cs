namespace Velmora;

/// <summary>The tile of a game whose record is already loaded. Used on profiles, in results and in grids.</summary>
public sealed class MiniGameStoreWidget : InfiniteListItem<MinigameDetails>
{
    [WidgetPool("Minigame/MiniGameStoreWidget", 32)]
    public sealed class Factory : WidgetFactory<MiniGameStoreWidget>;

    private MiniGameWidget _miniGameWidget = null!;

    public MinigameDetails? _gameConfig => Data;

    public Rgba TitleColor
    {
        get => _miniGameWidget.TitleColor;
        set => _miniGameWidget.TitleColor = value;
    }

    /// <summary>Builds a tile without text, as a part of another widget. It does not come from a pool.</summary>
    public static MiniGameStoreWidget On(Node node)
    {
        var widget = node.Add<MiniGameStoreWidget>();
        widget._miniGameWidget = MiniGameWidget.On<MiniGameWidget>(node.Fill("Tile"), node.Box.Size.X, words: false);
        return widget;
    }

    public void SetEditMode(bool isEditMode) => _miniGameWidget.Removable = isEditMode;

    /// <summary>Hides the maker until the next reset. Call it before setting the game.</summary>
    public void DisableCreatorIcon() => _miniGameWidget.ShowMaker = false;

    public override void Refresh() => _miniGameWidget.ShowGame(Data);

    public override void Reset()
    {
        _miniGameWidget.ResetAll();
        base.Reset();
    }

    [Template("Injected/Widgets/Minigame/MiniGameStoreWidget")]
    private static Node Build()
    {
        const float side = MiniGameSurfacingListItem_Default.RowSide;
        var node = MiniGameWidget.BuildButton(tile => MiniGameWidget.On<MiniGameWidget>(tile, side), MiniGameWidget.SizeOf(side));
        node.Add<MiniGameStoreWidget>()._miniGameWidget = node.FindChild<MiniGameWidget>(true)!;
        return node;
    }
}
