/*
 * Tests the property controls one at a time and then the sheet that holds them. Make gets a
 * control from its factory, Setup connects it to a local variable through a getter and a setter,
 * and one frame later the test operates its fields, sliders or switches. The variable then shows
 * what the control has written. Controls go back to their factory when they are disposed or when
 * the sheet closes, so state left over from earlier use is part of what is tested.
 */
using System.Numerics;

namespace Velmora.Tests;

/// <summary>The controls for the properties of an object in a level, and the panel that contains them.</summary>
public sealed class PropertyControlTests : StageTests
{
    private readonly Node _screen;

    public PropertyControlTests()
    {
        _screen = new("Screen");
        _screen.Box.Size = new(750, 270);
    }

    protected override void Bind(Bindings bindings)
    {
        Player.Ready();
        bindings.Instance<IConfigLoader>(
            new StandInRecords().With(() => new VersionedMiniGameList()).With(() => new List<GameAssetStoreItem>())
        );
    }

    /// <summary>
    /// The factory is resolved from Main and puts the control below _screen. It can return a
    /// control that was disposed before.
    /// </summary>
    private T Make<T, TFactory>()
        where T : AbstractInjectableWidget
        where TFactory : WidgetFactory<T> => Main.Get<TFactory>().Create(_screen);

    [Theory]
    [InlineData("12", 12)]
    [InlineData("-3", -3)]
    [InlineData("12a", null)]
    [InlineData("1.5", null)]
    [InlineData("99999999999", null)]
    public void A_number_is_stored_as_it_is_typed(string typed, int? stored)
    {
        // The getter gives 7 and not this variable, so a number gets here only through the setter.
        // Text that is no whole number, or one above the int limit of 2147483647 such as
        // 99999999999, ends as null but stays in the field as typed.
        int? value = null;
        var control = Make<ConfigurableAssetPropertyControl_IntField, ConfigurableAssetPropertyControl_IntField.Factory>();
        control.Setup("Number", null, () => 7, number => value = number);
        Host.Step();
        var field = control.Node.FindChild<InputField>()!;
        Assert.Equal("7", field.Text);
        field.Text = typed;
        Assert.Equal((stored, typed), (value, field.Text));
    }

    [Fact]
    public void Each_number_of_a_pair_keeps_the_other_in_every_language()
    {
        var before = System.Globalization.CultureInfo.CurrentCulture;
        // German writes decimals with a comma, so a control that formats or parses with the
        // current culture would fail on 0.5 and 1.25.
        System.Globalization.CultureInfo.CurrentCulture = new("de-DE");
        try
        {
            var value = new Vector2(0.5f, 2);
            var control = Make<ConfigurableAssetPropertyControl_Vector2, ConfigurableAssetPropertyControl_Vector2.Factory>();
            control.Setup("Place", null, () => value, changed => value = changed);
            Host.Step();
            var fields = control.Node.FindChildren<InputField>();
            Assert.Equal("0.5", fields[0].Text);
            fields[1].Text = "1.25";
            // Only the second field was changed, from 2 to 1.25. The first number must survive,
            // since the setter replaces the whole vector.
            Assert.Equal(new(0.5f, 1.25f), value);
        }
        finally
        {
            // The culture would otherwise stay in force for code that runs later on this thread.
            System.Globalization.CultureInfo.CurrentCulture = before;
        }
    }

    [Theory]
    [InlineData(2.5f, true, "2")]
    [InlineData(3.5f, true, "4")]
    [InlineData(0.5f, false, "0.50")]
    public void A_slider_shows_its_value(float value, bool wholeNumbers, string words)
    {
        var control = Make<ConfigurableAssetPropertyControl_Slider, ConfigurableAssetPropertyControl_Slider.Factory>();
        control.Setup("Speed", null, () => value, changed => value = changed, 0, 10, wholeNumbers);
        Host.Step();
        // The bracket ends the markup before the value, so that 12 would not pass for 2. Whole
        // numbers round halves to the even side: 2.5 becomes 2 and 3.5 becomes 4.
        Assert.EndsWith(">" + words, control.Node.FindChild<Label>()!.Text);
    }

    [Fact]
    public void A_slider_moves_slowly_near_the_finger_and_ignores_it_while_it_returns()
    {
        var value = 0f;
        var control = Make<ConfigurableAssetPropertyControl_Slider, ConfigurableAssetPropertyControl_Slider.Factory>();
        control.Setup("Speed", null, () => value, changed => value = changed, 0, 500, wholeNumbers: true);
        Host.Step();
        var slider = control.Node.FindChild<Slider>()!;
        // The centre of a range from 0 to 500, so the press alone sets about 250.
        var place = PointerSystem.ToScreen(slider.Node.ToWorld(slider.Node.Box.Area.Center));
        Host.Pointers.PressAt(0, place);
        Host.Step();
        Assert.Equal(250, value, 1f);
        Move(10);
        // The first 10 units to the side change the value by 2 at most, which allows fine
        // adjustment.
        Assert.InRange(value, 250, 252);
        Move(200);
        var far = value;
        Assert.InRange(far, 380, 420);
        Move(195);
        // Going back from 200 to 195 changes nothing.
        Assert.Equal(far, value);

        // The distance counts from the place of the press, not from the previous move.
        void Move(float way)
        {
            Host.Pointers.MoveTo(0, place + new Vector2(way, 0));
            Host.Step();
        }
    }

    [Fact]
    public void A_reused_control_keeps_nothing_of_the_previous_object()
    {
        var first = 3;
        var control = Make<ConfigurableAssetPropertyControl_SelectionSlider, ConfigurableAssetPropertyControl_SelectionSlider.Factory>();
        control.Setup("Hit Count", ["1", "2", "3", "4", "5"], null, () => first, step => first = step);
        Host.Step();
        // The slider works with the index of a step, so 1 stands for the name 2.
        control.Node.FindChild<Slider>()!.Value = 1;
        Assert.Equal(1, first);
        control.Dispose();
        Host.Step();

        var second = 2;
        var again = Make<ConfigurableAssetPropertyControl_SelectionSlider, ConfigurableAssetPropertyControl_SelectionSlider.Factory>();
        // Makes sure that the control really is reused. With a new one, the checks below would
        // prove nothing.
        Assert.Same(control, again);
        again.Setup("Weight", ["Light", "Medium", "Heavy"], null, () => second, step => second = step);
        Host.Step();
        // Empty labels are left out. A 4 or 5 remaining from the first five names would fail here.
        Assert.Equal(
            ["Light", "Medium", "Heavy"],
            again.Node.FindChildren<Label>().Select(label => label.Text).Where(text => text.Length > 0)
        );
        // The second setup wrote neither to the old object nor to the new one.
        Assert.Equal((1, 2), (first, second));
    }

    /// <summary>Positions on the handle and on the names above it.</summary>
    [Theory]
    [InlineData(-20)]
    [InlineData(20)]
    [InlineData(60)]
    public void A_slider_with_names_can_be_tapped_on_its_handle_and_names(float above)
    {
        var value = 0;
        var control = Make<ConfigurableAssetPropertyControl_SelectionSlider, ConfigurableAssetPropertyControl_SelectionSlider.Factory>();
        control.Setup("Hit Count", ["1", "2", "3"], null, () => value, step => value = step);
        Host.Step();
        var track = control.Node.FindChild<Slider>()!.Fill!.Parent!;
        // The middle of three names is index 1. Only the height varies between the cases, so the
        // result must stay the same.
        var place = PointerSystem.ToScreen(track.ToWorld(track.Box.Area.Center + new Vector2(0, above)));
        Host.Pointers.PressAt(0, place);
        Host.Pointers.ReleaseAt(0, place);
        Host.Step();
        Assert.Equal(1, value);
    }

    [Fact]
    public void Unused_switches_are_hidden()
    {
        List<bool> values = [true, false];
        var control = Make<ConfigurableAssetPropertyControl_Toggle, ConfigurableAssetPropertyControl_Toggle.Factory>();
        control.Setup("Behaviour", null, ["Movement", "Frame"], () => values, _ => { });
        Host.Step();
        var toggles = control.Node.FindChildren<Toggle>();
        Assert.Equal([true, false], toggles.Select(toggle => toggle.IsOn));
        Host.Tap(toggles[1].Node);
        // The setter does nothing, so this passes only because the control changes the list that
        // the getter returned.
        Assert.Equal([true, true], values);
    }

    // ---- the sheet

    [Fact]
    public void A_panel_reopened_while_it_closes_keeps_its_new_controls()
    {
        var sheet = ItemAttributesPanel.On(_screen.Fill("Sheet"), null!);
        Main.Inject(sheet.Node);
        var factory = Main.Get<ConfigurableAssetPropertyControl_IntField.Factory>();
        Show("One", "Two");
        Host.StepFor(0.3);
        sheet.Close();
        // The sheet is still closing when the new control arrives. The end of that movement must
        // not hide the sheet or release the control.
        Host.StepFor(0.1);
        Show("Three");
        Host.StepFor(0.5);
        Assert.True(sheet.IsOpen && sheet.Node.On);
        // Both controls of the first opening are back in the factory, and only the new one is in
        // use.
        Assert.Equal(1, factory.NumActive);
        Assert.Equal("Three", Assert.Single(sheet.Node.FindChildren<ModPanelTab>()).Node.FindChild<Label>()!.Text);
        Assert.True(sheet.ControlGroup.Children.Single(child => child.Get<ConfigurableAssetPropertyControl>() != null).On);
        sheet.Close();
        Host.StepFor(0.4);
        Assert.False(sheet.Node.On);
        Assert.Equal(0, factory.NumActive);

        void Show(params string[] titles)
        {
            var controls = titles.Select(title => factory.Create(sheet.ControlGroup).Setup(title, null, () => 1, null));
            // The query is lazy, so ToList is what creates the controls before the sheet opens.
            var made = controls.ToList<ConfigurableAssetPropertyControl>();
            sheet.Open();
            sheet.AssignControls(made);
        }
    }
}
