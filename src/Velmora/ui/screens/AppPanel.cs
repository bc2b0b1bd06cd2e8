using Engine;

namespace Velmora;

public interface IAppPanel : IBasePanel
{
    NavToggleButton.ToggleState toggleState { get; }
    bool wantsNavBar { get; }
    bool wantsTopBar { get; }
    Node gameObject { get; }
    bool isOpenedFromBack { get; set; }

    /// <summary>Goes on unseen while another panel lies above it.</summary>
    bool GoesOnBelow => false;
}

/// <summary>A full screen on the panel stack.</summary>
public abstract class AppPanel : BasePanel, IAppPanel
{
    private Routine? _inTurn;

    /// <summary>Whether the way back led here.</summary>
    public bool isOpenedFromBack { get; set; }
    public virtual NavToggleButton.ToggleState toggleState => NavToggleButton.ToggleState.NONE;
    public virtual bool wantsNavBar => true;
    public virtual bool wantsTopBar => true;

    /// <summary>Still showing how things came about; popups wait until it is done.</summary>
    public virtual bool IsInitializing => false;
    public virtual bool isRootPanel => _displayManager.IsRootPanel(this);
    public Node gameObject => Node;

    /// <summary>
    /// Shows the popup, if it wants to be shown, as soon as the page stands and no other overlay does: celebrations wait for one
    /// another, and none is lost.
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

    /// <summary>What waited for the player is still being shown; guidance comes after it.</summary>
    internal bool IsCelebrating => _inTurn is { Running: true };

    /// <summary>
    /// After a long absence much waits: each celebration, with all that it opens, follows the one before without the player
    /// leaving the page.
    /// </summary>
    protected void CelebrateInTurn(params Action[] celebrations)
    {
        if (!IsCelebrating)
            _inTurn = Run(InTurn(celebrations));
    }

    /// <summary>Something has come up while the player is here: it shows when nothing else is open.</summary>
    protected void CelebrateLater<T>()
        where T : ConditionalPopup => Run(InTurn([() => ShowConditionalPopup<T>()]));

    /// <summary>What waits for the player on the home screen, whichever of the two it is.</summary>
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

    // The last popup may have led away: nothing of this page opens over the next.
    private bool IsBusy =>
        currentOverlay != OverlayTypes.none || _displayManager.CurrentPopup != null || IsGuided || _displayManager.CurrentPanel != this;

    private IEnumerator<Wait> InTurn(Action[] celebrations)
    {
        // Nobody would see the first one behind the splash.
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
