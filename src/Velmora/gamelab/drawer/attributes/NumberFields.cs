/*
 * Connects text fields to an integer property and to a pair of floats. Build creates the row and
 * assigns the input fields, which must happen before OnCreate because that subscribes to them.
 * From then on, typed text is parsed and passed to SetPropertyValue, while InitControlValue writes
 * the value from _getter back into the fields. Both directions use the invariant culture, so the
 * decimal sign does not depend on the device's language.
 */
using System.Globalization;
using System.Numerics;

namespace Velmora;

/// <summary>A text field for a whole number.</summary>
public sealed class ConfigurableAssetPropertyControl_IntField : ConfigurableAssetPropertyControl<int>
{
    [WidgetPool("GameLab/PropertyControl_IntField", 4)]
    public sealed class Factory : WidgetFactory<ConfigurableAssetPropertyControl_IntField>;

    private InputField _intInputField = null!;

    protected override void OnCreate() =>
        _intInputField.Changed += text =>
        {
            // Text that does not parse leaves the property at its last value. "-12" is stored,
            // while an empty field, "1.5" and "3000000000" (too large for an int) are ignored.
            if (_getter != null && int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var number))
                SetPropertyValue(number);
        };

    protected override void InitControlValue()
    {
        if (_getter != null)
            _intInputField.SetSilently(_getter().ToString(CultureInfo.InvariantCulture));
    }

    [Template("Injected/Widgets/GameLab/PropertyControl_IntField")]
    private static Node Build()
    {
        var node = PropertyRow.Template("Number");
        var control = node.Add<ConfigurableAssetPropertyControl_IntField>();
        control._intInputField = node.AddInput("0", (Look.Width - 300) / 2, 74, 300).Field;
        return node;
    }
}

/// <summary>Two text fields for a pair of numbers.</summary>
public sealed class ConfigurableAssetPropertyControl_Vector2 : ConfigurableAssetPropertyControl<Vector2>
{
    [WidgetPool("GameLab/PropertyControl_Vector2", 4)]
    public sealed class Factory : WidgetFactory<ConfigurableAssetPropertyControl_Vector2>;

    private InputField _xInputField = null!,
        _yInputField = null!;

    protected override void OnCreate()
    {
        _xInputField.Changed += text => Store(text, (value, x) => value with { X = x });
        _yInputField.Changed += text => Store(text, (value, y) => value with { Y = y });
    }

    /// <summary>
    /// Reads the current pair for each edit and replaces one component, so unfinished text in the
    /// other field has no influence. With (3, 4) stored, typing "7" in the first field stores (7,
    /// 4).
    /// </summary>
    private void Store(string text, Func<Vector2, float, Vector2> change)
    {
        if (
            _getter != null
            && float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var number)
            && float.IsFinite(number)
        )
        {
            SetPropertyValue(change(_getter(), number));
        }
    }

    protected override void InitControlValue()
    {
        if (_getter == null)
            return;
        var value = _getter();
        _xInputField.SetSilently(value.X.ToString(CultureInfo.InvariantCulture));
        _yInputField.SetSilently(value.Y.ToString(CultureInfo.InvariantCulture));
    }

    [Template("Injected/Widgets/GameLab/PropertyControl_Vector2")]
    private static Node Build()
    {
        var node = PropertyRow.Template("Numbers");
        var control = node.Add<ConfigurableAssetPropertyControl_Vector2>();
        // Two fields and the gap of 24 between them fill the row exactly.
        const float width = (PropertyRow.Width - 24) / 2;
        control._xInputField = Field("Across", Look.SheetMargin);
        control._yInputField = Field("Up", Look.SheetMargin + width + 24);
        return node;

        InputField Field(string name, float x)
        {
            node.Text(name, TextStyle.Label, x + 4, 30, width, 32).Tone(Look.Mist);
            return node.AddInput("0", x, 74, width).Field;
        }
    }
}
