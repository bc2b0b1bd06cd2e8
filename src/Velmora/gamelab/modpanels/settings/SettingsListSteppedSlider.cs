/*
 * Lets the player pick one of several values by dragging a slider whose steps are indexes into the
 * option array. Setup stores the options, sets the range and places a label under each step. Each
 * change of the slider then recolours the labels and reports the value of the option at that step,
 * not the step itself.
 */
namespace Velmora;

/// <summary>A slider for values in a sequence, such as a number of laps. It stops only at these values.</summary>
public sealed class SettingsListSteppedSlider : SettingsListWidget
{
    private const float Side = 34,
        MarkerWidth = 120;

    private readonly List<Label> _markers = [];
    private Slider _slider = null!;
    private Label _titleLabel = null!;
    private Node _markerParent = null!;
    private ButtonInfo[] _buttonInfo = [];

    /// <summary>
    /// The cast loses nothing, because Build restricts the slider to whole numbers.
    /// </summary>
    private int Step => (int)_slider.Value;

    public override void Setup(ButtonInfo[] buttonInfo, string titleLabel, int defaultIndex)
    {
        ClearMarkers();
        // Must be stored before the slider is touched: the Changed handler and WordOf both look up
        // the step in this array.
        _buttonInfo = buttonInfo;
        _titleLabel.Text = titleLabel;
        // A reused slider therefore reports its first step, and after that the current one.
        _slider.Value = 0;
        // Steps count from 0, so four options need a maximum of 3. The lower bound keeps an empty
        // array from giving -1.
        _slider.Max = Math.Max(0, buttonInfo.Length - 1);
        var width = _slider.Node.Box.Size.X;
        for (var i = 0; i < buttonInfo.Length; i++)
        {
            // Spreads the labels evenly from edge to edge: with four options and a width of 300
            // their centres are at 0, 100, 200 and 300. A single option is handled apart, as it
            // would divide by zero.
            var middle = buttonInfo.Length > 1 ? i * width / (buttonInfo.Length - 1) : 0;
            _markers.Add(
                _markerParent
                    .Text(buttonInfo[i].label, TextStyle.Strong, middle - MarkerWidth / 2, 0, MarkerWidth, 40, Align.Middle)
                    .Shrink(20)
            );
        }
        _slider.Value = defaultIndex;
        // Colours the new labels directly, since the handler that also does this is attached only
        // in OnStart.
        ShowMarkers();
    }

    protected override void OnStart() =>
        _slider.Changed += _ =>
        {
            ShowMarkers();
            // With no options the slider still stands at step 0, which has no entry to report.
            if (Step < _buttonInfo.Length)
                ConfigUpdated?.Invoke(_buttonInfo[Step].value);
        };

    private void ShowMarkers()
    {
        for (var i = 0; i < _markers.Count; i++)
            _markers[i].Color = i == Step ? Look.Gold : Look.Mist;
    }

    private void ClearMarkers()
    {
        // The labels are created anew by each Setup, so they are destroyed here, not kept for
        // reuse.
        foreach (var marker in _markers)
            marker.Node.Destroy();
        _markers.Clear();
    }

    public override void Reset()
    {
        ClearMarkers();
        base.Reset();
    }

    [Template("SettingsList_Slider")]
    private static Node Build()
    {
        var node = new Node("Slider");
        node.Box.Size = new(Look.Content, 156);
        node.AddBox(Styles.Row);
        var control = node.Add<SettingsListSteppedSlider>();
        control._titleLabel = node.Text("", TextStyle.Strong, Side, 12, Look.Content - 2 * Side, 40);
        const float width = Look.Content - 4 * Side;
        // The text is looked up when the slider asks for it, so it follows the options of the
        // latest Setup.
        var slider = control._slider = node.AddSlider(2 * Side, 46, width, 0, 1, 0, step => control.WordOf((int)step));
        slider.WholeNumbers = true;
        // The texts below the slider can be tapped too.
        slider.Node.At(2 * Side, 46, width, 104);
        control._markerParent = node.Put("Markers", 2 * Side, 104, width, 40);
        return node;
    }

    private string WordOf(int step) => step < _buttonInfo.Length ? _buttonInfo[step].label : "";
}
