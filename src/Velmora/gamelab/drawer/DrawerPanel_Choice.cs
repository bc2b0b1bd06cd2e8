namespace Velmora;

/// <summary>A panel with a few looks for one part of the level. It marks the current look.</summary>
/// <typeparam name="TRecord">The data that the level stores for that part.</typeparam>
public abstract class DrawerPanel_Choice<TPreset, TRecord> : DrawerPanel
    where TPreset : ConfigurableMinigameAssetPreset
    where TRecord : class
{
    /// <summary>Heights of the cards for panels with only a few looks. Tall cards are in one row that fills the drawer.</summary>
    protected const float LargeCard = DrawerLists.HeightOfFew,
        TallCard = 556;

    private AssetPresetList _list = null!;
    private TRecord? _record;
    private Action<TRecord>? _onUpdated;

    protected abstract IReadOnlyList<TPreset> Presets { get; }

    protected virtual float CardHeight => LargeCard;

    /// <summary>The current look; null if it is not on the panel.</summary>
    protected abstract TPreset? Find(TRecord record);

    /// <summary>The level's data, changed to another look.</summary>
    protected abstract TRecord Take(TPreset preset, TRecord record);

    public void Setup(TRecord record, Action<TRecord> onUpdated) => (_record, _onUpdated) = (record, onUpdated);

    protected internal override void Build()
    {
        _list = Node.AddCards(8);
        if (CardHeight <= DrawerLists.CardHeight)
            return;
        var grid = (InfiniteGridLayoutGroup)_list.Layout;
        grid.cellSize = new(grid.cellSize.X, CardHeight);
        // The large cards need more space than a small drawer has.
        _supportedDrawerModes.Remove(GameLabDrawer.DrawerMode.Small);
    }

    protected override void OnActivate()
    {
        if (_record == null)
            return;
        var current = Find(_record);
        _list.Offer(
            Presets,
            preset => preset == current,
            preset =>
            {
                _record = Take(preset, _record);
                _onUpdated?.Invoke(_record);
            }
        );
    }
}
