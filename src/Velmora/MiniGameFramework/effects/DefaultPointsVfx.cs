using System.Globalization;
using System.Numerics;

namespace Velmora;

/// <summary>Points that appear, rise and disappear. The setters return the effect, so that calls can be chained.</summary>
public class DefaultPointsVfx : Component
{
    private static readonly Vector2 PooledStart = new(0, 149),
        Rise = new(0, 90);

    private const float Standing = 0.89f;

    private static readonly BoxStyle Gain = new()
    {
        Fill = Look.Gold,
        Lip = 8,
        LipColor = Look.GoldLip,
        Corner = 26,
        TopLight = 3,
        Shadow = Styles.ButtonShadow,
    };

    private static readonly BoxStyle Loss = Gain with { Fill = Look.Coral, LipColor = Look.CoralLip };

    private PointsDisplayManager _pointsManager = null!;
    private float _size = Standing;

    /// <summary>The capsule around the text.</summary>
    protected OpacityGroup CanvasGroup { get; private set; } = null!;

    /// <summary>Paper chips that fly out behind the capsule, and the group that makes them shimmer.</summary>
    protected ParticlesBurst? ParticleBurst { get; private set; }
    protected OpacityGroup? ParticleCanvasGroup { get; private set; }

    public Label ScoreEarnedText { get; private set; } = null!;
    public float AnimationDuration { get; private set; } = 1.83f;
    public int Points { get; private set; }
    public Vector2 LocalSpaceStartLocation { get; private set; } = PooledStart;

    /// <summary>Distance and direction of the movement.</summary>
    public Vector2 MoveDistance { get; private set; } = Rise;

    public float MaxDuration => AnimationDuration;

    /// <summary>Final scale of the capsule.</summary>
    protected virtual float Size => _size;

    /// <summary>Minimum distance to the edges of the screen.</summary>
    protected virtual float Margin => 12;

    /// <summary>Size of the capsule at its final scale.</summary>
    protected Vector2 Extent => CanvasGroup.Node.Box.Size * Size;

    internal string Template { get; private set; } = "";

    /// <summary>Builds the effect. The capsule is as wide as its text.</summary>
    public static Node Build<T>(bool chips = true)
        where T : DefaultPointsVfx, new()
    {
        var node = new Node("Points");
        node.Box.Size = new(0, 0);
        var effect = node.Add<T>();
        if (chips)
        {
            var burst = new Node("Chips", node);
            effect.ParticleBurst = burst.Add<ParticlesBurst>();
            effect.ParticleCanvasGroup = burst.Add<OpacityGroup>();
        }
        var capsule = new Node("Capsule", node) { Angle = 2.5f };
        capsule.Box.Size = new(150, 86);
        capsule.AddBox(Gain).Hits = false;
        effect.CanvasGroup = capsule.Add<OpacityGroup>();
        effect.CanvasGroup.BlocksHits = false;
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
        MoveDistance = Rise;
        AnimationDuration = 1.83f;
        _size = Standing;
    }

    /// <summary>Moves the effect to another parent until it returns to its pool.</summary>
    public DefaultPointsVfx SetParent(Node parent)
    {
        Node.SetParent(parent, Keep.Place);
        return this;
    }

    public DefaultPointsVfx SetAnimationDuration(float duration)
    {
        AnimationDuration = duration;
        return this;
    }

    /// <summary>Sets the scale. Use a smaller one if several effects appear at once or must not cover something.</summary>
    public DefaultPointsVfx SetSize(float size)
    {
        _size = size;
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
        Dress(points < 0 ? Loss : Gain);
        return this;
    }

    protected virtual void Dress(BoxStyle style) => CanvasGroup.Node.Get<Box>()!.Style = style;

    /// <summary>Sets the text and fits the width of the capsule.</summary>
    protected void Write(string text)
    {
        ScoreEarnedText.Text = text;
        var width = ScoreEarnedText.Measure().X + 52;
        CanvasGroup.Node.Box.Size = new(width, 86);
        if (ParticleBurst is { } burst)
            burst.Node.Box.Size = new(width, 86);
        ScoreEarnedText.Node.At(0, 0, width, 78);
    }

    public virtual DefaultPointsVfx SetColor(Rgba color)
    {
        ScoreEarnedText.Color = ScoreEarnedText.OutlineColor = color;
        return this;
    }

    /// <summary>Plays the effect. It returns to its pool at the end.</summary>
    public virtual Sequence Animate()
    {
        var duration = AnimationDuration;
        var capsule = CanvasGroup.Node;
        Node.Position = Readable(LocalSpaceStartLocation);
        capsule.Scale = Vector2.Zero;
        CanvasGroup.Alpha = 0.95f;
        var sequence = new Sequence(Node);
        if (ParticleBurst is { } burst && ParticleCanvasGroup is { } chips)
        {
            chips.Alpha = 0;
            burst.AnimateParticleFX(burst.Node, 0, 0.3f, 80, true);
            sequence.Append(chips.Fade(0.3f, 0.13f * duration, Ease.Linear));
            sequence.Append(chips.Fade(0.7f, 0.055f * duration, Ease.Linear));
            sequence.Append(chips.Fade(0.4f, 0.073f * duration, Ease.Linear));
        }
        // Move away from the start quickly, because the player may need to read something there.
        sequence.Insert(0, Node.MoveTo(Readable(LocalSpaceStartLocation + MoveDistance), duration).Ease(Ease.OutQuart));
        sequence.Insert(0, capsule.ScaleTo(Size, 0.27f * duration).Ease(Ease.OutBack));
        sequence.Insert(0.8f * duration, capsule.ScaleTo(0, 0.18f * duration));
        sequence.Insert(0.8f * duration, CanvasGroup.Fade(0, 0.2f * duration));
        sequence.OnEnd(VfxComplete);
        return sequence;

        Vector2 Readable(Vector2 place) => Node.Parent is { } parent ? parent.ToLocal(OnScreen(parent.ToWorld(place))) : place;
    }

    /// <summary>The nearest world position at which the whole effect is visible.</summary>
    /// <param name="rise">Distance that the effect will move from there.</param>
    protected Vector2 OnScreen(Vector2 place, Vector2 rise = default)
    {
        var free = Vector2.Max(Vector2.Zero, (new Vector2(Look.Width, Look.Height) - Extent) / 2 - new Vector2(Margin));
        return Vector2.Clamp(place, -free, free - rise);
    }

    protected virtual void VfxComplete() => _pointsManager.VfxAnimationComplete(this);
}

/// <summary>Points with a short text before the number.</summary>
public sealed class LabeledPointsVfx : DefaultPointsVfx
{
    private const float RelativeLabelFontSize = 0.67f;
    private string _labelText = "";

    /// <summary>Sets the text. Call it before <see cref="SetPointsValue"/>.</summary>
    public LabeledPointsVfx SetLabel(string labelText)
    {
        _labelText = labelText;
        return this;
    }

    public override DefaultPointsVfx SetPointsValue(int points)
    {
        base.SetPointsValue(points);
        if (_labelText != "")
        {
            Write(
                FormattableString.Invariant(
                    $"<size={RelativeLabelFontSize}em><voffset={(1 - RelativeLabelFontSize) * 0.5f}em>{_labelText}</voffset></size> {ScoreEarnedText.Text}"
                )
            );
        }

        return this;
    }
}
