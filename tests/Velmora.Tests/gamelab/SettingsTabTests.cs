/*
 * Drives the slider, button row and switch of a settings list and compares the values they report
 * with the expected sequence. The constructor builds a hidden list on a screen of fixed size; Add
 * then creates a control, sets it up and shows the list. Reports collect in _reported, which
 * starts empty for each test because xUnit creates a new instance of the class.
 */
using static Velmora.SettingsListWidget;

namespace Velmora.Tests;

/// <summary>The values that the controls of a settings tab report: at setup, after taps, and when they are reused from the pool.</summary>
public sealed class SettingsTabTests : StageTests
{
    private readonly List<int> _reported = [];
    private readonly SettingsList _list;

    public SettingsTabTests()
    {
        _list = Main.Get<AddressableAssetPool>().Create<SettingsList>(ModWidgetKeys.MOD_SETTINGS_LIST)!;
        var screen = new Node("Screen");
        screen.Box.Size = new(750, 700);
        _list.Node.SetParent(screen, Keep.Local);
        _list.Node.StretchToParent();
        _list.Node.On = false;
    }

    protected override void Bind(Bindings bindings) => Player.Ready();

    private T Add<T>(string key, params (string Label, int Value)[] options)
        where T : SettingsListWidget
    {
        var control = _list.AddControl<T>(key, _reported.Add).Result!;
        // The 2 is a starting index, not a value: with five laps the slider starts on the third.
        control.Setup([.. options.Select(option => new ButtonInfo(option.Label, "", option.Value))], "Laps", 2);
        _list.Node.On = true;
        Host.Step(3);
        return control;
    }

    [Fact]
    public void A_slider_reports_each_step_and_a_reused_one_also_its_return_to_the_start()
    {
        (string, int)[] laps = [("1", 1), ("2", 2), ("3", 3), ("4", 4), ("5", 5)];
        var slider = Add<SettingsListSteppedSlider>("SettingsList_Slider", laps).Node.FindChild<Slider>()!;
        Assert.Equal(2, slider.Value);
        Assert.Empty(_reported);
        slider.Value = 4;
        // The slider moves by index but reports the option's value, so index 4 reports 5.
        Assert.Equal([5], _reported);

        _list.Reset();
        _reported.Clear();
        Assert.Equal(
            5,
            Add<SettingsListSteppedSlider>("SettingsList_Slider", laps)
                .Node.FindChildren<Label>()
                .Count(label => laps.Any(lap => lap.Item1 == label.Text))
        );
        // The reused slider still stood at index 4. It goes back to index 0, which reports 1, and
        // then to the starting index 2, which reports 3.
        Assert.Equal([1, 3], _reported);
    }

    [Fact]
    public void The_first_of_several_buttons_is_selected_until_another_is_tapped()
    {
        var row = Add<SettingsListToggleWidget>("SettingsList_ButtonToggleWidget", ("Few", 3), ("Many", 9));
        var buttons = row.Node.FindChildren<ToggleWidget_Button>();
        Host.Tap(buttons[1].Node);
        // Setup already reports 3 for the first button, as index 2 does not exist in a row of two;
        // the tap adds 9.
        Assert.Equal([3, 9], _reported);
        Assert.All(buttons, button => Assert.Same(buttons[1], button.Selected));
    }

    [Fact]
    public void A_switch_reports_1_and_0_in_turn()
    {
        var control = Add<SettingsListOnOffWidget>("SettingsList_OnOffWidget", ("On", 7), ("Off", 8));
        Host.Tap(control.Node);
        Host.StepFor(0.5);
        Host.Tap(control.Node);
        // The option values 7 and 8 are not reported.
        Assert.Equal([1, 0], _reported);
    }
}
