namespace Velmora;

/// <summary>Reveals a text from left to right each time it is shown. Its size and colours stay the same meanwhile.</summary>
public sealed class TextFX : Component
{
    /// <summary>Text after this tag is invisible, but takes its space.</summary>
    public const string HideText = "<alpha=#00>";

    private Label _label = null!;
    private string _finalText = "";
    private bool _animating;

    public Graphic? Background { get; set; }
    public Rgba FontColor { get; set; } = Rgba.Black;
    public Rgba BackgroundColor { get; set; } = Rgba.White;
    public float AnimDuration { get; set; } = 1.4f;
    public float AnimDelay { get; set; } = 0.4f;

    protected override void OnCreate()
    {
        _label = Node.Get<Label>()!;
        (_finalText, _label.Rich, _label.Color) = (_label.Rich ? _label.Text : Label.Literal(_label.Text), true, FontColor);
        if (Background != null)
            Background.Color = BackgroundColor;
    }

    protected override void OnShow()
    {
        if (_animating)
            return;
        _label.Text = HideText + _finalText;
        Run(Reveal());
    }

    // When it is hidden during the animation, it starts again the next time.
    protected override void OnHide() => _animating = false;

    private IEnumerator<Wait> Reveal()
    {
        _animating = true;
        yield return Wait.Seconds(AnimDelay);
        var pieces = Pieces(_finalText);
        var last = -1;
        for (var time = 0f; time < AnimDuration; time += App.Clock.Delta)
        {
            var shown = (int)MathF.Ceiling(Math.Clamp(time / AnimDuration, 0, 1) * pieces.Count);
            // The last piece is shown by the final text.
            shown = Math.Min(shown, pieces.Count - 1);
            if (shown != last && shown >= 0)
                _label.Text = Covered(pieces, last = shown);
            yield return Wait.Frame;
        }
        _label.Text = _finalText;
        _animating = false;
    }

    /// <summary>The text with everything after the first pieces hidden. Tags in the hidden part are removed.</summary>
    internal static string Covered(IReadOnlyList<string> pieces, int shown) =>
        string.Concat(pieces.Take(shown)) + HideText + string.Concat(pieces.Skip(shown).Where(piece => piece.Length == 1));

    /// <summary>Splits a text into characters and whole tags.</summary>
    internal static List<string> Pieces(string text)
    {
        var pieces = new List<string>();
        for (var i = 0; i < text.Length; )
        {
            var end = text[i] == '<' ? text.IndexOf('>', i) : -1;
            var length = end < 0 ? 1 : end - i + 1;
            pieces.Add(text.Substring(i, length));
            i += length;
        }
        return pieces;
    }
}
