/*
 * Shows earned points that grow at their place, then fly to a target and fade, after which the
 * node returns to its start and is switched off. Create it with On, then call Show for each score.
 */
using System.Numerics;

namespace Velmora;

/// <summary>A score that grows and flies to the total score. It can be used again afterwards.</summary>
public sealed class ScoreDisplay : Component
{
    private Label _scoreEarnedText = null!;
    private OpacityGroup _canvasGroup = null!;
    private Vector2 _home;

    public static ScoreDisplay On(Node node)
    {
        var display = node.Add<ScoreDisplay>();
        display._canvasGroup = node.Add<OpacityGroup>();
        display._scoreEarnedText = node.Fill("Score").Write("", TextStyle.BigNumber, Align.Middle).Tone(Look.Gold);
        return display;
    }

    /// <summary>
    /// The fade's end handler puts the node back here, so a later flight starts from the same
    /// place.
    /// </summary>
    protected override void OnCreate() => _home = Node.WorldPosition;

    /// <param name="scoreContainer">Target of the flight in world units.</param>
    public void Show(float points, Vector2 scoreContainer)
    {
        _scoreEarnedText.Text = VelmoraPrefs.FormatScoreForDisplay((int)MathF.Round(points));
        // End an earlier flight before switching the node on, because the fade's end handler
        // switches it off.
        Tweens.Complete(Node);
        Tweens.Complete(_canvasGroup);
        Node.Scale = new(0.1f);
        Node.On = true;
        // Growing for 1.8 s and shrinking for 0.2 s fills the same 2 s as the flight and the fade.
        new Sequence(Node)
            .Append(Node.ScaleTo(1, 1.8f).Ease(Ease.OutQuad))
            .Append(Node.ScaleTo(0.1f, 0.2f).Ease(Ease.InQuad))
            .Insert(0, Node.MoveWorldTo(scoreContainer, 2).Ease(Ease.InOutQuad))
            .OnEnd(() => Node.Scale = Vector2.One);
        _canvasGroup
            .FadeOut(2, Ease.InQuad)
            .OnEnd(() =>
            {
                Node.WorldPosition = _home;
                _canvasGroup.Alpha = 1;
                Node.On = false;
            });
    }
}
