/*
 * Stores the widgets' positions once on creation; each show then puts every widget in its start
 * state and tweens it back, staggered by index. The tweens carry this component as id, so hiding
 * can kill them together. Set the widgets before creation: a widget added later has no stored
 * position, and its index would be out of range.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Animates its widgets in, one after another, each time it is shown.</summary>
public sealed class WidgetReveal : Component
{
    public enum RevealType
    {
        slideFromLeft,
        slideFromRight,
        slideFromTop,
        slideFromBottom,
        fadeIn,
        scaleIn,
    }

    private const float Aside = 1000,
        Above = 2000;

    private Vector2[] _destinationPositions = [];

    public IReadOnlyList<Node> widgets { get; set; } = [];
    public float startDelay { get; set; }

    /// <summary>Seconds between two widgets.</summary>
    public float delay { get; set; } = 0.2f;
    public float duration { get; set; } = 0.5f;
    public RevealType revealType { get; set; } = RevealType.scaleIn;

    protected override void OnCreate() => _destinationPositions = [.. widgets.Select(widget => widget.Position)];

    protected override void OnShow()
    {
        for (var i = 0; i < widgets.Count; i++)
            Reveal(widgets[i], _destinationPositions[i])?.Delay(startDelay + delay * i).Id(this);
    }

    // An unfinished animation starts again the next time.
    protected override void OnHide() => Tweens.KillId(this);

    private Tween? Reveal(Node widget, Vector2 goal)
    {
        switch (revealType)
        {
            case RevealType.scaleIn:
                widget.Scale = default;
                return widget.ScaleTo(1, duration).Ease(Ease.OutBack);
            case RevealType.fadeIn:
                // A widget without an OpacityGroup is not animated, but its turn in the stagger
                // still passes.
                if (widget.Get<OpacityGroup>() is not { } group)
                    return null;
                group.Alpha = 0;
                return group.FadeTo(1, duration);
            default:
                // The goal is the stored position, because a slide killed midway leaves the widget
                // elsewhere. Only one axis moves: for goal (50, 30), slideFromLeft starts at
                // (-1000, 30).
                widget.Position = revealType switch
                {
                    RevealType.slideFromLeft => goal with { X = -Aside },
                    RevealType.slideFromRight => goal with { X = Aside },
                    RevealType.slideFromTop => goal with { Y = Above },
                    _ => goal with { Y = -Above },
                };
                return widget.MoveTo(goal, duration);
        }
    }
}
