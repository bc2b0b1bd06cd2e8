/*
 * Keeps the visible panel and popups in step with two stacks. The calls that set, push, swap or
 * pop a panel change the panel stack first and then call ChangePanels, which may put the change
 * off for an advertisement or an open popup before it slides or switches. Popups enter through
 * PushPopup and leave through ClosePopup. _waitingChange joins the two sides: it holds the panel
 * change that waits for a popup to close. The constructor also turns alert signals into popups and
 * hands them to their senders.
 */
using Engine;

namespace Velmora;

/// <summary>
/// Manages the screens of the main scene: a stack of panels, a stack of popups above them, the navigation bars, and popups that are
/// requested by signals.
/// </summary>
[Service(InMainScene = true)]
public sealed class DisplayManager : IDisposable
{
    public enum SlideDirection
    {
        NONE,
        LEFT,
        RIGHT,
    }

    /// <summary>
    /// Panels and bars share this time, so they arrive together.
    /// </summary>
    private const float SlideTime = 0.25f;

    /// <summary>Seconds to wait with messages after a round: opening its result would close them.</summary>
    public const float AfterResult = 1;

    private readonly Scope _diContainer;
    private readonly SignalBus _signalBus;
    private readonly Node _panelRoot,
        _popupRoot;
    private readonly BottomNavBar _bottomNavBar;
    private readonly TopNavBar _topNavBar;
    private readonly AdManager _adManager;
    private readonly ILocalUser _localUser;
    private readonly Lazy<MiniGameManager> _miniGameManager;
    private readonly ExperimentManager _experiments;
    /// <summary>
    /// Screens are stored under the short type name, level editors under the full type name and the
    /// game's key, so one editor type can have an instance for each game.
    /// </summary>
    private readonly Dictionary<string, IBasePanel> _loadedPanels = [];
    private readonly Stack<IAppPanel> _panelStack = new();
    /// <summary>
    /// The last entry is the top one. It is a list because a popup can also close from the middle.
    /// </summary>
    private readonly List<Popup> _popupStack = [];
    private readonly Subscriptions _untilDisposed = new();
    private readonly QueryAlertPopup.Factory _queryAlertPopupFactory;
    private readonly GenericConfirmationPopup.Factory _confirmationPopupFactory;
    /// <summary>
    /// The panel last put on the screen. While a change waits for an advertisement or a popup, it
    /// differs from the top of _panelStack.
    /// </summary>
    private IAppPanel? _shownPanel;
    /// <summary>
    /// The popup whose closing is awaited, and the panel change to run after it.
    /// </summary>
    private (Popup For, Action Change)? _waitingChange;
    /// <summary>
    /// Negative infinity makes SinceLastPopup infinite until the first popup closes, so a check for
    /// a minimum pause passes.
    /// </summary>
    private double _lastPopupClosed = double.NegativeInfinity;

    // The callback of the panel that is sliding in. It is called early when another change stops the animation.
    private Action? _completion;
    private string _previousGameDiscoveryPlacement = "Unknown";

    public DisplayManager(
        Scope container,
        SignalBus signalBus,
        MainCanvases canvases,
        BottomNavBar bottomNavBar,
        TopNavBar topNavBar,
        AdManager adManager,
        ILocalUser localUser,
        Lazy<MiniGameManager> miniGameManager,
        ExperimentManager experiments,
        AlertPopup.Factory alerts,
        QueryAlertPopup.Factory queries,
        GenericConfirmationPopup.Factory confirmations
    )
    {
        (_diContainer, _signalBus, _adManager, _localUser, _miniGameManager) = (
            container,
            signalBus,
            adManager,
            localUser,
            miniGameManager
        );
        (_panelRoot, _popupRoot, _bottomNavBar, _topNavBar) = (canvases.PanelCanvas, canvases.PopupCanvas, bottomNavBar, topNavBar);
        bottomNavBar.Node.SetParent(canvases.NavCanvas, Keep.Local);
        topNavBar.Node.SetParent(canvases.NavCanvas, Keep.Local);
        _experiments = experiments;
        (AlertPopupFactory, _queryAlertPopupFactory, _confirmationPopupFactory) = (alerts, queries, confirmations);
        signalBus.Subscribe<AlertSignal>(s =>
        {
            var alert = OpenAlert(s.Text, s.CompletionCallback, s.Sound);
            alert.Mood = s.Mood;
            // If neither a timer nor the sender closes the alert, the player must be able to.
            if (s is { timer: <= 0, referenceCallback: null })
                alert.SetDismissable();
            Hand(s, alert);
        });
        signalBus.Subscribe<LoadingSignal>(s => Hand(s, OpenLoading()));
        signalBus.Subscribe<QueryAlertSignal>(s => Hand(s, OpenQueryAlert(s.text, s.buttonTitleOne, s.buttonTitleTwo, s.responseCallback)));
        signalBus.Subscribe<ConfirmationPopupSignal>(s =>
            Hand(
                s,
                OpenConfirmationPopup(
                    s.Title,
                    s.Text,
                    s.ConfirmationButtonText,
                    s.DeclineButtonText,
                    s.ConfirmationPressed,
                    s.DismissPressed
                )
            )
        );
        signalBus.Subscribe<GameSelectionSourceSignal>(s => _previousGameDiscoveryPlacement = s.PlacementId);
        ScriptMessage_MinigameRecord.Subscribe(Display_NewRecordToaster).In(_untilDisposed);
    }

    /// <summary>
    /// Ends the subscription to new records and also a record popup that still waits for its timer.
    /// </summary>
    public void Dispose() => _untilDisposed.Dispose();

    public AlertPopup.Factory AlertPopupFactory { get; set; }

    public float width => Look.Width;
    public Popup? CurrentPopup => _popupStack.Count > 0 ? _popupStack[^1] : null;

    /// <summary>
    /// The popup that is visible again when the top one closes; null for none. Alerts are destroyed when they close and don't count.
    /// </summary>
    public Popup? PopupToComeBack => _popupStack.FindLast(popup => !popup._destroyAtClosure);

    /// <summary>
    /// Counts from the call that closed the popup, not from the end of its animation.
    /// </summary>
    public double SinceLastPopup => App.Clock.RawTime - _lastPopupClosed;
    public int PanelStackCount => _panelStack.Count;
    public IAppPanel? CurrentPanel => _panelStack.Count > 0 ? _panelStack.Peek() : null;
    public string CurrentLocation => CurrentPanel?.AnalyticsName ?? "Unknown";
    public string LastGameDiscoveryPlacement => _previousGameDiscoveryPlacement;

    // ---- panels

    /// <summary>The only instance of a screen, created on first use.</summary>
    public T FindPanel<T>()
        where T : class, IBasePanel => (T)FindPanel(typeof(T));

    public IBasePanel FindPanel(Type type)
    {
        if (_loadedPanels.TryGetValue(type.Name, out var known))
            return known;
        return _loadedPanels[type.Name] = (IBasePanel)_diContainer.Get(type);
    }

    /// <summary>The level editor of a game, created on first use; null for a game without one.</summary>
    public void LoadGameLabPanel<T>(string minigameKey, Action<T?>? callback = null)
        where T : class, IBasePanel
    {
        var key = $"{typeof(T).FullName}.{minigameKey}";
        // The editor is requested only if the key is not stored yet. For a game without one, panel
        // stays null and the callback receives null.
        if (
            !_loadedPanels.TryGetValue(key, out var panel)
            && _miniGameManager.Value.GetGameLabPanelPrefab(minigameKey, _diContainer) is { } editor
        )
        {
            panel = editor.Get<T>();
            // A missing component is not stored, so the next call tries again.
            if (panel != null)
                _loadedPanels[key] = panel;
            editor.On = false;
        }
        callback?.Invoke(panel as T);
    }

    /// <summary>Whether the panel is on the stack.</summary>
    public bool IsOpen(IAppPanel panel) => _panelStack.Contains(panel);

    public bool IsRootPanel(IAppPanel panel) => _panelStack.Count == 1 && _panelStack.Peek() == panel;

    public T SetRootPanelGeneric<T>(bool animate = true, Action<T>? completion = null)
        where T : class, IAppPanel => SetRootPanel(FindPanel<T>(), animate, completion);

    public T SetRootPanel<T>(T panel, bool animate = true, Action<T>? completion = null)
        where T : class, IAppPanel
    {
        // The panel is already alone on the stack: nothing moves, and the completion runs at once.
        if (IsRootPanel(panel))
        {
            completion?.Invoke(panel);
            return panel;
        }
        // The top panel is kept apart because ChangePanels animates or hides it. With A, B, C on
        // the stack and A as the new root, C becomes current, B is switched off, and A is pushed
        // onto the empty stack.
        var current = _panelStack.TryPop(out var top) ? top : null;
        while (_panelStack.TryPop(out var other))
        {
            // Covered panels can still be active through GoesOnBelow, and no later step would
            // switch them off.
            if (other != panel && other != current)
                other.gameObject.On = false;
        }

        _panelStack.Push(panel);
        ChangePanels(current, panel, animate ? SlideDirection.LEFT : SlideDirection.NONE, () => completion?.Invoke(panel));
        return panel;
    }

    public T PushGeneric<T>(bool animate = true, Action<T?>? completion = null, Popup? popupToKeepOpen = null)
        where T : class, IAppPanel
    {
        var panel = FindPanel<T>();
        PushPanel(panel, animate, completion, popupToKeepOpen);
        return panel;
    }

    public void PushPanel<T>(T? panel, bool animate = true, Action<T?>? completion = null, Popup? popupToKeepOpen = null)
        where T : class, IAppPanel
    {
        // Nothing to open, or already on top: the caller still gets its completion.
        if (panel == null || CurrentPanel == panel)
        {
            completion?.Invoke(panel);
            return;
        }
        var current = CurrentPanel;
        // The push must come before ChangePanels, which gives up when next is not the top of the
        // stack.
        _panelStack.Push(panel);
        ChangePanels(current, panel, animate ? SlideDirection.LEFT : SlideDirection.NONE, () => completion?.Invoke(panel));
    }

    public T SwapGeneric<T>(bool animate = true, Action<T?>? completion = null, Popup? popupToKeepOpen = null)
        where T : class, IAppPanel
    {
        var panel = FindPanel<T>();
        SwapPanel(panel, animate, completion, popupToKeepOpen);
        return panel;
    }

    public void SwapPanel<T>(T? panel, bool animate = true, Action<T?>? completion = null, Popup? popupToKeepOpen = null)
        where T : class, IAppPanel
    {
        if (panel == null || CurrentPanel == panel)
        {
            completion?.Invoke(panel);
            return;
        }
        var current = _panelStack.TryPop(out var top) ? top : null;
        // If the wanted panel lies directly below, it is uncovered and not pushed twice: A, B
        // swapped to A leaves just A.
        if (CurrentPanel != panel)
            _panelStack.Push(panel);
        ChangePanels(current, panel, animate ? SlideDirection.LEFT : SlideDirection.NONE, () => completion?.Invoke(panel));
    }

    private IAppPanel Home => _experiments.gamesAreHome ? FindPanel<PvpGameSelectorPanel>() : FindPanel<AsyncGamesPanel>();

    /// <summary>Shows the home screen, which depends on the experiment.</summary>
    public void GoHome(bool animate = true) => SetRootPanel(Home, animate);

    /// <summary>Returns to the previous panel, or to the home screen if there is none.</summary>
    public IAppPanel Pop(bool animate = true, Action? completion = null)
    {
        var current = _panelStack.TryPop(out var top) ? top : null;
        // The stack must not stay empty, so the home screen takes the place of the last panel.
        if (_panelStack.Count == 0)
            _panelStack.Push(Home);
        var revealed = _panelStack.Peek();
        // Going back from the home screen as the only panel finds the same panel again. Nothing
        // changes, and the completion is not called.
        if (revealed == current)
            return revealed;
        // Set before the change, so the panel can read it while it is being shown. AppPanel clears
        // it when the panel hides.
        revealed.isOpenedFromBack = true;
        ChangePanels(current, revealed, animate ? SlideDirection.RIGHT : SlideDirection.NONE, completion);
        return revealed;
    }

    /// <summary>Changes the visible panel, after an advertisement if one is due, and after all popups are closed.</summary>
    public void ChangePanels(IAppPanel? current, IAppPanel next, SlideDirection direction = SlideDirection.NONE, Action? completion = null)
    {
        // Another change was requested while this one waited. That one shows the current panel.
        if (next != CurrentPanel)
        {
            // The replaced change still completes, so its caller is not left waiting.
            completion?.Invoke();
            return;
        }
        // Starts over with the same arguments. All checks run again, because the stack or the
        // popups may have changed during the wait.
        void Retry() => ChangePanels(current, next, direction, completion);
        // When this returns true, the change ends here and goes on only when the ad manager calls
        // Retry.
        if (_adManager.showInterstitialIfNeeded(Retry))
            return;
        _waitingChange = null;
        // Each pass closes one popup. With two open, the first retry finds the second one and
        // closes it too, and the next retry shows the panel.
        if (CurrentPopup is { } popup)
        {
            // Recorded before Close, which may finish at once without animation. The retry clears
            // it, so ClosePopup does not run the same change a second time.
            _waitingChange = (popup, Retry);
            popup.Close(direction != SlideDirection.NONE, Retry);
            return;
        }
        // The panel may never have been shown, if its change was replaced. Then the one on the screen is closed.
        current = _shownPanel ?? current;
        // Updated before any animation starts, because the end of a slide compares it with the
        // leaving panel.
        _shownPanel = next;
        // Taken out first, since Slide stores its own completion in the same field. It runs after
        // the new panel is set up, so the caller of the interrupted change is still answered.
        var replaced = _completion;
        _completion = null;
        // A slide needs two different panels. The first panel of the session has none before it
        // and goes through Switch even when animation is wanted.
        if (direction != SlideDirection.NONE && current != null && current != next)
            Slide(current, next, direction, completion);
        else
            Switch(current, next, direction, completion);
        replaced?.Invoke();
    }

    private void Slide(IAppPanel current, IAppPanel next, SlideDirection direction, Action? completion)
    {
        // Negative moves to the left: the old panel leaves to -width while the new one starts at
        // +width and ends at 0. RIGHT mirrors this.
        var distance = direction == SlideDirection.LEFT ? -width : width;
        SlideBar(_bottomNavBar.Node, next.wantsNavBar, distance);
        SlideBar(_topNavBar.Node, next.wantsTopBar, distance);

        current.OnClose();
        var leaving = current.gameObject;
        Tweens.Kill(leaving);
        leaving
            .MoveTo(new(distance, 0), SlideTime)
            .OnEnd(() =>
            {
                // The panel may have been opened again meanwhile.
                if (_shownPanel != current && !GoesOnBelow(current))
                    leaving.On = false;
            });

        var entering = next.gameObject;
        // An unfinished slide of the same panel would pull it away from its new start position.
        Tweens.Kill(entering);
        Lift(entering);
        entering.Position = new(-distance, 0);
        entering.On = true;
        if (next.wantsNavBar)
            _bottomNavBar.SetToggleState(next.toggleState);
        // Waits a frame and checks again, because another change may have covered the panel by
        // then.
        Frames.Next(() =>
        {
            if (CurrentPanel == next)
                next.PresentOverlaysAndPopups();
        });
        // Kept so that ChangePanels can call it early if another change interrupts this slide.
        _completion = completion;
        entering
            .MoveTo(default, SlideTime)
            .OnEnd(() =>
            {
                // Cleared before the call: if the completion starts another panel change, that
                // change must not run it again.
                _completion = null;
                completion?.Invoke();
                _signalBus.Fire(new PanelWasPresentedSignal { panel = next });
            });
    }

    /// <summary>Moves the panel in front of all others. A game that stays active below could otherwise take its taps.</summary>
    private void Lift(Node panel)
    {
        panel.SetParent(_panelRoot, Keep.Local);
        panel.Index = int.MaxValue;
    }

    /// <summary>
    /// The wish to go on counts only while the panel is on the stack. One that was popped or
    /// swapped out is switched off.
    /// </summary>
    private bool GoesOnBelow(IAppPanel panel) => panel.GoesOnBelow && IsOpen(panel);

    /// <summary>
    /// A visible bar that is not wanted slides out with the old panel, and a wanted one that is
    /// hidden or still moving slides in. A bar that is wanted and at rest is not touched.
    /// </summary>
    private static void SlideBar(Node bar, bool wanted, float distance)
    {
        if (bar.On && !wanted)
        {
            Tweens.Kill(bar);
            bar.MoveXTo(distance, SlideTime).OnEnd(() => bar.On = false);
        }
        else if (wanted && (!bar.On || Tweens.Any(bar)))
        {
            Tweens.Kill(bar);
            // A hidden bar starts on the side the new panel comes from. One caught in the middle
            // of a slide returns from where it is.
            if (!bar.On)
                bar.Position = new(-distance, bar.Position.Y);
            bar.On = true;
            bar.MoveXTo(0, SlideTime);
        }
    }

    private void Switch(IAppPanel? current, IAppPanel next, SlideDirection direction, Action? completion)
    {
        // With a direction given, Switch is reached only without an old panel or with the same
        // one, so there is nothing to hide.
        if (direction == SlideDirection.NONE && current != null && current != next)
        {
            Tweens.Kill(current.gameObject);
            if (!GoesOnBelow(current))
                current.gameObject.On = false;
            current.OnClose();
        }
        var entering = next.gameObject;
        Tweens.Kill(entering);
        Lift(entering);
        SetBar(_bottomNavBar.Node, next.wantsNavBar);
        SetBar(_topNavBar.Node, next.wantsTopBar);
        // A panel without an area of its own leaves the last highlight as it is.
        if (next.wantsNavBar && next.toggleState != NavToggleButton.ToggleState.NONE)
            _bottomNavBar.SetToggleState(next.toggleState);
        entering.Position = default;
        entering.On = true;
        // Runs before the signal and the overlays, so what the caller sets on the panel is in
        // place when they check their conditions.
        completion?.Invoke();
        _signalBus.Fire(new PanelWasPresentedSignal { panel = next });
        next.PresentOverlaysAndPopups();
    }

    private static void SetBar(Node bar, bool wanted)
    {
        Tweens.Kill(bar);
        // An interrupted slide may have left the bar beside the screen. Only x is reset; the
        // height stays.
        bar.Position = new(0, bar.Position.Y);
        bar.On = wanted;
    }

    /// <summary>
    /// For a panel whose wantsTopBar changes while it is open. The bar jumps without a slide, and
    /// nothing happens on an empty stack.
    /// </summary>
    public void RefreshTopBar()
    {
        if (CurrentPanel is { } panel)
            SetBar(_topNavBar.Node, panel.wantsTopBar);
    }

    // ---- popups

    public T OpenPopup<T>(bool animate = true, Action? completion = null)
        where T : Popup
    {
        var popup = FindPanel<T>();
        popup.Open(animate, completion);
        return popup;
    }

    /// <summary>Opens a popup above the current one, which stays open.</summary>
    public T OpenAbove<T>()
        where T : Popup
    {
        var popup = FindPanel<T>();
        PushPopup(popup);
        return popup;
    }

    // Alerts have the same name, so the animations are identified by the popup itself.
    private static object Opening(Popup popup) => (popup, "open");

    private static object Closing(Popup popup) => (popup, "close");

    public void PushPopup(Popup popup, bool animate = true, Action? completion = null)
    {
        // A popup that is already open moves to the top and is never in the list twice.
        _popupStack.Remove(popup);
        _popupStack.Add(popup);
        popup.Node.SetParent(_popupRoot, Keep.Local);
        popup.Node.Index = int.MaxValue;
        // Stops a closing animation that still runs, so it does not fade the popup while it opens
        // again.
        Tweens.KillId(Closing(popup));
        // The popup was reopened before it had closed. A panel that waits for that is shown anyway.
        if (_waitingChange is { } waiting && waiting.For == popup)
            Frames.Next(waiting.Change);
        popup.Node.On = true;
        popup.Closing = false;
        DimOnce();
        if (!animate)
        {
            popup.PresentOverlaysAndPopups();
            completion?.Invoke();
            return;
        }
        // The overlays wait for the next frame, so the alert methods can push a popup first and
        // fill it with Setup in the same call.
        Frames.Next(popup.PresentOverlaysAndPopups);
        var opening = popup.PlayOpenAnimation().Id(Opening(popup));
        if (completion != null)
            opening.OnEnd(completion);
    }

    public void SwapPopup(Popup popup, bool animate = true, Action? completion = null)
    {
        // Swapping a popup with itself must not close it; it is only pushed again.
        if (CurrentPopup is { } current && current != popup)
            current.Close(animate);
        PushPopup(popup, animate, completion);
    }

    public void ClosePopup(Popup? popup, bool animate = true, Action? completion = null)
    {
        // The completion is not called in this case.
        if (popup == null)
        {
            Log.Error("Attempting to close a null panel");
            return;
        }
        Log.Info("[Display Manager] Closing popup " + popup.Node.Name);
        // It may not be the top one. A closed popup that stayed in the stack would catch all taps.
        _popupStack.Remove(popup);
        _lastPopupClosed = App.Clock.RawTime;
        popup.Closing = true;
        if (!animate)
        {
            // An animated close may already be running when the popup is closed at once. Both
            // animations must stop, or they would go on with a hidden popup.
            Tweens.KillId(Opening(popup));
            Tweens.KillId(Closing(popup));
            popup.Node.On = false;
            // Comes after the node is off, so the dimmer of the popup below is the last one found
            // and comes on.
            DimOnce();
            completion?.Invoke();
            // A panel that waited for the closing animation is shown now.
            if (_waitingChange is { } waiting && waiting.For == popup)
                waiting.Change();
            return;
        }
        Tweens.KillId(Opening(popup));
        popup
            .PlayCloseAnimation()
            .Id(Closing(popup))
            .OnEnd(() =>
            {
                Log.Info("[Display Manager] Finished animating " + popup.Node.Name);
                // The popup was pushed again during the animation. It stays visible, and the
                // completion is skipped.
                if (_popupStack.Contains(popup))
                    return;
                Log.Info("[Display Manager] Completing Close " + popup.Node.Name);
                completion?.Invoke();
                // The callback may have opened the popup again.
                if (!_popupStack.Contains(popup))
                    popup.Node.On = false;
                DimOnce();
            });
    }

    /// <summary>
    /// Only the top popup dims the screen, so that several don't make it black. Popups that slide in fade their own dimmer and are
    /// ignored here.
    /// </summary>
    private void DimOnce()
    {
        // Children are in drawing order, so the last dimmer belongs to the top popup: of three,
        // only the third stays on. A popup that is still closing counts until its node is off.
        var dimmers = _popupRoot
            .Children.Where(popup => popup.On && popup.Exists())
            .SelectMany(popup => popup.Children)
            .Where(part => part.Name == PopupFrame.Dimmer && part.Get<OpacityGroup>() == null)
            .ToList();
        foreach (var dimmer in dimmers)
            dimmer.On = dimmer == dimmers[^1];
    }

    // ---- alerts

    public AlertPopup OpenLoading() => OpenAlert("Loading", sound: "");

    public AlertPopup OpenAlert(string text, Action? completionCallback = null, string sound = "popupOpen")
    {
        var popup = AlertPopupFactory.Create();
        // Set before the push, which starts the opening. OpenLoading passes an empty name.
        popup.OpenSound = sound;
        PushPopup(popup);
        popup.Setup(text, completionCallback);
        return popup;
    }

    /// <summary>
    /// An empty title gives no button. With both empty, the callback receives -1 when the popup
    /// closes.
    /// </summary>
    public QueryAlertPopup OpenQueryAlert(
        string text,
        string buttonTitleOne = "",
        string buttonTitleTwo = "",
        Action<int>? responseCallback = null
    )
    {
        var popup = _queryAlertPopupFactory.Create();
        PushPopup(popup);
        popup.Setup(text, buttonTitleOne, buttonTitleTwo, responseCallback);
        return popup;
    }

    /// <summary>
    /// The actions are optional: a button without one only closes the popup.
    /// </summary>
    public GenericConfirmationPopup OpenConfirmationPopup(
        string title,
        string text,
        string confirmationButtonText = "",
        string declineButtonText = "",
        Action? confirmationPressed = null,
        Action? dismissPressed = null
    )
    {
        var popup = _confirmationPopupFactory.Create();
        PushPopup(popup);
        popup.Setup(title, text, confirmationButtonText, declineButtonText, confirmationPressed, dismissPressed);
        return popup;
    }

    /// <summary>
    /// Finishes a request made by signal: a timer above 0 is set on the popup, and the sender
    /// receives the popup itself, so it can change or close it later.
    /// </summary>
    private static void Hand<T>(PopupSignal<T> signal, T popup)
        where T : Popup
    {
        if (signal.timer > 0)
            popup.SetTimer(signal.timer);
        signal.referenceCallback?.Invoke(popup);
    }

    /// <summary>
    /// Ignores records without data, and all records while the session count is 0 or 1.
    /// </summary>
    public void Display_NewRecordToaster(ScriptMessage_MinigameRecord record)
    {
        if (_localUser.sessionCount <= 1 || record.Data == null)
            return;
        var message = new NewRecordMessage();
        Json.Fill(record.Data.JSON, message);
        // The stats are updated at once; only the popup waits, so the result of the round can open
        // first.
        _localUser.UpdateMinigameStats(message);
        App.Timers.After(AfterResult, () => OpenPopup<NewRecordPopup>().Init(message)).In(_untilDisposed);
    }
}
