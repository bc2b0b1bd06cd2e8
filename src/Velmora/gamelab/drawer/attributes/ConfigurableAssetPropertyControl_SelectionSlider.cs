/*
 * Offers named values as the whole steps of a slider and passes the index of the chosen one to the
 * setter. Setup makes a title and a dot for each value before it calls the inherited Setup,
 * because that leads to InitControlValue, which colours them. A move of the slider also goes
 * through ShowMarkers, so the markers follow the slider's value. Reset destroys them, and the next
 * Setup can bring another number of values.
 */
namespace Velmora;

/// <summary>A slider for a few named values.</summary>
public sealed class ConfigurableAssetPropertyControl_SelectionSlider : ConfigurableAssetPropertyControl<int>
{
    [WidgetPool("GameLab/PropertyControl_SelectionSlider", 1)]
    public sealed class Factory : WidgetFactory<ConfigurableAssetPropertyControl_SelectionSlider>;

    private const float Side = 100,
        MarkerWidth = 150,
        MarkerHeight = 60,
        DotSide = 22;

    private static readonly BoxStyle Passed = new() { Fill = Look.Mint, Corner = DotSide / 2 },
        Ahead = Passed with { Fill = Look.Line };

    [Inject]
    private readonly ISoundManager _soundManager = null!;

    private readonly List<(Label Title, Box Dot)> _markers = [];
    private Slider _slider = null!;
    private Node _markerParent = null!,
        _dots = null!;

    public ConfigurableAssetPropertyControl<int> Setup(
        string label,
        string[] valueTitles,
        ConfigurableMinigameAsset? asset,
        Func<int>? getter,
        Action<int>? setter
    )
    {
        // Setup may follow another Setup without a Reset. Old markers would also shift the indexes
        // used in the loop below.
        ClearMarkers();
        _slider.Max = valueTitles.Length - 1;
        for (var i = 0; i < valueTitles.Length; i++)
        {
            // Spreads the markers evenly over the track: three titles are at 0, 0.5 and 1. A
            // single title goes to the middle, which also avoids a division by zero.
            var place = new System.Numerics.Vector2(valueTitles.Length > 1 ? (float)i / (valueTitles.Length - 1) : 0.5f, 0.5f);
            var title = new Node("Marker", _markerParent);
            title.Box.Pin(place.X, place.Y, pivotToo: false).Size = new(MarkerWidth, MarkerHeight);
            var dot = new Node("Dot", _dots);
            dot.Box.Pin(place.X, place.Y, pivotToo: false).Size = new(DotSide);
            var text = title.Write(valueTitles[i], TextStyle.BigNumber, Align.Middle);
            text.Wrap = false;
            _markers.Add((text, dot.AddBox(Ahead)));
            // The dots lie on the track and must leave the touches to the slider.
            _markers[i].Dot.Hits = false;
        }
        return Setup(label, asset, getter, setter);
    }

    protected override void OnCreate() =>
        _slider.Changed += value =>
        {
            ShowMarkers();
            _soundManager.PlayOneShot("bubble");
            _setter?.Invoke((int)value);
        };

    protected override void InitControlValue()
    {
        // Without a getter the slider keeps its value, but the markers still have to be coloured
        // to match it.
        if (_getter != null)
            _slider.SetSilently(_getter());
        ShowMarkers();
    }

    private void ShowMarkers()
    {
        // Up to four characters give size 42, longer titles 34, and the chosen title gets 8 more.
        // With index 1 of four values, dots 0 and 1 are shown as passed, 2 and 3 as ahead.
        var chosen = (int)_slider.Value;
        for (var i = 0; i < _markers.Count; i++)
        {
            var (title, dot) = _markers[i];
            title.Color = i == chosen ? Look.Gold : Look.VioletText;
            // Smaller for long names, so that they don't touch each other.
            title.Size = (title.Text.Length > 4 ? 34 : 42) + (i == chosen ? 8 : 0);
            dot.Style = i <= chosen ? Passed : Ahead;
        }
    }

    private void ClearMarkers()
    {
        foreach (var (title, dot) in _markers)
        {
            title.Node.Destroy();
            dot.Node.Destroy();
        }
        // The list must not keep destroyed labels, since ShowMarkers goes through it at the next
        // change.
        _markers.Clear();
    }

    public override void Reset()
    {
        ClearMarkers();
        base.Reset();
    }

    [Template("Injected/Widgets/GameLab/PropertyControl_SelectionSlider")]
    private static Node Build()
    {
        var node = PropertyRow.Template("Steps");
        var control = node.Add<ConfigurableAssetPropertyControl_SelectionSlider>();
        const float width = Look.Width - 2 * Side;
        control._markerParent = node.Put("Markers", Side, 50, width, MarkerHeight);
        var slider = control._slider = node.AddSlider(Side, 126, width, 0, 1, 0, tellsValue: false);
        // The handle stops at whole numbers, so the value can be used as an index.
        slider.WholeNumbers = true;
        var track = slider.Fill!.Parent!;
        control._dots = track.Fill("Dots");
        // Behind the handle.
        control._dots.Index = 1;
        // The names above the slider can be tapped too.
        slider.Node.At(Side, 40, width, 180);
        // Placed after the slider node has grown to 180, so that the track remains a thin line
        // below the titles.
        track.At(0, 111, width, 14);
        return node;
    }
}
