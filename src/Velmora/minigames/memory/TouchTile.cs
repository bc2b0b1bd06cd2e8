namespace Velmora;

/// <summary>Something on a board that answers when the finger comes down, not when it is lifted.</summary>
public abstract class TouchTile : Component, IPointerDown, IPressable
{
    private Action? _clickCallback;

    /// <summary>A touch counts.</summary>
    public bool pressEnabled = true;

    /// <summary>The state that the game gives it.</summary>
    public bool boolTag;

    public void NotifyOnPointerDown(Action callback) => _clickCallback = callback;

    public void OnPointerDown(PointerEvent e)
    {
        if (pressEnabled)
            _clickCallback?.Invoke();
    }
}
