/*
 * Animates up to two lines of result text, with confetti for a win. On builds the labels
 * invisible; Show first calls Clear, then fades and scales the lines in one after the other and
 * returns a task for that part. The fade-out, if asked for, runs outside that task.
 */
namespace Velmora;

/// <summary>The result in large text over the background.</summary>
public sealed class DuelWords : Component
{
    /// <summary>Seconds from the end of <see cref="Show"/> until the text fades out.</summary>
    public const float Stay = 1.5f;
    private const float FadeIn = 0.525f,
        Grow = 0.35f,
        Between = 0.5f,
        FadeOut = 0.35f;

    private OpacityGroup _group = null!;
    private Label _small = null!,
        _words = null!;
    private Node? _confetti;

    /// <summary>Completes when the text is fully visible.</summary>
    /// <param name="won">Add a jump and confetti.</param>
    public Task Show(DuelStep step, bool won, bool hide)
    {
        Clear();
        (_small.Text, _words.Text) = (step.Small, step.Words);
        _group.Alpha = 1;
        if (won)
            _confetti = Confetti.Throw(Node);
        var ease = won ? Ease.InOutBack : Ease.InOutCirc;
        var sequence = new Sequence(Node);
        foreach (var line in new[] { _small, _words })
        {
            if (line.Text.Length == 0)
                continue;
            // The first visible line starts at once and the second waits 0.5 seconds. If Small is
            // empty, the large line is the first and gets no delay.
            var delay = sequence.Duration > 0 || line == _words && step.Small.Length > 0 ? Between : 0;
            line.Color = line.Color.WithAlpha(0);
            line.Node.Scale = new(0.5f);
            sequence.Append(line.FadeTo(1, FadeIn).Ease(Ease.Linear).Delay(delay)).Join(line.Node.ScaleTo(1, Grow).Ease(ease).Delay(delay));
        }
        // This tween is not part of the sequence, so the returned task does not wait for it.
        // Without hide the text stays until Clear.
        if (hide)
            _group.FadeTo(0, FadeOut).Ease(Ease.Linear).Delay(Stay + sequence.Duration);
        return sequence.Finished;
    }

    public void Clear()
    {
        // Stop the tweens before the reset: a fade-out still waiting from an earlier result would
        // hide the next text. It runs on the group, hence the second Kill.
        Tweens.Kill(Node);
        Tweens.Kill(_group);
        _confetti?.Destroy();
        _confetti = null;
        _group.Alpha = 0;
    }

    public static DuelWords On(Node node)
    {
        var words = node.Add<DuelWords>();
        words._group = node.Add<OpacityGroup>();
        (words._group.BlocksHits, words._group.Alpha) = (false, 0);
        node.Put("Light", 0, -20, 700, 420).Add<Lamp>().Strength = 0.3f;
        words._small = node.Text("", TextStyle.Title.At(52), 0, 20, 700, 64, Align.Middle).Shrink(30).Rim(Look.Violet);
        words._words = node.Text("", TextStyle.Board.At(176), 0, 88, 700, 220, Align.Middle).Shrink(60).Rim(Look.Violet);
        return words;
    }
}
