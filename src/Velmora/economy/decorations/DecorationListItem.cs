/*
 * Shows one decoration as a cell of the grid, with its picture, a selection frame and a price tag,
 * and draws the dots that count watched videos. Cells are pooled: Refresh fills one from its Data,
 * and Reset clears the pictures before the next use. The content is laid out at a fixed width and
 * scaled to the size that the grid gives it. ShowPicture and AdsText also serve the cart's rows.
 */
using System.Numerics;

namespace Velmora;

/// <summary>A decoration to put on, with its price if the player does not own it.</summary>
public sealed class DecorationListItem : InfiniteListItem<DecorationsManager.Decoration>
{
    [WidgetPool("Store/DecorationListItem", 12)]
    public sealed class Factory : WidgetFactory<DecorationListItem>;

    /// <summary>
    /// The size that the layout in Build is drawn for. The grid takes its proportions from here as
    /// well.
    /// </summary>
    public const float Width = 161,
        Height = 176;

    private static readonly BoxStyle Plain = new()
    {
        Fill = Look.PickerCell,
        Corner = 32,
        Lip = 6,
        LipColor = "#242A6C",
    };
    /// <summary>
    /// Must stay below Plain: static fields are initialised in the order of the text, and this one
    /// copies Plain.
    /// </summary>
    private static readonly BoxStyle Chosen = Styles.Selected(Plain with { Fill = Look.SelectedCell });

    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly VideoUnlockManager _videos = null!;

    private Node _cell = null!;
    private OpacityGroup _selection = null!;
    private Node _decorationParent = null!,
        _backgroundParent = null!;
    private PriceTag _tag = null!;
    private VideoDots _dots = null!;

    /// <summary>
    /// Lasts until the cell is destroyed, and updates the price alone, so the picture is not
    /// created again for each video.
    /// </summary>
    protected override void OnCreate() =>
        _signalBus
            .Subscribe<VideoUnlockProgressSignal>(signal =>
            {
                if (signal.progress.itemKey == Data?.key)
                    ShowPrice(Data);
            })
            .In(UntilDestroyed);

    protected override void OnShow() => OnResize();

    protected override void OnResize()
    {
        // A cell 322 wide gets scale 2 and an inner width of 161. Dividing the height by the same
        // scale makes the scaled content fill the cell exactly.
        var (size, scale) = (Node.Box.CurrentSize, Node.Box.CurrentSize.X / Width);
        (_cell.Scale, _cell.Box.Size) = (new(scale), new(Width, size.Y / scale));
    }

    public override void Refresh()
    {
        if (Data is not { } decoration)
            return;
        ShowPicture(decoration, _decorationParent, _backgroundParent);
        ShowPrice(decoration);
    }

    private void ShowPrice(DecorationsManager.Decoration decoration)
    {
        _tag.Node.On = decoration.IsPurchaseable;
        // An item without recorded progress counts as 0 watched.
        var watched = _videos.GetItemProgress(decoration)?.progress ?? 0;
        var forVideos = decoration.unlockType == UnlockType.video;
        // Dots replace the text once the first video has been watched. With 3 videos needed, 0
        // watched shows "3 Ads", and 1 watched shows three dots with one lit. Count has to be set
        // before Wide is read below, where 3 dots ask for 3 * 26 = 78.
        _dots.Node.On = forVideos && watched > 0;
        (_dots.Count, _dots.Lit) = (decoration.unlockValue, watched);
        if (_dots.Node.On)
            _tag.Clear(MathF.Min(Width, _dots.Wide));
        else if (forVideos)
            _tag.Show(AdsText(decoration.unlockValue));
        else
            _tag.Show(decoration.unlockValue, decoration.unlockType == UnlockType.gems);
    }

    public static string AdsText(int videos) => $"{videos} Ad{(videos >= 2 ? "s" : "")}";

    /// <summary>Shows only the picture of a decoration, in the node for its kind.</summary>
    internal static void ShowPicture(DecorationsManager.Decoration decoration, Node ornament, Node background)
    {
        // Both nodes are emptied because a reused cell may have shown a decoration of the other
        // kind.
        Clear(ornament);
        Clear(background);
        decoration.Create(picture =>
        {
            if (picture == null)
            {
                Log.Error($"Error spawning Decoration for Store! - {decoration.key}");
                return;
            }
            var drawing = picture.storeCellAnchor;
            // The drawing must move out before the rest of the picture is destroyed, or it would
            // go with its parent.
            drawing.SetParent(decoration.category == DecorationCategory.background ? background : ornament, Keep.Local);
            drawing.Box.Stretch();
            picture.transform.Destroy();
        });
    }

    private static void Clear(Node parent)
    {
        // Loops over a copy, since destroying a child can change the list of children.
        foreach (var child in parent.Children.ToArray())
            child.Destroy();
    }

    public override void SetSelected(bool isSelected, bool animate)
    {
        // A fade that is still running would go on to overwrite the alpha set here.
        Tweens.Kill(_selection);
        if (animate)
            _selection.FadeTo(isSelected ? 1 : 0, 0.25f);
        else
            _selection.Alpha = isSelected ? 1 : 0;
    }

    public override void Reset()
    {
        base.Reset();
        Clear(_decorationParent);
        Clear(_backgroundParent);
    }

    [Template("Injected/Widgets/Store/DecorationListItem")]
    private static Node Build()
    {
        var node = new Node("DecorationListItem");
        node.Box.Size = new(Width, Height);
        node.Add<TapArea>();
        var item = node.Add<DecorationListItem>();
        var cell = item._cell = new Node("Cell", node);
        cell.Box.Size = new(Width, Height);
        Card("Card").AddBox(Plain);
        var selection = Card("Selection");
        // The frame lies over the whole card and must not catch taps.
        selection.AddBox(Chosen).Hits = false;
        item._selection = selection.Add<OpacityGroup>();
        item._selection.Alpha = 0;
        item._backgroundParent = Picture("Background", new(133, 110));
        item._backgroundParent.Add<Mask>().Corner = 20;
        item._decorationParent = Picture("Ornament", new(113));
        item._tag = PriceTag.On(Card("Front"));
        item._dots = item._tag.Node.Fill("Dots").Add<VideoDots>();
        return node;

        // The price hangs below it.
        Node Card(string name)
        {
            var card = cell.Fill(name);
            // Leaves 18 free at the bottom of the cell.
            card.Box.InsetMin = new(0, 18);
            return card;
        }

        Node Picture(string name, Vector2 size)
        {
            var picture = new Node(name, cell);
            (picture.Box.Size, picture.Box.Place) = (size, new(0, 19));
            return picture;
        }
    }
}

/// <summary>A dot for every video that an item needs. The watched ones are green.</summary>
public sealed class VideoDots : Graphic
{
    private const float Radius = 8,
        Step = 26;

    private static readonly SkiaSharp.SKPaint Paint = new() { IsAntialias = true };

    public VideoDots() => Hits = false;

    /// <summary>The preferred width.</summary>
    public float Wide => Count * Step;

    public int Count { get; set; }
    public int Lit { get; set; }

    public override void Draw(SkiaSharp.SKCanvas canvas, float width, float height, float alpha)
    {
        // Dots move closer together when the width is short: 7 dots want 182, so in a width of 161
        // the step drops from 26 to 23. The radius is limited to 0.4 of the step, which keeps
        // neighbours from touching.
        var step = MathF.Min(Step, width / Math.Max(1, Count));
        for (var i = 0; i < Count; i++)
        {
            Paint.Color = (i < Lit ? Look.MintLip : Look.CreamLip).ToSkColor(alpha);
            // Centres the row: with 3 dots the offsets are -1, 0 and 1 steps from the middle, with
            // 2 they are -0.5 and 0.5.
            canvas.DrawCircle(width / 2 + (i - (Count - 1) / 2f) * step, height / 2, MathF.Min(Radius, step * 0.4f), Paint);
        }
    }
}
