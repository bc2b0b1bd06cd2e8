/*
 * Shows a hint bubble that fades in while it moves up to its resting place. SetToolTipText changes
 * the text and starts the animation, and ShowToolTip can replay it with the same text. The bubble
 * is hidden at once, without a fade.
 */
namespace Velmora;

/// <summary>A hint in the editor. Call <see cref="HideToolTip"/> as soon as the player does something else.</summary>
public sealed class GameLabToolTips : Component
{
    private const float Height = 72,
        Rise = 35;

    private Label _text = null!;
    private OpacityGroup _group = null!;
    /// <summary>
    /// Where the bubble ends up. Taken once in On, before an animation has moved it.
    /// </summary>
    private System.Numerics.Vector2 _rest;

    public string Text => _text.Text;

    public void SetToolTipText(string text)
    {
        _text.Text = text;
        ShowToolTip();
    }

    public void ShowToolTip()
    {
        var bubble = _group.Node;
        // A hint may be requested while the last one is still moving. Its animations are stopped,
        // so they don't compete with the new ones.
        Tweens.Kill(bubble);
        Tweens.Kill(_group);
        _group.Alpha = 0;
        bubble.On = true;
        // Starts 35 below the resting place.
        bubble.Box.Place = _rest - new System.Numerics.Vector2(0, Rise);
        bubble.PlaceTo(_rest, 0.5f).Ease(Ease.OutBack).Delay(0.1f);
        _group.FadeTo(1, 0.25f).Delay(0.1f);
    }

    public void HideToolTip()
    {
        if (_group.Node.On)
            _group.Node.On = false;
    }

    protected override void OnHide() => HideToolTip();

    /// <summary>Builds a hint that is 72 high and centred within the given width.</summary>
    public static GameLabToolTips On(Node parent, float x, float y, float width)
    {
        var place = parent.Put("ToolTip", x, y, width, Height);
        var tips = place.Add<GameLabToolTips>();
        var bubble = place.Put("Bubble", 0, 0, width, Height);
        bubble
            .AddBox(
                new BoxStyle
                {
                    Fill = Look.Cream,
                    Corner = 24,
                    Lip = 6,
                    LipColor = Look.CreamLip,
                    Shadow = Styles.CardShadow,
                }
            )
            .Hits = false;
        tips._text = bubble.Text("", TextStyle.Strong, 24, 0, width - 48, Height - 6, Align.Middle).Tone(Look.Ink).Shrink(20);
        tips._group = bubble.Add<OpacityGroup>();
        // Lets taps through to what lies below the bubble.
        tips._group.BlocksHits = false;
        tips._rest = bubble.Box.Place;
        bubble.On = false;
        return tips;
    }
}
