namespace Velmora;

/// <summary>Types the text of the label beside it, with a short breath after each sentence.</summary>
public sealed class TextAnimator : Component
{
    private const float Breath = 0.25f;

    private Label _label = null!;
    private string? _typed;

    public float CharactersPerSecond { get; set; } = 40;
    public float Delay { get; set; } = 0.4f;

    /// <summary>Types again whenever the label says something else.</summary>
    public bool AutoPlay { get; set; } = true;

    protected override void OnCreate() => _label = Node.Get<Label>()!;

    protected override void OnShow()
    {
        _typed = null;
        OnFrame();
    }

    protected override void OnFrame()
    {
        if (AutoPlay && _label.Text != _typed)
            Play();
    }

    public void Play()
    {
        _typed = _label.Text;
        Tweens.KillId(this);
        _label.VisibleChars = 0;
        var typing = new Sequence(_label);
        var shown = 0;
        foreach (var stop in Stops(_label.PlainText))
        {
            Type(stop);
            typing.Pause(Breath);
        }
        Type(_label.CharCount);
        typing.Delay(Delay).Id(this);

        void Type(int until)
        {
            var from = shown;
            typing.Append(_label.RevealTo(until, (until - from) / CharactersPerSecond).From(from).Ease(Ease.Linear));
            shown = until;
        }
    }

    /// <summary>Behind the marks that end a sentence, but for the last one and for three dots.</summary>
    internal static IEnumerable<int> Stops(string text)
    {
        for (var i = 0; i < text.Length - 1; i++)
        {
            if (text[i] is '!' or '?' || (text[i] == '.' && (i == 0 || text[i - 1] != '.') && text[i + 1] != '.'))
                yield return i + 1;
        }
    }
}
