using Material.Icons;

namespace Velmora;

/// <summary>The player's first own set of pictures stands among the others: once, words say how it is changed.</summary>
public sealed class FTUE_EditImageCollection : BaseConditionalOverlay
{
    private const string Seen = "FTUE_EditImageCollection";
    private const float Width = 440,
        Height = 118;

    [Inject]
    private readonly PlayerAssetLibraryManager _library = null!;

    private ModImageCollectionList _list = null!;
    private Node _contentGroup = null!;

    public override bool shouldShow => VelmoraPrefs.Store.GetInt(Seen) == 0 && _library.PlayerImageCollectionAssets.Any();

    // A question goes first.
    protected override void OnShow() => _signalBus.Subscribe<QueryAlertSignal>(_ => Hide()).In(UntilHidden);

    protected override void PresentOverlay()
    {
        base.PresentOverlay();
        if (_list.ListItems is not [var own, ..])
        {
            Hide();
            return;
        }
        _list.ScrollRect!.Position = new(1, 1);
        _list.ScrollRect.Enabled = false;
        // Its corner lies under the set.
        var set = own.Node.Box.Area;
        var corner = Node.ToLocal(own.Node.ToWorld(new(set.Center.X + 40, set.Y - 12)));
        var right = Node.Box.Area.Right - 16 - Width / 2;
        _contentGroup.Position = new(MathF.Min(corner.X + Width / 2, right), corner.Y - Height / 2);
        FocusElement(own.Node, 1);
        VelmoraPrefs.Store.Set(Seen, 1);
    }

    protected override void Reset()
    {
        base.Reset();
        if (_list.ScrollRect is { } scroll)
            scroll.Enabled = true;
    }

    public void Hide() => Node.On = false;

    public static FTUE_EditImageCollection On(ModImageCollectionList list)
    {
        var node = list.Node.Fill("Edit");
        node.Add<CanvasLayer>().Order = 4;
        var step = node.Add<FTUE_EditImageCollection>();
        step._list = list;
        var bubble = step._contentGroup = new Node("Bubble", node);
        bubble.Box.Size = new(Width, Height);
        bubble.Dress(Styles.Paper with { Corner = 28, Lip = 8 });
        bubble.Text("Your own pictures!", TextStyle.Strong.At(26), 24, 16, 320, 36).Tone(Look.Ink).OneLine();
        bubble.Text("Choose them, then tap the pencil to change them.", TextStyle.Label.At(20), 24, 50, 330, 54).Tone(Look.Ink).FromTop();
        bubble.AddIconSlab(MaterialIconKind.Close, SlabKind.Secondary, Width - 76, 20, 56).Clicked += step.Hide;
        node.On = false;
        return step;
    }
}
