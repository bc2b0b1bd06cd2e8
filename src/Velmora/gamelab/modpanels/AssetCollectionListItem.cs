/*
 * Draws a picker entry for a collection by showing its first objects, one in the plain cell and
 * three in the fan. The build methods decide how many slots there are, and Refresh fills however
 * many it finds in _shown. An entry counts as stock unless SetAsCustom was called, which must
 * happen before Refresh because the template key decides where the objects are looked up. Reset
 * undoes that choice, so a reused item starts as stock again.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Shows the first object of a collection.</summary>
public class AssetCollectionListItem : PickerItem<string>
{
    [WidgetPool("ModPanel/AssetCollectionListItem", 10)]
    public sealed class Factory : WidgetFactory<AssetCollectionListItem>;

    [Inject]
    private readonly PlayerAssetLibraryManager _playerAssetLibraryManager = null!;

    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    /// <summary>
    /// Slots in the order of the collection's objects, each with the info it was last asked to
    /// show, or null when it is empty.
    /// </summary>
    private readonly List<(AssetSlot Slot, ConfigurableMinigameAssetInfo? Info)> _shown = [];
    private string? _customTemplateKey;

    /// <summary>The entry is the id of one of the player's collections.</summary>
    public void SetAsCustom(string templateKey) => _customTemplateKey = templateKey;

    public override void Refresh()
    {
        var infos = GetCollectionInfos(Data!, _shown.Count);
        if (infos.Count == 0)
            Log.Error("Could not find any asset infos for collection");
        // Goes through the slots and not the infos, so that surplus slots are switched off. If a
        // fan showing A, B, C is refreshed with A, D, the first slot stays untouched, the second
        // loads D and the third is hidden and cleared.
        for (var i = 0; i < _shown.Count; i++)
        {
            var (slot, before) = _shown[i];
            var info = infos.ElementAtOrDefault(i);
            slot.Node.On = info != null;
            if (info == null ? before == null : info.EqualsKeyAndInfo(before))
                continue;
            // Noted before the slot has finished loading, so another Refresh with the same object
            // does not start the load again.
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
        // Covers both an unknown id and a collection without pictures. Refresh then gets an empty
        // list and hides every slot.
        if (own is not { size: > 0 })
            return [];
        return [.. _assetManager.Infos(new() { assetKey = _customTemplateKey, fileNames = own.fileNames }).Take(count)];
    }

    public override void Reset()
    {
        for (var i = 0; i < _shown.Count; i++)
        {
            // The remembered info has to go together with the picture. If it stayed, Refresh would
            // take the emptied slot for up to date and skip it. The pair is a value, so it is
            // written back to the list as a whole.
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

    /// <summary>Builds a cell with the first object in front of two others.</summary>
    protected static Node BuildFan<T>()
        where T : AssetCollectionListItem, new()
    {
        var node = InCell<T>(8, out var item, out var face);
        face.Add<OpacityGroup>().BlocksHits = false;
        // The two at the back are tilted and added first. The front one spans 0.22 to 0.78 of the
        // width and overlaps each of them by 0.24.
        Add(new(0, 0.2f), new(0.46f, 0.98f), 8);
        Add(new(0.54f, 0.2f), new(1, 0.98f), -8);
        Add(new(0.22f, 0), new(0.78f, 0.8f), 0);
        // The front slot was added last so that it is drawn on top, but the first object belongs
        // there. After the reversal the order is front, right, left, and a collection with one
        // object shows just the front slot.
        item._shown.Reverse();
        return node;

        void Add(Vector2 from, Vector2 to, float angle)
        {
            var place = face.Fill("Place");
            (place.Box.AnchorMin, place.Box.AnchorMax) = (from, to);
            var thing = place.Fill("Thing");
            thing.Add<FitAspect>();
            thing.Angle = angle;
            item._shown.Add((thing.Add<AssetSlot>(), null));
        }
    }
}

/// <summary>Shows the first three objects of a collection.</summary>
public sealed class AssetCollectionListItem_Floating : AssetCollectionListItem
{
    /// <summary>
    /// Typed to the base item, so that a list can return this factory or the plain one from the
    /// same method, while the pool stays separate.
    /// </summary>
    [WidgetPool("ModPanel/AssetCollectionListItem_Floating", 10)]
    public new sealed class Factory : WidgetFactory<AssetCollectionListItem>;

    [Template("Injected/Widgets/ModPanel/AssetCollectionListItem_Floating")]
    private static Node Build() => BuildFan<AssetCollectionListItem_Floating>();
}
