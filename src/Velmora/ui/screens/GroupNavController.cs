using System.Numerics;

namespace Velmora;

/// <summary>Changes between the pages inside a panel, with a slide animation.</summary>
public sealed class GroupNavController : Component
{
    public enum NavDirection
    {
        Forward,
        Backward,
        None,
    }

    private const float SlideTime = 0.15f;

    private Node? _currentGroup;

    public Node? GetCurrentGroup() => _currentGroup;

    public void SetCurrentGroup(Node? group) => _currentGroup = group;

    /// <summary>The next page is then shown without an animation.</summary>
    public void ClearCurrentGroup() => _currentGroup = null;

    public void NavigateToGroup(Node? target, NavDirection direction)
    {
        if (target == null || target == _currentGroup)
            return;
        var leaving = _currentGroup;
        _currentGroup = target;
        Tweens.Kill(target);
        target.On = true;
        if (leaving == null || direction == NavDirection.None)
        {
            if (leaving != null)
            {
                Tweens.Kill(leaving);
                leaving.On = false;
            }
            Place(target, 0);
            return;
        }
        var side = direction == NavDirection.Forward ? 1 : -1;
        Tweens.Kill(leaving);
        Slide(leaving, -side).OnEnd(() => leaving.On = false);
        Place(target, side);
        Slide(target, 0);
    }

    // Position as a multiple of the panel's width: at 1 or -1, the page is just out of sight.
    private static void Place(Node group, float x) =>
        (group.Box.AnchorMin, group.Box.AnchorMax) = (group.Box.AnchorMin with { X = x }, group.Box.AnchorMax with { X = x + 1 });

    private static Tween Slide(Node group, float x) =>
        group.AnchorTo(group.Box.AnchorMin with { X = x }, group.Box.AnchorMax with { X = x + 1 }, SlideTime);
}
