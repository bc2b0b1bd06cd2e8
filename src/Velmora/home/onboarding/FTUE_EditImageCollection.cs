using Material.Icons;

namespace Velmora;

/// <summary>Explains once how to edit the player's first own set of pictures.</summary>
public sealed class FTUE_EditImageCollection : BaseConditionalOverlay
{
    private const string Seen = "FTUE_EditImageCollection";
    private const float Width = 440,
        Height = 118;

    // Space above the list for the bubble, so that it covers no pictures.
    private const int Room = 146;

    [Inject]
    private readonly PlayerAssetLibraryManager _library = null!;

    private ModImageCollectionList _list = null!;
    private Node _contentGroup = null!,
        _point = null!;
    private bool _hasRoom;

    public override bool shouldShow => VelmoraPrefs.Store.GetInt(Seen) == 0 && _library.PlayerImageCollectionAssets.Any();

    // A question to the player is more important than this hint.
    protected override void OnShow() => _signalBus.Subscribe<QueryAlertSignal>(_ => Hide()).In(UntilHidden);

    protected override void PresentOverlay()
    {
        base.PresentOverlay();
        if (_list.FirstOwn is not { } own)
        {
            Hide();
            return;
        }
        _list.ScrollRect!.Position = new(1, 1);
        _list.ScrollRect.Enabled = false;
        MakeRoom(true);
        // Align the bubble with the right edge of the set, if the page is wide enough.
        var set = own.Box.Area;
        var corner = Node.ToLocal(own.ToWorld(new(set.Right, set.Top)));
        var left = MathF.Max(corner.X - Width, Node.Box.Area.X + Look.Margin);
        _contentGroup.Position = new(left + Width / 2, corner.Y + Room - 12 - Height / 2);
        _point.Position = new(corner.X - set.Width / 2 - _contentGroup.Position.X, _point.Position.Y);
        FocusElement(own, 1);
        VelmoraPrefs.Store.Set(Seen, 1);
    }

    protected override void Reset()
    {
        base.Reset();
        if (_list.ScrollRect is { } scroll)
            scroll.Enabled = true;
        MakeRoom(false);
    }

    private void MakeRoom(bool wanted)
    {
        if (_hasRoom == wanted)
            return;
        _hasRoom = wanted;
        _list.MakeRoomAbove(wanted ? Room : -Room);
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
        // The bubble's pointer is a rotated square, with only its lower half visible.
        step._point = bubble.Put("Point", 0, Height - 34, 40, 40);
        step._point.AddBox(new BoxStyle { Fill = Styles.Paper.LipColor, Corner = 6 });
        step._point.Angle = 45;
        bubble.Fill("Paper").AddBox(Styles.Paper with { Corner = 28, Lip = 8 });
        bubble.Text("Your own pictures!", TextStyle.Strong.At(26), 24, 16, 320, 36).Tone(Look.Ink).OneLine();
        bubble.Text("Choose them, then tap the pencil to change them.", TextStyle.Label.At(20), 24, 50, 330, 54).Tone(Look.Ink).FromTop();
        bubble.AddIconButton(MaterialIconKind.Close, ButtonKind.Secondary, Width - 76, 20, 56).Clicked += step.Hide;
        node.On = false;
        return step;
    }
}
