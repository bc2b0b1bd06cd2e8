using System.Numerics;

namespace Velmora;

/// <summary>A list of games on the discovery screens.</summary>
public abstract class MiniGameSurfacingList : InfiniteList<SurfacingItemInfo, MiniGameSurfacingListItem>
{
    private const float AppearTime = 0.3f,
        AppearApart = 0.025f;

    [Inject]
    protected readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    protected readonly MinigameSurfacingManager _minigameSurfacingManager = null!;

    [Inject]
    protected readonly SignalBus _signalBus = null!;

    private InfiniteLayoutElement? _createGameButtonElement;

    public SurfacingListData? ListData { get; protected set; }

    /// <summary>Remove the games when the list is hidden.</summary>
    protected bool _clearOnDisable = true;

    /// <summary>Placed among the player's own games.</summary>
    protected CreateGameButton _createGameButton = null!;

    // Subclasses create the items from several pools.
    protected override WidgetFactory<MiniGameSurfacingListItem>? GetItemFactory() => null;

    protected override void InitListItem(MiniGameSurfacingListItem listItem, SurfacingItemInfo data)
    {
        if (ListData?.listType == MinigameSurfacingListType.MyCreations)
            listItem.DisableCreatorIcon();
        var (fresh, locked) = (
            data.minigameDetails?.recentlyUnlocked == true ? "new" : "prev",
            _miniGameManager.IsLocked(data.key) ? "locked" : "avail"
        );
        listItem.Node.Name = $"{fresh}_{locked}_0_{data.key}_BT";
        base.InitListItem(listItem, data);
    }

    /// <summary>Animates the games one by one.</summary>
    protected void PlayEntrance()
    {
        var delay = 0f;
        foreach (var item in ListItems ?? [])
        {
            Tweens.Kill(item.Node);
            item.Node.Scale = Vector2.Zero;
            item.Node.ScaleTo(1, AppearTime).Ease(Ease.OutBack).Delay(delay);
            delay += AppearApart;
        }
    }

    /// <summary>Adds the button at this index among the games; -1 for the end. A hidden button takes no room.</summary>
    protected void PlaceCreateButton(bool shown, int index = -1)
    {
        _createGameButton.Node.On = shown;
        if (!shown)
            return;
        Layout.AddChild(_createGameButtonElement ??= new() { Transform = _createGameButton.Node }, index);
        Layout.ForceLayoutCalculations();
        UpdateItemVisibility();
    }

    protected override void OnHide()
    {
        base.OnHide();
        if (_clearOnDisable)
            ClearListData();
    }
}
