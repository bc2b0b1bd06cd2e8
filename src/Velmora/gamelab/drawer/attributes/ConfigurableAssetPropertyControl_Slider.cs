/*
 * Edits a number with a slider and shows it as text above. Setup stores the limits before it calls
 * the inherited Setup, because InitControlValue, which runs inside that call, applies them. Moves
 * of the slider go to SetPropertyValue and then to the label. FineSliderTouch lies over the
 * slider, takes the touches and passes them on with a position that trails the finger.
 */
using System.Globalization;

namespace Velmora;

/// <summary>A slider for a number between two limits.</summary>
public sealed class ConfigurableAssetPropertyControl_Slider : ConfigurableAssetPropertyControl<float>
{
    [WidgetPool("GameLab/PropertyControl_Slider", 4)]
    public sealed class Factory : WidgetFactory<ConfigurableAssetPropertyControl_Slider>;

    private Slider _slider = null!;
    private Label _valueLabel = null!;
    private float _min,
        _max = 1;
    private bool _wholeNumbers;

    public ConfigurableAssetPropertyControl<float> Setup(
        string label,
        ConfigurableMinigameAsset? asset,
        Func<float>? getter,
        Action<float>? setter,
        float min,
        float max,
        bool wholeNumbers
    )
    {
        (_min, _max, _wholeNumbers) = (min, max, wholeNumbers);
        return Setup(label, asset, getter, setter);
    }

    /// <summary>Call it when the value was changed elsewhere.</summary>
    public void UpdateControlValue() => InitControlValue();

    protected override void OnCreate() =>
        _slider.Changed += value =>
        {
            SetPropertyValue(value);
            ShowValue(value);
        };

    protected override void InitControlValue()
    {
        if (_getter == null)
            return;
        // With 0.8 on the slider and 5 from the getter, the range is 0.8 to 5 for a moment; limits
        // such as 2 to 10 follow once 5 is set. The getter's value should lie within the limits,
        // or the last step would limit it and report a change.
        var value = _getter();
        // Set a range that contains both values first. Otherwise the slider would limit its old value and report that as a change.
        (_slider.Min, _slider.Max) = (Math.Min(_slider.Value, value), Math.Max(_slider.Value, value));
        _slider.SetSilently(value);
        ShowValue(value);
        (_slider.Min, _slider.Max) = (_min, _max);
    }

    /// <summary>
    /// The tag gives the characters equal widths, so the number doesn't jitter during a drag; it
    /// needs the Rich setting from Build. 2.6 is shown as 3 with whole numbers and as 2.60 without.
    /// </summary>
    private void ShowValue(float value) =>
        _valueLabel.Text =
            "<mspace=.6em>"
            + (
                _wholeNumbers
                    ? MathF.Round(value).ToString(CultureInfo.InvariantCulture)
                    : value.ToString("0.00", CultureInfo.InvariantCulture)
            );

    /// <summary>
    /// The slider itself keeps its old range until the next InitControlValue.
    /// </summary>
    public override void Reset()
    {
        base.Reset();
        (_min, _max) = (0, 1);
    }

    [Template("Injected/Widgets/GameLab/PropertyControl_Slider")]
    private static Node Build()
    {
        var node = PropertyRow.Template("Slider");
        var control = node.Add<ConfigurableAssetPropertyControl_Slider>();
        control._valueLabel = node.Text("", TextStyle.BigNumber, Look.SheetMargin, 20, PropertyRow.Width, 60, Align.Middle).Tone(Look.Gold);
        control._valueLabel.Rich = true;
        control._slider = node.AddSlider(68, 110, Look.Width - 136, 0, 1, 0, tellsValue: false);
        FineSliderTouch.On(control._slider);
        return node;
    }
}

/// <summary>
/// Makes a slider more precise: the handle moves slowly while the finger is close to it, so that every value can be selected.
/// </summary>
public sealed class FineSliderTouch : Component, IPointerDown, IPointerUp, IPotentialDrag, IDrag
{
    private Slider _slider = null!;
    /// <summary>
    /// The horizontal position reported to the slider, which may differ from that of the finger
    /// during a drag.
    /// </summary>
    private float _sliderPosition;

    public static void On(Slider slider)
    {
        // The touch area reaches 22 beyond both ends of the slider, so that the end values are
        // easier to grab.
        var touch = slider.Node.Fill("Fine");
        (touch.Box.InsetMin, touch.Box.InsetMax) = (new(-22, 0), new(22, 0));
        touch.Add<TapArea>();
        touch.Add<FineSliderTouch>()._slider = slider;
    }

    public void OnPointerDown(PointerEvent e)
    {
        // Each touch starts without a distance between the finger and the reported position.
        _sliderPosition = e.Position.X;
        ((IPointerDown)_slider).OnPointerDown(e);
    }

    public void OnPointerUp(PointerEvent e) => ((IPointerUp)_slider).OnPointerUp(e);

    /// <summary>
    /// The drag starts with the first small movement, which is what fine steps need.
    /// </summary>
    public void OnPotentialDrag(PointerEvent e) => e.UseThreshold = false;

    public void OnDrag(PointerEvent e)
    {
        var (finger, ahead) = (e.Position, e.Position.X - _sliderPosition);
        // Ignore the finger while it moves back towards the handle.
        if (MathF.Sign(ahead) == MathF.Sign(e.Delta.X))
        {
            // The squared share slows the handle near the finger. With a handle 100 wide, a finger
            // 50 ahead that moves by 4 shifts the position by 0.25 * 4 = 1; from 100 ahead it
            // moves at full speed.
            var share = Math.Clamp(MathF.Abs(ahead) / _slider.Handle!.Box.CurrentSize.X, 0, 1);
            _sliderPosition += share * share * e.Delta.X;
        }
        // The event carries the slowed position just for this call. The real one is put back
        // afterwards for other code that reads the same event.
        e.Position = new(_sliderPosition, finger.Y);
        _slider.OnDrag(e);
        e.Position = finger;
    }
}
