namespace Velmora;

/// <summary>Short message that replaces the score for a moment.</summary>
public sealed class SlopePrompt : Component
{
    private const float Stay = 1.1f;

    private Label _text = null!;
    private OpacityGroup _group = null!;

    /// <param name="color">Hex code without "#".</param>
    public void Show(string text, string color)
    {
        Tweens.Kill(this);
        Tweens.Complete(Node);
        Node.On = true;
        _text.Text = text;
        _text.Color = VelmoraPrefs.hexToColor(color);
        _group.Alpha = 1;
        Score(0);
        Node.PunchScale(0.25f, 0.35f, 2, 0.6f);
        new Sequence(this)
            .Pause(Stay)
            .Append(_group.FadeTo(0, 0.2f))
            .OnEnd(() =>
            {
                Node.On = false;
                Score(1);
            });
    }

    private void Score(float alpha)
    {
        if (Node.FindParent<GameControllerView>() is { } view)
            view.ScoreCounter.Node.GetOrAdd<OpacityGroup>().Alpha = alpha;
    }

    protected override void OnDestroy() => Score(1);

    public static SlopePrompt Build(Node board)
    {
        var node = board.Put("Prompt", 206, 24, 338, 72);
        node.On = false;
        var prompt = node.Add<SlopePrompt>();
        prompt._group = node.Add<OpacityGroup>();
        node.AddBox(new BoxStyle { Fill = Look.Ink.WithAlpha(0.85f), Corner = 26 }).Hits = false;
        // The text comes from the level, which another player may have made. It shrinks to fit its plate.
        prompt._text = node.Fill("Words", 14).Write("", TextStyle.BigNumber.At(56), Align.Middle).Shrink(30).OneLine();
        return prompt;
    }
}
