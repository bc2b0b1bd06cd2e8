/*
 * Shows the player's balances above the screen that asks for them. Each request names a source
 * node and is ranked one above that node's canvas; Refresh picks the highest request and shows or
 * fades the bar to match. A request ends through RemoveRequest, when its source is hidden, or
 * after AwardTime if the bar made it for an award. Refresh has to settle the list of requests and
 * _allowNavigation before it calls Show, because PlaceOn reads both.
 */
namespace Velmora;

/// <summary>
/// The balances at the top of the screen. The bar is shown above screens that request it, and briefly when an award arrives.
/// </summary>
[Screen("Nav")]
public sealed class CurrencyBar : Component
{
    private const float Height = 92,
        FadeTime = 0.25f,
        AwardTime = 2;
    private const float PlateWidth = 574,
        PlateMiddle = 393;

    /// <summary>
    /// As a record it compares by value: two awards on the same node are equal, and Remove takes
    /// out the first of them. Each timer still ends one.
    /// </summary>
    public sealed record DisplayRequest(Node source, int sortingOrder, bool allowNavigation)
    {
        /// <summary>The request only shows an award.</summary>
        internal bool IsAward { get; init; }
    }

    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    private readonly List<DisplayRequest> _displayRequests = [];
    private OpacityGroup _chrome = null!;
    private CanvasLayer _canvas = null!;
    private ClickReaction _statsButton = null!;
    private Node _plate = null!;
    private bool _isShowing,
        _allowNavigation;

    /// <summary>Where rewards fly that are not currencies.</summary>
    public Node ItemAnimationTarget { get; private set; } = null!;

    protected override void OnCreate()
    {
        _chrome.Alpha = 0;
        _chrome.BlocksHits = false;
        _signalBus
            .Subscribe<AnimateCurrencySignal>(signal =>
            {
                // Spending carries a negative amount: it does not open the bar, but while the bar
                // is showing it adds an award request as well.
                if (signal.Amount > 0 || _isShowing)
                    OnAnimateCurrency();
            })
            .In(UntilDestroyed);
        _statsButton.Clicked += () =>
        {
            if (_allowNavigation)
                _displayManager.PushGeneric<FullPlayerProfilePanel>().Player = _localUser;
        };
    }

    /// <summary>Shows the bar above the source's canvas until the request is removed or the source is hidden.</summary>
    /// <param name="allowNavigation">A tap on the player's face opens the profile.</param>
    public DisplayRequest? RequestDisplayCurrencyBar(Node source, bool allowNavigation) => Request(source, allowNavigation, false);

    private DisplayRequest? Request(Node source, bool allowNavigation, bool isAward)
    {
        if (!source.OnInTree)
        {
            Log.Error($"Can't fulfill Currency Bar Display Request for inactive source {source.Name}");
            return null;
        }
        if (source.FindParent<CanvasLayer>() is not { } canvas)
        {
            Log.Error($"Can't fulfill Currency Bar Display Request. Source {source.Name} does not have a root canvas");
            return null;
        }
        var request = new DisplayRequest(source, canvas.Order + 1, allowNavigation) { IsAward = isAward };
        _displayRequests.Add(request);
        // Requests from one source share a single watch, and each adds its own handler to it.
        source.GetOrAdd<HideWatch>().Hidden += () => RemoveRequest(request);
        Refresh();
        return request;
    }

    public void RemoveRequest(DisplayRequest? request)
    {
        if (request != null && _displayRequests.Remove(request))
            Refresh();
    }

    private void Refresh()
    {
        // Sources that were destroyed or left the tree are dropped first, or the bar could be
        // placed for a screen that is gone.
        _displayRequests.RemoveAll(request => !request.source.Exists() || !request.source.OnInTree);
        // The highest request wins; among equal ones the first.
        var wanted = _displayRequests.MaxBy(request => request.sortingOrder);
        // With no request left the old value stays, so the face does not vanish while the bar
        // fades out.
        if (wanted != null)
            _allowNavigation = wanted.allowNavigation;
        // The button sits on the node of the player's face, so without navigation the whole face
        // goes, not just the tap.
        _statsButton.Node.On = _allowNavigation;
        // A source on a canvas of order 0 gives 1 and shows the bar; one of order -1 gives 0 and
        // does not.
        if (wanted is { sortingOrder: > 0 })
            Show(wanted.sortingOrder);
        else if (_isShowing)
            Fade(false);
    }

    private void Show(int order)
    {
        _canvas.Order = order;
        PlaceOn(_displayManager.CurrentPanel);
        // A bar that is already showing moves to its new place without starting the fade again.
        if (!_isShowing)
            Fade(true);
    }

    /// <summary>
    /// The first matching case wins, so a page with wantsTopBar is handled as such even if a
    /// request comes from inside it. Without a page the last case applies.
    /// </summary>
    private void PlaceOn(IAppPanel? page)
    {
        // On a roof the balances need no plate. Pages with a header of their own have room below it. An award covers the header itself,
        // so that it hides no controls and no second balance is visible.
        var (middle, width, top, size) = page switch
        {
            { wantsTopBar: true } => (PlateMiddle, PlateWidth, 0f, 1f),
            _ when HasRoom(page) => (_allowNavigation ? PlateMiddle : Look.Width / 2, PlateWidth, Look.RoofHeight - 8, 1),
            // From the title to the menu.
            { wantsNavBar: true } => (338, 648, 0, 1),
            // Between the buttons.
            _ => (Look.Width / 2, PlateWidth, 14, 0.94f),
        };
        _plate.On = page is not { wantsTopBar: true };
        _plate.At(PlateMiddle - width / 2, 10, width, 72);
        Node.Scale = new(size);
        // The plate's middle lies PlateMiddle - Look.Width / 2 to the right of the bar's own,
        // shrunk by the scale. Taking that off puts the plate, and not the bar, on the wanted
        // middle; for 393 at size 1 the result is Look.Width / 2.
        Node.Box.Place = new(middle - (PlateMiddle - Look.Width / 2) * size, -Height / 2 - top);
    }

    /// <summary>
    /// Looks for a request whose source is the page's node or lies below it, by climbing the
    /// parents. Without a page the climb ends at null and gives false.
    /// </summary>
    private bool HasRoom(IAppPanel? page) =>
        _displayRequests.Exists(request =>
        {
            if (request.IsAward)
                return false;
            var part = request.source;
            while (part != null && part != page?.gameObject)
                part = part.Parent;
            return part != null;
        });

    private void Fade(bool visible)
    {
        // Set as the fade starts, so a request that comes during a fade-out finds the bar hidden
        // and fades it in again.
        _isShowing = visible;
        Tweens.Kill(_chrome);
        _chrome.FadeTo(visible ? 1 : 0, FadeTime);
        _chrome.BlocksHits = visible;
    }

    private void OnAnimateCurrency()
    {
        // An open popup is preferred as the source, so the bar lies above it and not behind.
        if ((_displayManager.CurrentPopup?.Node ?? _displayManager.CurrentPanel?.gameObject) is not { } source)
            return;
        if (Request(source, false, isAward: true) is { } request)
            App.Timers.After(AwardTime, () => RemoveRequest(request)).In(UntilDestroyed);
    }

    /// <summary>Fires once when its node is hidden.</summary>
    private sealed class HideWatch : Component
    {
        public event Action? Hidden;

        protected override void OnHide()
        {
            var hidden = Hidden;
            // Cleared before the call, so each handler runs once and requests made later start
            // with an empty list.
            Hidden = null;
            hidden?.Invoke();
        }
    }

    [Template]
    private static Node Build()
    {
        var node = new Node("CurrencyBar").At(0, 0, Look.Width, Height);
        var bar = node.Add<CurrencyBar>();
        bar._canvas = node.Add<CanvasLayer>();
        bar._chrome = node.Add<OpacityGroup>();
        bar._plate = node.Put("Plate", PlateMiddle - PlateWidth / 2, 10, PlateWidth, 72);
        bar._plate.AddBox(
            new BoxStyle
            {
                Fill = Look.Night8,
                Corner = 36,
                Shadow = Styles.CardShadow,
            }
        );
        bar._plate.Get<Box>()!.Hits = false;

        var wallet = node.Add<WalletTopBar>();
        wallet.LocalPlayerWidget = OwnFace.On(node).Face;
        var face = bar.ItemAnimationTarget = wallet.LocalPlayerWidget.Node;
        bar._statsButton = face.Add<ClickReaction>();

        var xp = Chip<XPwidget>(wallet, Wallet.CurrencyType.Xp, "icons/xp-1", 124, 162);
        xp._xpBar = xp.Node.Get<CurrencyChip>()!.Fill!;
        xp._xpProgressLabel = xp.CounterText;
        Chip<CurrencyCounter>(wallet, Wallet.CurrencyType.Coins, "icons/coin-1", 304, 132);
        Chip<CurrencyCounter>(wallet, Wallet.CurrencyType.Gems, "icons/gem-1", 454, 106);
        Chip<CurrencyCounter>(wallet, Wallet.CurrencyType.ReplayToken, "icons/replay-token-1", 578, 94);
        return node;
    }

    private static T Chip<T>(WalletTopBar wallet, Wallet.CurrencyType type, string sprite, float x, float width)
        where T : CurrencyCounter, new()
    {
        var node = wallet.Node.Put(type.ToString(), x, 24, width, 44);
        var counter = CurrencyCounter.On<T>(node, type, sprite);
        // The pictures land on the chip's own icon, above everything else.
        var landing = node.Put("Landing", -6, 2, 40, 40);
        landing.Add<CanvasLayer>().Order = FlightOrder;
        node.Add<ClickReaction>().Clicked += () => wallet.ShowCurrencyTooltip(type);
        return counter;
    }

    private const int FlightOrder = 25000;
}
