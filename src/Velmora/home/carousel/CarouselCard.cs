using System.Numerics;

namespace Velmora;

/// <summary>A large card of a carousel, which shows one card at a time in the middle.</summary>
public abstract class CarouselCard : Component, IScrollSnapTransitionEffect
{
    private const float Centred = 0.001f;

    private bool _isCentered;

    public AnimatedFlair? AnimatedFlair { get; private set; }

    /// <summary>Called when the card has stopped in the middle. Set by the carousel.</summary>
    public Action<CarouselCard>? OnCentered { get; set; }

    /// <summary>Fires when <see cref="shouldShow"/> has changed.</summary>
    public event Action? OnShouldShowChanged;

    /// <summary>Whether the card is shown. Read each time the carousel is built.</summary>
    public virtual bool shouldShow => true;

    public bool IsCentered
    {
        get => _isCentered;
        private set
        {
            if (_isCentered == value)
                return;
            _isCentered = value;
            if (AnimatedFlair != null)
                AnimatedFlair.Enabled = value;
            if (value)
                OnCentered?.Invoke(this);
        }
    }

    protected void TellShouldShowChanged() => OnShouldShowChanged?.Invoke();

    protected override void OnCreate()
    {
        AnimatedFlair = Node.Get<AnimatedFlair>();
        if (AnimatedFlair != null)
            AnimatedFlair.Enabled = false;
    }

    public virtual void UpdateTransitionEffect(Vector2 displacementFromCenter, SnapScroller view) =>
        IsCentered =
            view.Panels[view.NearestPanel] == Node
            && !view.Dragging
            && MathF.Abs(displacementFromCenter.X / (view.Viewport.Box.Size.X / 2)) <= Centred;
}
