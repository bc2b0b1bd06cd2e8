/*
 * Shows a still flock that follows the chosen options. Build lays out the gradient, the background
 * picture and nine sheep with fixed texts, and keeps the slots for the shapes in _shapePreviews.
 * ProcessConfig then compares the new config with the infos shown last and reloads only what has
 * changed, so the fields that Build sets must be in place before it runs.
 */
namespace Velmora;

/// <summary>Preview of the options: a flock with the chosen shape and background.</summary>
public sealed class ModPreview_Counting : ConfigurableMinigameAsset<ModPreview_Counting.Config>
{
    private const int Columns = 3,
        Rows = 3;

    private static readonly BoxStyle Tag = new()
    {
        Fill = Look.Gold,
        Lip = 5,
        LipColor = Look.GoldLip,
        Corner = 26,
    };

    public sealed class Config : MinigameAssetConfig, MG_Counting.IModData
    {
        // A new object for each configuration, because reading a stored one changes it.
        public ConfigurableMinigameAssetInfo shapeInfo { get; set; } = new MG_Counting.CountingConfig().shapeInfo;
        public ConfigurableMinigameAssetInfo? backgroundInfo { get; set; }
        public Gradient gradient { get; set; } = new MG_Counting.CountingConfig().gradient;
        public int numSelection { get; set; }
    }

    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    private readonly List<AssetSlot> _shapePreviews = [];
    private ConfigurableMinigameAssetInfo? _currentShapeInfo,
        _currentBackgroundInfo;
    private BoardGround _gradient = null!;
    private AssetSlot _backgroundPreview = null!;

    public override async Task ProcessConfig()
    {
        _gradient.Gradient = config!.gradient;
        var changes = new List<Task>();
        // With no current background the comparison gives null, so this also runs on the first
        // call, and a missing background clears the slot.
        if (_currentBackgroundInfo?.EqualsKeyAndInfo(config.backgroundInfo) != true)
        {
            _currentBackgroundInfo = config.backgroundInfo;
            if (_currentBackgroundInfo == null)
                _backgroundPreview.Clear();
            else
                changes.Add(_backgroundPreview.Show(_assetManager, _currentBackgroundInfo));
        }
        // Called on the new info because _currentShapeInfo is null until the first call.
        if (!config.shapeInfo.EqualsKeyAndInfo(_currentShapeInfo))
        {
            _currentShapeInfo = config.shapeInfo;
            // AddRange runs the query at once, so the loads of all sheep start here and are
            // awaited together with that of the background.
            changes.AddRange(_shapePreviews.Select(sheep => sheep.Show(_assetManager, _currentShapeInfo)));
        }
        await Task.WhenAll(changes);
        await base.ProcessConfig();
    }

    [Template("ModPreview_Counting")]
    private static Node Build()
    {
        var node = GameBoard.New("Preview", out var ground);
        var group = node.Get<OpacityGroup>()!;
        (group.Interactable, group.BlocksHits) = (false, false);
        var preview = node.Add<ModPreview_Counting>();
        preview._gradient = ground;
        preview._backgroundPreview = ground.Node.Fill("Picture").Add<AssetSlot>();
        var flock = node.Fill("Flock", 22);
        // Leaves room for the awning at the upper edge.
        flock.Box.InsetMax = new(-22, -46);
        // Fills the rows from left to right: "4+3" at place 5 goes to column 2, row 1. The number
        // of texts must match Columns times Rows, or cells stay empty or sheep land outside the
        // flock.
        foreach (var (place, text) in new[] { "3", "1+5", "8", "2", "9", "4+3", "1", "5", "4" }.Index())
            preview._shapePreviews.Add(AddSheep(flock, place % Columns, place / Columns, text));
        return node;
    }

    private static AssetSlot AddSheep(Node flock, int column, int row, string text)
    {
        var sheep = new Node("Sheep", flock);
        // Anchors count from the bottom but rows from the top, hence the 1 minus. Row 0 spans 2/3
        // to 1 of the height, row 2 spans 0 to 1/3.
        sheep.Box.AnchorMin = new((float)column / Columns, 1 - (row + 1f) / Rows);
        sheep.Box.AnchorMax = new((column + 1f) / Columns, 1 - (float)row / Rows);
        sheep.Box.InsetMin = sheep.Box.InsetMax = default;
        var shape = sheep.Fill("Shape");
        (shape.Box.InsetMin, shape.Box.InsetMax) = (new(0, 18), new(0, 6));
        var tag = new Node("Number", sheep);
        // Sums need the wider tag.
        tag.Box.Pin(0.5f, 0).Size = new(text.Length > 1 ? 98 : 56, 52);
        tag.Box.Place = new(0, 8);
        tag.AddBox(Tag);
        var words = tag.Fill("Text");
        words.Box.InsetMin = new(0, 5);
        words.Write(text, TextStyle.Head.At(32), Align.Middle).Tone(Look.Ink).Wrap = false;
        return shape.Add<AssetSlot>();
    }
}
