namespace Velmora;

/// <summary>Shows a collection by its first thing.</summary>
public class AssetCollectionListItem : PickerItem<string>
{
    [WidgetPool("ModPanel/AssetCollectionListItem", 10)]
    public sealed class Factory : WidgetFactory<AssetCollectionListItem>;

    [Inject]
    private readonly PlayerAssetLibraryManager _playerAssetLibraryManager = null!;

    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    private readonly List<(AssetSlot Slot, ConfigurableMinigameAssetInfo? Info)> _shown = [];
    private string? _customTemplateKey;

    /// <summary>The datum is the id of one of the player's collections.</summary>
    public void SetAsCustom(string templateKey) => _customTemplateKey = templateKey;

    public override void Refresh()
    {
        var infos = GetCollectionInfos(Data!, _shown.Count);
        if (infos.Count == 0)
            Log.Error("Could not find any asset infos for collection");
        for (var i = 0; i < _shown.Count; i++)
        {
            var (slot, before) = _shown[i];
            var info = infos.ElementAtOrDefault(i);
            slot.Node.On = info != null;
            if (info == null ? before == null : info.EqualsKeyAndInfo(before))
                continue;
            _shown[i] = (slot, info);
            if (info == null)
                slot.Clear();
            else
                _ = slot.Show(_assetManager, info);
        }
    }

    private List<ConfigurableMinigameAssetInfo> GetCollectionInfos(string datum, int count)
    {
        if (_customTemplateKey == null)
            return [.. _assetManager.Infos(new() { assetKey = datum }).Take(count)];
        var own = _playerAssetLibraryManager.PlayerImageCollectionAssets.FirstOrDefault(known => known.id == datum);
        if (own == null)
            Log.Error($"Could not find collection with id {datum}");
        if (own is not { size: > 0 })
            return [];
        return [.. _assetManager.Infos(new() { assetKey = _customTemplateKey, fileNames = own.fileNames }).Take(count)];
    }

    public override void Reset()
    {
        for (var i = 0; i < _shown.Count; i++)
        {
            _shown[i].Slot.Clear();
            _shown[i] = (_shown[i].Slot, null);
        }
        _customTemplateKey = null;
        base.Reset();
    }

    [Template("Injected/Widgets/ModPanel/AssetCollectionListItem")]
    private static Node Build()
    {
        var node = InCell<AssetCollectionListItem>(6, out var item, out var face);
        face.Add<OpacityGroup>().BlocksHits = false;
        var place = face.Fill("Thing");
        place.Add<FitAspect>();
        item._shown.Add((place.Add<AssetSlot>(), null));
        return node;
    }

    /// <param name="side">Of each thing.</param>
    protected static Node BuildRow<T>(int count, float side)
        where T : AssetCollectionListItem, new()
    {
        var node = InCell<T>(8, out var item, out var face);
        face.Add<OpacityGroup>().BlocksHits = false;
        var row = face.Add<Row>();
        (row.Align, row.Spacing) = (Corner.Middle, 2);
        for (var i = 0; i < count; i++)
        {
            var place = new Node("Thing", face);
            place.Box.Size = new(side);
            item._shown.Add((place.Add<AssetSlot>(), null));
        }
        return node;
    }
}

/// <summary>Shows a collection by its first three things.</summary>
public sealed class AssetCollectionListItem_Floating : AssetCollectionListItem
{
    [WidgetPool("ModPanel/AssetCollectionListItem_Floating", 10)]
    public new sealed class Factory : WidgetFactory<AssetCollectionListItem>;

    [Template("Injected/Widgets/ModPanel/AssetCollectionListItem_Floating")]
    private static Node Build() => BuildRow<AssetCollectionListItem_Floating>(3, 68);
}
