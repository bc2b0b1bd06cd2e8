/*
 * Tests how a button changes its size and colours while pressed, and which touches count as
 * clicks. Make attaches the ClickReaction to the shared button and must run first in a test, since
 * _click is null until then. Some tests call the pointer methods directly to look at the state
 * between press and release; others go through the host's pointers, where the delay between taps
 * and the long press apply. Time passes only when _host is stepped.
 */
using System.Numerics;

namespace Velmora.Tests;

public sealed class ClickReactionTests : IDisposable
{
    private readonly AppHost _host = new();
    private readonly Node _button = new("Button");
    private readonly Box _picture,
        _other;
    private ClickReaction _click = null!;
    private int _clicks;

    public ClickReactionTests()
    {
        _button.Box.Size = new(200, 80);
        _picture = _button.Add<Box>();
        _other = _button.Fill("Other").Add<Box>();
        _picture.Color = _other.Color = new(0.5f, 0.5f, 0.5f, 1);
    }

    public void Dispose() => _host.Dispose();

    /// <summary>
    /// The button is off while the component is added and configured, so the settings are complete
    /// when it is shown.
    /// </summary>
    private void Make(Action<ClickReaction> setUp)
    {
        _button.On = false;
        _click = _button.Add<ClickReaction>();
        _click.ButtonSPT = _picture;
        _click.TintTargets.Add(_other);
        _click.Clicked += () => _clicks++;
        setUp(_click);
        _button.On = true;
    }

    [Fact]
    public void A_press_brightens_only_the_picture_and_changes_no_other_colours()
    {
        Make(click => click.LightenOnClick = 1.2f);
        // The colour changes after the button was shown. White must survive both press and
        // release, so an older stored grey may not be written back.
        _other.Color = Rgba.White;
        _click.OnPointerDown(null);
        // Each channel is multiplied by 1.2, alpha included: 0.5 becomes 0.6 and 1 becomes 1.2.
        Assert.Equal((new Rgba(0.6f, 0.6f, 0.6f, 1.2f), Rgba.White), (_picture.Color, _other.Color));
        Assert.Equal(new Vector2(1.1f), _button.Scale);
        _click.OnPointerUp(null);
        Assert.Equal((new Rgba(0.5f, 0.5f, 0.5f, 1), Rgba.White, Vector2.One), (_picture.Color, _other.Color, _button.Scale));
    }

    [Fact]
    public void An_ignored_press_does_not_stop_the_animation_that_hides_a_button()
    {
        Make(click => click.Interactable = false);
        _click.OnPointerDown(null);
        // Stands for an animation that has shrunk the button away. A release that reset the size
        // would make it visible again.
        _button.Scale = Vector2.Zero;
        _click.OnPointerUp(null);
        Assert.Equal(Vector2.Zero, _button.Scale);
    }

    [Fact]
    public void A_pressed_button_returns_to_its_size_after_a_pulse_or_hiding()
    {
        Make(_ => { });
        _button.PunchScale(0.2f, 0.2f, 1, 0);
        // The press comes in the middle of the pulse and must start from the normal size, not from
        // the pulse's current one.
        _host.StepFor(0.1);
        _click.OnPointerDown(null);
        Assert.Equal(new Vector2(1.1f), _button.Scale);
        _host.StepFor(0.2);
        _click.OnPointerUp(null);
        Assert.Equal(Vector2.One, _button.Scale);

        _click.OnPointerDown(null);
        // No release follows, so hiding itself has to restore the size.
        _button.On = false;
        Assert.Equal(Vector2.One, _button.Scale);
    }

    [Fact]
    public void A_tinted_button_hidden_while_pressed_gets_its_colours_back()
    {
        Make(click => (click.TintOnClick, click.TintColor) = (true, new(0.5f, 1, 1, 1)));
        _click.OnPointerDown(null);
        // The tint multiplies the red of both boxes: 0.5 times 0.5 gives 0.25.
        Assert.Equal((0.25f, 0.25f), (_picture.Color.R, _other.Color.R));
        _button.On = false;
        Assert.Equal((0.5f, 0.5f), (_picture.Color.R, _other.Color.R));
    }

    /// <summary>
    /// Animates the first child when the page is shown, the same moment at which the button's own
    /// component is shown. The button must not cancel this.
    /// </summary>
    private sealed class Entrance : Component
    {
        protected override void OnShow() => Node.Children[0].ScaleTo(1, 0.2f).From(new(0.6f));
    }

    [Fact]
    public void A_shown_button_keeps_its_entrance_animation_and_loses_an_older_shake()
    {
        var page = new Node("Page") { On = false };
        page.Add<Entrance>();
        _button.SetParent(page, Keep.Local);
        Make(_ => { });
        page.On = true;
        _host.StepFor(0.1);
        page.On = false;
        // The shake starts while the page is hidden and would still turn the button when it
        // returns.
        _button.PunchAngle(10, 5, 10, 100);
        _host.StepFor(0.1);
        page.On = true;
        _host.StepFor(0.5);
        // Full size shows that the entrance ran to its end, and the absence of tweens that the
        // shake was stopped.
        Assert.Equal((Vector2.One, false), (_button.Scale, Tweens.Any(_button)));
    }

    [Fact]
    public void A_second_tap_too_soon_is_ignored()
    {
        Make(click => click.ReactOnPress = false);
        _host.Tap(_button);
        _host.Tap(_button);
        Assert.Equal(1, _clicks);
        // A quarter of a second is enough for the next tap to count again.
        _host.StepFor(0.25);
        Assert.Equal(Vector2.One, _button.Scale);
        _host.Tap(_button);
        Assert.Equal(2, _clicks);
    }

    [Fact]
    public void Fast_taps_do_not_press_the_button_that_the_first_tap_showed()
    {
        Make(_ => { });
        var next = new Node("Next") { On = false };
        next.Box.Size = new(200, 80);
        next.Add<Box>();
        var reached = 0;
        next.Add<ClickReaction>().Clicked += () => reached++;
        _click.Clicked += () => (_button.On, next.On) = (false, true);
        _host.Tap(_button);
        // This button has not been tapped before, yet both taps are ignored, so the delay reaches
        // beyond the button that was clicked.
        _host.Tap(next);
        _host.Tap(next);
        Assert.Equal((1, 0), (_clicks, reached));
        _host.StepFor(0.25);
        _host.Tap(next);
        Assert.Equal(1, reached);
    }

    [Fact]
    public void A_long_press_is_reported_once_and_is_not_a_click()
    {
        Make(click => click.LongPressEnabled = true);
        var held = 0;
        _click.LongPressed += () => held++;
        _host.Pointers.PressAt(0, PointerSystem.ToScreen(_button.WorldPosition));
        // The report must come while the finger is still down, and only once however long it
        // stays.
        _host.StepFor(0.7);
        Assert.Equal(1, held);
        _host.Pointers.ReleaseAt(0, PointerSystem.ToScreen(_button.WorldPosition));
        _host.Step();
        Assert.Equal(0, _clicks);
        // A normal tap afterwards counts as a click, so the long press leaves nothing behind that
        // would swallow it.
        _host.Tap(_button);
        Assert.Equal((1, 1), (_clicks, held));
    }
}
