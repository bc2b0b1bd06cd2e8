using R3;

namespace Engine;

/// <summary>A button without a look of its own. The component that draws it listens to <see cref="Held"/>.</summary>
public class Button : Component, IControl, IPointerDown, IPointerUp, IPointerClick
{
    private bool _interactable = true;
    private Subject<Unit>? _clicks;

    public event Action? Clicked;

    /// <summary>True when pressed, false when released.</summary>
    public event Action<bool>? Held;
    public event Action<bool>? InteractableChanged;

    /// <summary>Key of the sound for a click. Empty for none.</summary>
    public string ClickSound { get; set; } = "";

    public Observable<Unit> Clicks => _clicks ??= new Subject<Unit>().In(UntilDestroyed);

    public bool IsHeld { get; private set; }

    public bool Interactable
    {
        get => _interactable;
        set
        {
            if (_interactable == value)
                return;
            _interactable = value;
            if (!value)
                Hold(false);
            InteractableChanged?.Invoke(value);
        }
    }

    private bool Reacts => _interactable && PointerSystem.Interactable(Node);

    void IPointerDown.OnPointerDown(PointerEvent e)
    {
        if (Reacts)
            Hold(true);
    }

    void IPointerUp.OnPointerUp(PointerEvent e) => Hold(false);

    void IPointerClick.OnPointerClick(PointerEvent e)
    {
        if (Reacts)
            Click();
    }

    private void Hold(bool held)
    {
        if (IsHeld == held)
            return;
        IsHeld = held;
        Held?.Invoke(held);
    }

    /// <summary>Clicks as if the player had pressed it, also while it is not interactable.</summary>
    public virtual void Click()
    {
        if (ClickSound.Length > 0)
            App.Host.Sounds.Play(ClickSound);
        Clicked?.Invoke();
        _clicks?.OnNext(Unit.Default);
    }

    protected override void OnHide() => Hold(false);
}
