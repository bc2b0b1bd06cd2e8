using System.Globalization;
using System.Numerics;

namespace Velmora;

/// <summary>Points that pop up, rise and vanish. The setters give the effect back, so that calls chain.</summary>
public class DefaultPointsVfx : Component
{
    private static readonly Vector2 PooledStart = new(0, 149);

    private static readonly BoxStyle Gain = new()
    {
        Fill = Look.Gold, Lip = 8, LipColor = Look.GoldLip, Corner = 26, TopLight = 3, Shadow = Styles.SlabShadow,
    };

    private static readonly BoxStyle Loss = Gain with { Fill = Look.Coral, LipColor = Look.CoralLip };

    private PointsDisplayManager _pointsManager = null!;
    private OpacityGroup _capsule = null!;

    public Label ScoreEarnedText { get; private set; } = null!;
    public float AnimationDuration { get; private set; } = 1.83f;
    public int Points { get; private set; }
    public Vector2 LocalSpaceStartLocation { get; private set; } = PooledStart;

    /// <summary>How far it rises.</summary>
    public Vector2 MoveDistance { get; private set; } = new(0, 90);

    public float MaxDuration => AnimationDuration;

    internal string Template { get; private set; } = "";

    /// <summary>Builds the look: a capsule as wide as what stands in it.</summary>
    public static Node Build<T>() where T : DefaultPointsVfx, new()
    {
        var node = new Node("Points");
        node.Box.Size = new(0, 0);
        var effect = node.Add<T>();
        var capsule = new Node("Capsule", node) { Angle = 2.5f };
        capsule.Box.Size = new(150, 86);
        capsule.Dress(Gain).Hits = false;
        effect._capsule = capsule.Add<OpacityGroup>();
        effect._capsule.BlocksHits = false;
        effect.ScoreEarnedText = capsule.Put("Text", 0, 0, 0, 78).Write("", TextStyle.BigNumber.At(60), Align.Middle).Tone(Look.Ink);
        effect.ScoreEarnedText.Wrap = false;
        effect.ScoreEarnedText.Rich = true;
        return node;
    }

    internal void Pooled(PointsDisplayManager manager, string template)
    {
        _pointsManager = manager;
        Template = template;
        LocalSpaceStartLocation = PooledStart;
        AnimationDuration = 1.83f;
    }

    public DefaultPointsVfx SetAnimationDuration(float duration)
    {
        AnimationDuration = duration;
        return this;
    }

    public DefaultPointsVfx SetStartPositionLocalSpace(Vector2 startPos)
    {
        LocalSpaceStartLocation = startPos;
        return this;
    }

    public DefaultPointsVfx SetStartPositionWorldSpace(Vector2 startPos) =>
        SetStartPositionLocalSpace(Node.Parent?.ToLocal(startPos) ?? startPos);

    public DefaultPointsVfx SetMoveDistance(Vector2 offset)
    {
        MoveDistance = offset;
        return this;
    }

    public virtual DefaultPointsVfx SetPointsValue(int points)
    {
        Points = points;
        Write((points > 0 ? "+" : "") + points.ToString("D", CultureInfo.InvariantCulture));
        _capsule.Node.Get<Box>()!.Style = points < 0 ? Loss : Gain;
        return this;
    }

    /// <summary>The capsule is as wide as what stands in it.</summary>
    protected void Write(string text)
    {
        ScoreEarnedText.Text = text;
        var width = ScoreEarnedText.Measure().X + 52;
        _capsule.Node.Box.Size = new(width, 86);
        ScoreEarnedText.Node.At(0, 0, width, 78);
    }

    public virtual DefaultPointsVfx SetColor(Rgba color)
    {
        ScoreEarnedText.Color = color;
        return this;
    }

    /// <summary>Plays it; the effect goes back to its pool at the end.</summary>
    public virtual Sequence Animate()
    {
        var duration = AnimationDuration;
        var capsule = _capsule.Node;
        Node.Position = LocalSpaceStartLocation;
        capsule.Scale = Vector2.Zero;
        _capsule.Alpha = 0.95f;
        var sequence = new Sequence(Node);
        sequence.Insert(0, Node.MoveTo(LocalSpaceStartLocation + MoveDistance, duration));
        sequence.Insert(0, capsule.ScaleTo(0.89f, 0.27f * duration).Ease(Ease.OutBack));
        sequence.Insert(0.8f * duration, capsule.ScaleTo(0, 0.18f * duration));
        sequence.Insert(0.8f * duration, _capsule.Fade(0, 0.2f * duration));
        sequence.OnEnd(VfxComplete);
        return sequence;
    }

    protected virtual void VfxComplete() => _pointsManager.VfxAnimationComplete(this);
}

/// <summary>Points with a few words before the number.</summary>
public sealed class LabeledPointsVfx : DefaultPointsVfx
{
    private const float RelativeLabelFontSize = 0.67f;
    private string _labelText = "";

    /// <summary>Shown from the next value on.</summary>
    public LabeledPointsVfx SetLabel(string labelText)
    {
        _labelText = labelText;
        return this;
    }

    public override DefaultPointsVfx SetPointsValue(int points)
    {
        base.SetPointsValue(points);
        if (_labelText != "")
            Write(FormattableString.Invariant(
                $"<size={RelativeLabelFontSize}em><voffset={(1 - RelativeLabelFontSize) * 0.5f}em>{_labelText}</voffset></size> {ScoreEarnedText.Text}"));
        return this;
    }
}
