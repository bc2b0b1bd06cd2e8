namespace Velmora;

/// <summary>Types out the text of the label on the same node, with a short pause after each sentence.</summary>
public sealed class TextAnimator : Component
{
    private const float Breath = 0.25f;

    private Label _label = null!;
    private string? _typed;

    public float CharactersPerSecond { get; set; } = 40;
    public float Delay { get; set; } = 0.4f;

    /// <summary>Types again when the label's text changes.</summary>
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

    /// <summary>Positions of the pauses: after marks that end a sentence, except the last one and "...".</summary>
    internal static IEnumerable<int> Stops(string text)
    {
        for (var i = 0; i < text.Length - 1; i++)
        {
            if (text[i] is '!' or '?' || (text[i] == '.' && (i == 0 || text[i - 1] != '.') && text[i + 1] != '.'))
                yield return i + 1;
        }
    }
}
