namespace Velmora;

/// <summary>A decoration to put on, with its price while it is not the player's.</summary>
public sealed class DecorationListItem : InfiniteListItem<DecorationsManager.Decoration>
{
    [WidgetPool("Store/DecorationListItem", 12)]
    public sealed class Factory : WidgetFactory<DecorationListItem>;

    public const float Width = 161,
        Height = 176;

    private static readonly BoxStyle Plain = new()
    {
        Fill = Look.PickerCell,
        Corner = 32,
        Lip = 6,
        LipColor = "#242A6C",
    };
    private static readonly BoxStyle Chosen = Styles.Selected(Plain with { Fill = Look.SelectedCell });

    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly VideoUnlockManager _videos = null!;

    private OpacityGroup _selection = null!;
    private Node _decorationParent = null!,
        _backgroundParent = null!,
        _tag = null!;
    private SpritePicture _currency = null!;
    private Label _price = null!,
        _ads = null!;
    private VideoDots _dots = null!;

    protected override void OnCreate() =>
        _signalBus
            .Subscribe<VideoUnlockProgressSignal>(signal =>
            {
                if (signal.progress.itemKey == Data?.key)
                    ShowPrice(Data);
            })
            .In(UntilDestroyed);

    public override void Refresh()
    {
        if (Data is not { } decoration)
            return;
        ShowPicture(decoration, _decorationParent, _backgroundParent);
        ShowPrice(decoration);
    }

    private void ShowPrice(DecorationsManager.Decoration decoration)
    {
        _tag.On = decoration.IsPurchaseable;
        var forVideos = decoration.unlockType == DecorationsManager.UnlockType.video;
        var watched = _videos.GetItemProgress(decoration)?.progress ?? 0;
        _currency.Node.On = _price.Node.On = !forVideos;
        _dots.Node.On = forVideos && watched > 0;
        _ads.Node.On = forVideos && watched == 0;
        _currency.Key = decoration.unlockType == DecorationsManager.UnlockType.coins ? "icons/coin-1" : "icons/gem-1";
        _price.Text = $"{decoration.unlockValue:N0}";
        _ads.Text = AdsText(decoration.unlockValue);
        (_dots.Count, _dots.Lit) = (decoration.unlockValue, watched);
    }

    public static string AdsText(int videos) => $"{videos} Ad{(videos >= 2 ? "s" : "")}";

    /// <summary>Only the drawing of a decoration, in the place for its kind.</summary>
    internal static void ShowPicture(DecorationsManager.Decoration decoration, Node ornament, Node background)
    {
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
            drawing.SetParent(decoration.category == DecorationCategory.background ? background : ornament, Keep.Local);
            drawing.Box.Stretch();
            picture.transform.Destroy();
        });
    }

    private static void Clear(Node parent)
    {
        foreach (var child in parent.Children.ToArray())
            child.Destroy();
    }

    public override void SetSelected(bool isSelected, bool animate)
    {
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
        node.Put("Card", 0, 0, Width, 158).Dress(Plain);
        var selection = node.Put("Selection", 0, 0, Width, 158);
        selection.Dress(Chosen).Hits = false;
        item._selection = selection.Add<OpacityGroup>();
        item._selection.Alpha = 0;
        item._backgroundParent = node.Put("Background", 14, 14, 133, 110);
        item._backgroundParent.Add<Mask>().Corner = 20;
        item._decorationParent = node.Put("Ornament", 24, 12, 113, 113);
        var tag = item._tag = node.Put("Price", 24, 132, 113, 44);
        tag.Dress(
            new BoxStyle
            {
                Fill = Look.Cream,
                Corner = 14,
                Shadow = Styles.SlabShadow,
            }
        ).Hits = false;
        item._currency = tag.Sprite("icons/coin-1", 10, 5, 34, 34);
        item._price = tag.Text("", TextStyle.SmallButton, 44, 0, 64, 44, Align.Middle).Tone(Look.Ink).OneLine().Shrink(18);
        item._ads = tag.Text("", TextStyle.SmallButton, 0, 0, 113, 44, Align.Middle).Tone(Look.Ink);
        item._dots = tag.Fill("Dots").Add<VideoDots>();
        return node;
    }
}

/// <summary>A dot for every video that something takes, those watched in green.</summary>
public sealed class VideoDots : Graphic
{
    private const float Radius = 8,
        Step = 26;

    private static readonly SkiaSharp.SKPaint Paint = new() { IsAntialias = true };

    public VideoDots() => Hits = false;

    public int Count { get; set; }
    public int Lit { get; set; }

    public override void Draw(SkiaSharp.SKCanvas canvas, float width, float height, float alpha)
    {
        var step = MathF.Min(Step, width / Math.Max(1, Count));
        for (var i = 0; i < Count; i++)
        {
            Paint.Color = (i < Lit ? Look.MintLip : Look.CreamLip).ToSkColor(alpha);
            canvas.DrawCircle(width / 2 + (i - (Count - 1) / 2f) * step, height / 2, MathF.Min(Radius, step * 0.4f), Paint);
        }
    }
}
