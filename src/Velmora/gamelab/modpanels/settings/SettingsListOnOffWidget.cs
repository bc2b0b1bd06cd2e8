/*
 * Shows two labels with a highlight that slides between them, and reports 1 or 0 at each tap. The
 * field _state is the only record of the position: Flip changes it, reports it and calls Slide,
 * which derives the highlight's place and the text colours from it. Reset changes _state without
 * moving anything, so OnShow calls Slide too.
 */
using System.Numerics;

namespace Velmora;

/// <summary>A switch between two values. The right one reports 1, the left one 0.</summary>
public sealed class SettingsListOnOffWidget : SettingsListWidget
{
    private const float Height = 72,
        Half = Look.Content / 2,
        SlideTime = 0.2f;

    private Label _onLabel = null!,
        _offLabel = null!;
    private Node _highlight = null!;
    private bool _state;

    public override void Setup(ButtonInfo[] buttonInfo, string titleLabel, int defaultIndex)
    {
        // A missing option yields a default struct whose label is null, hence the empty text.
        _onLabel.Text = buttonInfo.ElementAtOrDefault(0).label ?? "";
        _offLabel.Text = buttonInfo.ElementAtOrDefault(1).label ?? "";
    }

    protected override void OnShow() => Slide();

    private void Flip()
    {
        _state = !_state;
        ConfigUpdated?.Invoke(_state ? 1 : 0);
        Slide();
    }

    private void Slide()
    {
        // Stops a slide that is still running, so that quick taps do not leave two movements
        // pulling the highlight in different directions.
        Tweens.Kill(_highlight);
        // The target is the middle of a half: a quarter of the full width for false, three
        // quarters for true.
        _highlight.PlaceTo(new Vector2(Half / 2 + (_state ? Half : 0), _highlight.Box.Place.Y), SlideTime);
        (_onLabel.Color, _offLabel.Color) = _state ? (Look.Ink, Look.Cream) : (Look.Cream, Look.Ink);
    }

    public override void Reset()
    {
        Tweens.Kill(_highlight);
        _state = false;
        base.Reset();
    }

    [Template("SettingsList_OnOffWidget")]
    private static Node Build()
    {
        var node = new Node("Switch");
        node.Box.Size = new(Look.Content, Height);
        node.AddBox(Styles.QuietTab);
        var control = node.Add<SettingsListOnOffWidget>();
        control._highlight = node.Put("Highlight", 0, 0, Half, Height);
        control._highlight.AddBox(RaisedButton.StyleOf(ButtonKind.Positive, 6, 24)).Hits = false;
        control._offLabel = node.Text("", TextStyle.Strong, 0, 0, Half, Height - 6, Align.Middle).OneLine().Shrink(20);
        control._onLabel = node.Text("", TextStyle.Strong, Half, 0, Half, Height - 6, Align.Middle).OneLine().Shrink(20);
        // Covers the whole switch, so a tap on either half flips it.
        var click = node.Add<ClickReaction>();
        click.PulseOnClick = false;
        click.Clicked += control.Flip;
        return node;
    }
}
