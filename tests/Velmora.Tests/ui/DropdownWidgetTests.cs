/*
 * Tests a dropdown with three options by tapping it as a player would. The constructor places it
 * on a panel inside a screen and collects each reported index in _chosen. While the list is open,
 * a Blocker node exists under the screen, so the tests look for it there to see whether closing
 * cleaned up.
 */
using System.Numerics;
using R3;

namespace Velmora.Tests;

public class DropdownWidgetTests : IDisposable
{
    private readonly AppHost _host = new();
    private readonly Node _screen = new("Screen");
    private readonly Node _panel;
    private readonly DropdownWidget _widget;
    private readonly List<int> _chosen = [];

    public DropdownWidgetTests()
    {
        _screen.Box.Size = new(Look.Width, Look.Height);
        _panel = _screen.Fill("Panel");
        _widget = DropdownWidget.On(_panel.Put("Gender", 25, 100, 400, 72), "Gender*").SetOptions(["prefer not to say", "female", "male"]);
        _widget.OnValueChangedAsObserable.Subscribe(_chosen.Add);
        _host.Step();
    }

    public void Dispose() => _host.Dispose();

    /// <summary>
    /// Skips MainLabel, because that label shows the selected option and could carry the same text
    /// as a row.
    /// </summary>
    private Node Row(string text) => _widget.Node.FindChildren<Label>().First(l => l.Text == text && l != _widget.MainLabel).Node;

    [Fact]
    public void A_choice_closes_the_dropdown_and_is_reported_once()
    {
        // Lies just under the dropdown, which ends at 100 + 72 = 172, so the open list covers it.
        // Choosing a row must not also tap this button.
        var below = _panel.Put("Below", 25, 180, 400, 300);
        below.Add<TapArea>();
        var taps = 0;
        below.Add<Button>().Clicked += () => taps++;
        _host.Tap(_widget.DropdownButton.Node);
        _host.StepFor(0.3);
        Assert.Equal(2, _widget.Node.Find("Mask/Options")!.Children.Count(c => c.Name == "Divider"));
        _host.Tap(Row("female"));
        Assert.Equal([1], _chosen);
        _host.StepFor(0.2);
        Assert.Equal(("female", 1), (_widget.MainLabel.Text, _widget.SelectedOption));
        Assert.Null(_screen.Find("Blocker"));
        Assert.Equal(0, taps);
        _host.Tap(below);
        Assert.Equal(1, taps);
    }

    [Fact]
    public void A_tap_outside_an_open_dropdown_only_closes_it()
    {
        _host.Tap(_widget.DropdownButton.Node);
        _host.StepFor(0.2);
        _host.Drag(new(0, -500), new(0, -500), 1);
        _host.StepFor(0.2);
        Assert.Empty(_chosen);
        Assert.False(_widget.Node.Find("Mask")!.On);
        Assert.Null(_screen.Find("Blocker"));
    }

    [Fact]
    public void An_open_dropdown_closes_with_its_screen()
    {
        _widget.ShowOptions();
        // The blocker is not part of the panel, so hiding the panel alone would leave it there to
        // catch taps.
        _panel.On = false;
        _host.Step();
        Assert.Null(_screen.Find("Blocker"));
        _panel.On = true;
        _host.Tap(_widget.DropdownButton.Node);
        _host.StepFor(0.3);
        _host.Tap(Row("male"));
        Assert.Equal([2], _chosen);
    }
}
