using System.Numerics;

namespace Velmora;

/// <summary>A step of an animation that is defined in a template. It moves an anchor of its target.</summary>
public abstract class AnchorTweenAction
{
    public abstract string DisplayName { get; }
    public Type TargetComponentType => typeof(NodeRect);

    /// <returns>Null, with an error in the log, for a target without a rectangle.</returns>
    public Tween? CreateTween(Node target, float duration, int loops = 1, Loop loopType = Loop.Restart)
    {
        if (target.Rect is { } box)
            return Animate(target, box, duration).Loops(loops, loopType);
        Log.Error($"{target.Name} does not have {TargetComponentType.Name} component");
        return null;
    }

    protected abstract Tween Animate(Node target, NodeRect box, float duration);
}

public sealed class AnchorMinTweenAction : AnchorTweenAction
{
    public Vector2 anchorMin { get; set; }
    public override string DisplayName => "Animate AnchorMin Values";

    protected override Tween Animate(Node target, NodeRect box, float duration) =>
        TweenExtensions.Value(target, () => box.AnchorMin, anchor => box.AnchorMin = anchor, anchorMin, duration);
}

public sealed class AnchorMaxTweenAction : AnchorTweenAction
{
    public Vector2 anchorMax { get; set; }
    public override string DisplayName => "Animate AnchorMax Values";

    protected override Tween Animate(Node target, NodeRect box, float duration) =>
        TweenExtensions.Value(target, () => box.AnchorMax, anchor => box.AnchorMax = anchor, anchorMax, duration);
}
