using System.Numerics;

namespace Velmora;

/// <summary>A list of games from the discovery.</summary>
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

    /// <summary>Gives the games up while the list is hidden.</summary>
    protected bool _clearOnDisable = true;

    /// <summary>Stands among the player's own games.</summary>
    protected CreateGameButton _createGameButton = null!;

    // The items come from pools of their own kinds.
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

    /// <summary>The games come in one after the other.</summary>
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

    /// <summary>Takes a place among the games; one that is hidden takes none.</summary>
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
