using Engine;

namespace Velmora;

public interface IAppPanel : IBasePanel
{
    NavToggleButton.ToggleState toggleState { get; }
    bool wantsNavBar { get; }
    bool wantsTopBar { get; }
    Node gameObject { get; }
    bool isOpenedFromBack { get; set; }

    /// <summary>True keeps the panel active while another panel covers it.</summary>
    bool GoesOnBelow => false;
}

/// <summary>A full screen on the panel stack.</summary>
public abstract class AppPanel : BasePanel, IAppPanel
{
    private Routine? _inTurn;

    /// <summary>True when the player returned to this panel from another one.</summary>
    public bool isOpenedFromBack { get; set; }
    public virtual NavToggleButton.ToggleState toggleState => NavToggleButton.ToggleState.NONE;
    public virtual bool wantsNavBar => true;
    public virtual bool wantsTopBar => true;

    /// <summary>True while the panel still shows an animation about past events. Popups wait until it is false.</summary>
    public virtual bool IsInitializing => false;
    public virtual bool isRootPanel => _displayManager.IsRootPanel(this);
    public Node gameObject => Node;

    /// <summary>
    /// Shows the popup, if its conditions are met, as soon as the panel is ready and has no other overlay. Several wait for one
    /// another.
    /// </summary>
    public void Celebrate<T>()
        where T : ConditionalPopup => Celebrate(() => ShowConditionalPopup<T>());

    public void Celebrate(Action show) => Run(Celebration(show));

    private IEnumerator<Wait> Celebration(Action show)
    {
        while (currentOverlay != OverlayTypes.none || IsInitializing || Tweens.Any(Node))
            yield return Wait.Frame;
        show();
    }

    /// <summary>True while messages from the time of the player's absence are being shown. Tutorials wait until it is false.</summary>
    internal bool IsCelebrating => _inTurn is { Running: true };

    /// <summary>Shows one celebration after another. Each waits until everything that the one before has opened is closed.</summary>
    protected void CelebrateInTurn(params Action[] celebrations)
    {
        if (!IsCelebrating)
            _inTurn = Run(InTurn(celebrations));
    }

    /// <summary>Shows the popup as soon as nothing else is open, for events that occur while the player is on this panel.</summary>
    protected void CelebrateLater<T>()
        where T : ConditionalPopup => Run(InTurn([() => ShowConditionalPopup<T>()]));

    /// <summary>Shows the messages that wait for the player on the home screen. Both versions of the home screen call it.</summary>
    protected void CelebrateAtHome()
    {
        CelebrateInTurn(
            () => ShowConditionalPopup<LeaguesCompletePopup>(),
            () => ShowConditionalPopup<TournamentCollectRewardsPopup>(),
            () => ShowConditionalPopup<DailyRewardsPopup>(),
            () => ShowConditionalPopup<LevelUpPopup>(),
            () => ShowConditionalPopup<UnsavedLevelPopup>(),
            () => _displayManager.FindPanel<LinkAccountsPopup>().OfferOnce(),
            () => ShowConditionalPopup<RateUsPopup>()
        );
    }

    // Also true when the last popup has opened another panel: this panel must not open popups there.
    private bool IsBusy =>
        currentOverlay != OverlayTypes.none || _displayManager.CurrentPopup != null || IsGuided || _displayManager.CurrentPanel != this;

    private IEnumerator<Wait> InTurn(Action[] celebrations)
    {
        // The start screen would cover the first one.
        while (App.Scenes.All<VelmoraLoader>().Count > 0)
            yield return Wait.Frame;
        foreach (var show in celebrations)
        {
            while (IsBusy)
                yield return Wait.Frame;
            show();
        }
    }

    protected override void OnHide()
    {
        isOpenedFromBack = false;
        base.OnHide();
    }
}
