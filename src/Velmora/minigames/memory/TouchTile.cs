namespace Velmora;

/// <summary>A tile that reacts when it is pressed, not when the finger is lifted.</summary>
public abstract class TouchTile : Component, IPointerDown, IPressable
{
    private Action? _clickCallback;

    /// <summary>False: presses are ignored.</summary>
    public bool pressEnabled = true;

    /// <summary>State that the game sets, such as marked or not.</summary>
    public bool boolTag;

    public void NotifyOnPointerDown(Action callback) => _clickCallback = callback;

    public void OnPointerDown(PointerEvent e)
    {
        if (pressEnabled)
            _clickCallback?.Invoke();
    }
}
