using Engine;

namespace Velmora;

public interface IPopupAnimator
{
    Tween OpenAnimation();
    Tween CloseAnimation();
}

/// <summary>A dialog above the panels.</summary>
public class Popup : BasePanel, IPopupAnimator
{
    protected const float animDuration = 0.4f;

    public enum OpenType
    {
        Push = 5,
        Swap = 10,
    }

    private IPopupAnimator? _popupAnimator;
    private IDisposable? _autocloseTimer;
    private Action? _closeCallback;
    private bool _closing;

    /// <summary>Swap closes the current popup first; Push opens above it.</summary>
    public OpenType _openType { get; set; } = OpenType.Swap;
    public ClickReaction? _dismissButton { get; set; }
    public bool _destroyAtClosure { get; set; }

    /// <summary>Key of the sound for opening; empty for none, such as for "Loading".</summary>
    public string OpenSound { get; set; } = "popupOpen";

    protected bool ClosesByItself => _autocloseTimer != null;

    public IPopupAnimator PopupAnimator =>
        _popupAnimator ??= Node.Components.OfType<IPopupAnimator>().FirstOrDefault(animator => !ReferenceEquals(animator, this)) ?? this;

    protected override void OnStart()
    {
        if (_dismissButton == null)
            return;
        _dismissButton.Clicked += HandleDismiss;
        _dismissButton.ClickSound = "popupClose";
    }

    protected override void OnHide()
    {
        base.OnHide();
        ResetVisuals();
    }

    protected override void OnFrame()
    {
        if (_dismissButton is { ActiveAndEnabled: true } close && _chrome.Interactable && App.Host.Keyboard.Pressed(Key.Escape))
            close.OnPointerClick(null);
        if (App.Host.Keyboard.Pressed(Key.Enter) && _chrome.Interactable && _displayManager.CurrentPopup == this && !IsTypedBehind)
            OnlyAnswer()?.Click.OnPointerClick(null);
    }

    /// <summary>True while the player is typing in a text field behind the popup: Enter must not press a button here.</summary>
    private bool IsTypedBehind => App.Host.Keyboard.Focus is Component written && written.Node.FindParent<Popup>() != this;

    // The button that Enter presses; null for none. It is the only answer, doesn't delete or spend anything, and is not covered.
    private RaisedButton? OnlyAnswer()
    {
        var buttons = Node.FindChildren<RaisedButton>().FindAll(button => button.Click.Interactable);
        // The close button doesn't count as an answer, unless it is the only button and has a text, such as "Got it".
        if (buttons is not [{ Text.Length: > 0 }])
            buttons.RemoveAll(button => button.Click == _dismissButton);
        return buttons is [{ Kind: not ButtonKind.Destructive, Spends: false } only] && HitTest.Reaches(only.Node) ? only : null;
    }

    /// <summary>True disables the buttons while the popup closes.</summary>
    internal bool Closing
    {
        set
        {
            _closing = value;
            _chrome.Interactable = !value && !IsResting;
        }
    }

    protected override void Wake()
    {
        base.Wake();
        Closing = _closing;
    }

    public virtual void Open(bool animated = true, Action? completion = null)
    {
        if (_openType == OpenType.Swap)
            _displayManager.SwapPopup(this, animated, completion);
        else if (_openType == OpenType.Push)
            _displayManager.PushPopup(this, animated, completion);
    }

    public void Close(bool animated = true, Action? completion = null)
    {
        OnClose();
        _autocloseTimer?.Dispose();
        _autocloseTimer = null;
        _displayManager.ClosePopup(
            this,
            animated,
            () =>
            {
                completion?.Invoke();
                OnCloseComplete();
                if (_destroyAtClosure)
                    Node.Destroy();
            }
        );
    }

    /// <summary>Calls the action once after the popup has closed. A second call replaces the action.</summary>
    public void NotifyOnClose(Action? action) => _closeCallback = action;

    protected internal override void OnCloseComplete()
    {
        var callback = _closeCallback;
        _closeCallback = null;
        callback?.Invoke();
    }

    /// <summary>Closes the popup automatically after this many seconds.</summary>
    public void SetTimer(float duration)
    {
        _autocloseTimer?.Dispose();
        _autocloseTimer = App.Timers.After(duration, OnTimerExpired).In(UntilDestroyed);
        OnTimerSet(duration);
    }

    protected virtual void HandleDismiss() => Close(true);

    protected virtual void OnTimerExpired() => Close(true);

    protected virtual void OnTimerSet(float duration) { }

    public virtual Tween PlayOpenAnimation()
    {
        if (OpenSound.Length > 0)
            App.Host.Sounds.Play(OpenSound);
        return PopupAnimator.OpenAnimation();
    }

    public virtual Tween PlayCloseAnimation() => PopupAnimator.CloseAnimation();

    public virtual Tween OpenAnimation()
    {
        _chrome.Node.Scale = new(0.5f);
        _chrome.Alpha = 0;
        return new Sequence(Node).Append(_chrome.Node.ScaleTo(1, animDuration).Ease(Ease.OutBack)).Join(_chrome.FadeTo(1, 0.1f));
    }

    public virtual Tween CloseAnimation() =>
        new Sequence(Node).Append(_chrome.Node.ScaleTo(0.5f, animDuration).Ease(Ease.InBack)).Join(_chrome.FadeTo(0, 0.1f).Delay(0.3f));

    protected virtual void ResetVisuals()
    {
        if (_chrome == null)
            return;
        _chrome.Node.Scale = new(1);
        _chrome.Alpha = 1;
    }
}
