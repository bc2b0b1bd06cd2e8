/*
 * Two covers for a picker entry, each a pooled widget whose static Build makes the node and its
 * parts. The lock cover gets its content through Price, which needs the tag that Build stores; the
 * excluded cover is complete once built and takes no data.
 */
namespace Velmora;

/// <summary>Covers an entry that must be bought, and shows its price.</summary>
public sealed class ModListItem_LockAddon : AbstractInjectableWidget
{
    [WidgetPool("ModPanel/LockAddon")]
    public sealed class Factory : WidgetFactory<ModListItem_LockAddon>;

    private PriceTag _tag = null!;

    public GameAssetStoreItem Price
    {
        // The flag is true for gems only; every other unlock type gives false.
        set => _tag.Show(value.unlockValue, value.unlockType == UnlockType.gems);
    }

    /// <summary>
    /// Clears nothing, so Price must be set again when the cover is reused for another entry.
    /// </summary>
    public override void Reset() { }

    [Template("Injected/Widgets/ModPanel/LockAddon")]
    private static Node Build()
    {
        var node = new Node("LockAddon");
        var addon = node.Add<ModListItem_LockAddon>();
        addon._tag = PriceTag.On(node);
        return node;
    }
}

/// <summary>Covers an entry that is already used in another list of the group.</summary>
public sealed class ListItemAddon_Excluded : AbstractInjectableWidget
{
    [WidgetPool("ModPanel/ExcludedAddon")]
    public sealed class Factory : WidgetFactory<ListItemAddon_Excluded>;

    public override void Reset() { }

    [Template("Injected/Widgets/ModPanel/ExcludedAddon")]
    private static Node Build()
    {
        var node = new Node("ExcludedAddon");
        var addon = node.Add<ListItemAddon_Excluded>();
        // At 0.72 opacity, the entry still shows faintly through the fill.
        node.AddBox(new BoxStyle { Fill = Look.Night9.WithAlpha(0.72f), Corner = PickerCell.Corner }).Hits = false;
        // Anchors from 0.27 to 0.73 centre the sign on 46% of the cover's width and height.
        var sign = node.Fill("Sign").Add<Glyph>();
        (sign.Node.Box.AnchorMin, sign.Node.Box.AnchorMax) = (new(0.27f), new(0.73f));
        (sign.Kind, sign.Color, sign.Hits) = (Material.Icons.MaterialIconKind.Cancel, Look.Mist, false);
        return addon.Node;
    }
}
