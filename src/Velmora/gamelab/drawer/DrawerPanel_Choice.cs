namespace Velmora;

/// <summary>One of a few looks for a part of the level: shows the present one and tells when another is taken.</summary>
/// <typeparam name="TRecord">What the level stores about that part.</typeparam>
public abstract class DrawerPanel_Choice<TPreset, TRecord> : DrawerPanel
    where TPreset : ConfigurableMinigameAssetPreset
    where TRecord : class
{
    /// <summary>For looks of which there are few: each is seen well. The tall ones stand in one row and fill the drawer.</summary>
    protected const float LargeCard = DrawerLists.HeightOfFew,
        TallCard = 556;

    private AssetPresetList _list = null!;
    private TRecord? _record;
    private Action<TRecord>? _onUpdated;

    protected abstract IReadOnlyList<TPreset> Presets { get; }

    protected virtual float CardHeight => LargeCard;

    /// <summary>The look that the level has; none for one that is not among them.</summary>
    protected abstract TPreset? Find(TRecord record);

    /// <summary>The level's record with another look.</summary>
    protected abstract TRecord Take(TPreset preset, TRecord record);

    public void Setup(TRecord record, Action<TRecord> onUpdated) => (_record, _onUpdated) = (record, onUpdated);

    protected internal override void Build()
    {
        _list = Node.AddCards(8);
        if (CardHeight <= DrawerLists.CardHeight)
            return;
        var grid = (InfiniteGridLayoutGroup)_list.Layout;
        grid.cellSize = new(grid.cellSize.X, CardHeight);
        // A low drawer has no room for them.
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
