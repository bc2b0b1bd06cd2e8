namespace Velmora;

/// <summary>Lies over an entry that the player would have to buy, and says for how much.</summary>
public sealed class ModListItem_LockAddon : AbstractInjectableWidget
{
    private const float Height = 36,
        CoinSide = 28,
        Gap = 4,
        Side = 9;

    [WidgetPool("ModPanel/LockAddon")]
    public sealed class Factory : WidgetFactory<ModListItem_LockAddon>;

    private static readonly BoxStyle Tag = new()
    {
        Fill = Look.Cream,
        Corner = 10,
        Shadow = Styles.SlabShadow,
    };

    private Node _tag = null!;
    private Label _amount = null!;
    private SpritePicture _coin = null!;

    public GameAssetStoreItem Price
    {
        set
        {
            _coin.Key = value.unlockType == UnlockType.gems ? "icons/gem-1" : "icons/coin-1";
            _amount.Text = value.unlockValue.ToString("N0", System.Globalization.CultureInfo.InvariantCulture);
            _tag.Box.Width = MathF.Ceiling(_amount.Measure().X) + CoinSide + Gap + 2 * Side;
        }
    }

    public override void Reset() { }

    [Template("Injected/Widgets/ModPanel/LockAddon")]
    private static Node Build()
    {
        var node = new Node("LockAddon");
        var addon = node.Add<ModListItem_LockAddon>();
        addon._tag = new Node("Price", node);
        addon._tag.Box.Pin(0.5f, 0, pivotToo: false).Size = new(80, Height);
        addon._tag.Box.Place = new(0, 6);
        addon._tag.Dress(Tag).Hits = false;
        addon._coin = addon._tag.Sprite("icons/coin-1", Side, (Height - CoinSide) / 2, CoinSide, CoinSide);
        var amount = addon._tag.Fill("Amount");
        (amount.Box.InsetMin, amount.Box.InsetMax) = (new(Side + CoinSide + Gap, 0), new(-Side, 0));
        addon._amount = amount.Write("", TextStyle.Name.At(24)).Tone(Look.Ink);
        addon._amount.Wrap = false;
        return node;
    }
}

/// <summary>Lies over an entry that a neighbouring list uses already.</summary>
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
        node.Dress(new BoxStyle { Fill = Look.Night9.WithAlpha(0.72f), Corner = PickerCell.Corner }).Hits = false;
        var sign = node.Fill("Sign", 34).Add<Glyph>();
        (sign.Kind, sign.Color, sign.Hits) = (Material.Icons.MaterialIconKind.Cancel, Look.Mist, false);
        return addon.Node;
    }
}
