/*
 * Shows swipeable offer cards above a scrolling list of replay packs. The static Build method lays
 * out the nodes and fills the fields that the instance methods rely on. Each OnShow sorts the
 * cards between the scroller and a switched-off group, then has the product tiles built, at once
 * if the store is initialised and otherwise from its callback. Tiles last until OnHide or the next
 * build, while cards and page bulbs are kept and reused. Whether this is the only panel on the
 * display stack decides between the navigation bar and a back button.
 */
using Material.Icons;

namespace Velmora;

/// <summary>The store: a row of offers to swipe through, and replay tokens for coins and gems.</summary>
[Screen("Store")]
public sealed class StorePanel : AppPanel
{
    /// <summary>
    /// Times are in seconds. Step is the distance from the top of one product tile to the top of
    /// the next.
    /// </summary>
    private const float BuildDelay = 0.15f,
        PopTime = 0.25f,
        PopDelay = 0.025f,
        Step = 195,
        FlairEvery = 4;

    [Inject]
    private readonly ZingwellStore _zingStore = null!;

    [Inject]
    private readonly ZingwellProductWidget.Factory _virtualGoodFactory = null!;

    [Inject]
    private readonly CurrencyBar _currencyBar = null!;

    [Inject]
    private readonly AdManager _ads = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    /// <summary>
    /// May stay null, in which case swiping makes no sound.
    /// </summary>
    [Inject(Optional = true)]
    private readonly ISoundManager? _soundManager = null;

    private readonly List<ZingwellProductWidget> _spawnedWidgets = [];
    private readonly List<StoreCard> _storeCards = [];
    /// <summary>
    /// One bulb for each card, including cards that are not on offer now. CreatePromotionUI
    /// switches off the surplus.
    /// </summary>
    private readonly List<SpritePicture> _pagination = [];
    private CurrencyBar.DisplayRequest? _currencyDisplayRequest;
    private SnapScroller _scrollSnap = null!;
    private ScrollView _scrollRect = null!;
    private Routine? _building;
    private Node _productRoot = null!,
        _inactiveCardGroup = null!,
        _waiting = null!;
    private RaisedButton _backButton = null!;
    private Label _title = null!;
    private Avatar _ownFace = null!;

    public override string AnalyticsName => "Store";
    /// <summary>
    /// Also read in OnShow and BuildTiles, where it decides the back button, the title's position
    /// and the extra space below the tiles.
    /// </summary>
    public override bool wantsNavBar => _displayManager.PanelStackCount == 1;
    public override bool wantsTopBar => false;
    public override NavToggleButton.ToggleState toggleState =>
        isRootPanel ? NavToggleButton.ToggleState.STORE : NavToggleButton.ToggleState.NONE;

    protected override void OnCreate()
    {
        base.OnCreate();
        _backButton.Clicked += () => _displayManager.Pop();
        _scrollSnap.PanelChanged += offer =>
        {
            _soundManager?.PlayOneShot("browserSwipe");
            Light(offer);
            Centred?.PlayFlair();
        };
    }

    protected override void OnShow()
    {
        _currencyDisplayRequest = _currencyBar.RequestDisplayCurrencyBar(Node, false);
        // Opened above another screen it has no bottom bar, so it needs a back button.
        _backButton.Node.On = !wantsNavBar;
        _title.Node.At(wantsNavBar ? Look.Margin : 113, 14, 400, 64);
        _ownFace.Show(_localUser);
        CreatePromotionUI();
        // Centred is evaluated at each tick, so the flair follows the player's swipes. The timer
        // ends when the screen is hidden.
        App.Timers.Every(FlairEvery, () => Centred?.PlayFlair()).In(UntilHidden);
        _waiting.On = !_zingStore.initComplete;
        if (_zingStore.initComplete)
        {
            CreateUI();
            _signalBus.Fire<ViewedStoreSignal>();
            return;
        }
        // The store may become ready after the player has left, so the callback builds tiles only
        // if this screen is still active.
        _zingStore.NotifyOnInitComplete(_ =>
        {
            if (ActiveAndEnabled)
                CreateUI();
        });
    }

    protected override void OnHide()
    {
        _scrollSnap.Release();
        DisposeTiles();
        base.OnHide();
    }

    public override void OnClose()
    {
        base.OnClose();
        _currencyBar.RemoveRequest(_currencyDisplayRequest);
    }

    // ---- offers

    private StoreCard? Centred => _scrollSnap.Panels.Count > 0 ? _scrollSnap.Panels[_scrollSnap.CurrentPanel].Get<StoreCard>() : null;

    /// <summary>
    /// Runs at every OnShow because the conditions of the offers can change between visits. Cards
    /// that don't qualify are moved to a node that is off, so counting the scroller's children
    /// gives the number of offers.
    /// </summary>
    private void CreatePromotionUI()
    {
        foreach (var card in _storeCards)
            card.Node.SetParent(card.ShouldShow() ? _scrollSnap.Content : _inactiveCardGroup, Keep.Local);
        var shown = _scrollSnap.Content.Children.Count;
        _scrollSnap.Infinite = shown > 2;
        // Comes after the cards are moved and Infinite is set, as both depend on the current set
        // of offers.
        _scrollSnap.Setup();
        for (var i = 0; i < _pagination.Count; i++)
        {
            // A single offer needs no bulbs, so they appear from two offers on.
            _pagination[i].Node.On = i < shown && shown > 1;
            // Centres the row of bulbs, 36 apart; 24 is half a bulb's width. With three offers the
            // left edges are 60 and 24 left of the screen's centre and 12 right of it.
            _pagination[i].Node.At(Look.Width / 2 + (i - (shown - 1) / 2f) * 36 - 24, 512, 48, 48);
        }
        Light(_scrollSnap.CurrentPanel);
    }

    private void Light(int current)
    {
        for (var i = 0; i < _pagination.Count; i++)
            _pagination[i].Key = i == current ? "shapes/bulb-warm" : "shapes/bulb-unlit";
    }

    // ---- products

    public void CreateUI()
    {
        Log.Info("Creating Store UI");
        _waiting.On = false;
        // A build pauses between tiles, so an earlier one may still be running. Without the stop,
        // both would add tiles to the same list.
        _building?.Stop();
        _building = Run(BuildTiles());
    }

    private IEnumerator<Wait> BuildTiles()
    {
        // Build the products after the offers, so that the screen slides in smoothly.
        yield return Wait.Seconds(BuildDelay);
        // Must come before the loop: BuildWG derives each position from the number of tiles in the
        // list, so leftovers would push the new ones down.
        DisposeTiles();
        var packs = _zingStore.GetProducts<ReplayPack>().OrderBy(pack => pack.amount).ToList();
        // The scrollable height follows the number of packs: four need 780, or 800 without the
        // navigation bar.
        _productRoot.At(0, 0, Look.Width, packs.Count * Step + (wantsNavBar ? 0 : 20));
        _scrollRect.Offset = default;
        foreach (var pack in packs)
        {
            BuildWG(pack);
            yield return Wait.Seconds(PopDelay);
        }
    }

    private void BuildWG(ReplayPack product)
    {
        var tile = _virtualGoodFactory.Create(_productRoot);
        // The count is read before this tile is added, so the first tile sits at 10, the second at
        // 205 and the third at 400.
        tile.Node.At(Look.Margin, 10 + _spawnedWidgets.Count * Step, ZingwellProductWidget.Width, ZingwellProductWidget.Height);
        tile.promptOnMissingFunds = true;
        tile.product = product;
        // Starts invisible and grows to full size. OutBack overshoots a little before it settles,
        // which gives the pop.
        tile.Node.Scale = new(0);
        tile.Node.ScaleTo(1, PopTime).Ease(Ease.OutBack);
        _spawnedWidgets.Add(tile);
    }

    private void DisposeTiles()
    {
        foreach (var tile in _spawnedWidgets)
        {
            // A tile that was just built may still be growing, so its tween is ended before the
            // tile is disposed of.
            Tweens.Kill(tile.Node);
            tile.Dispose();
        }
        _spawnedWidgets.Clear();
    }

    // ---- template

    [Template]
    private static Node Build()
    {
        var page = new Node("StorePanel");
        page.Add<OpacityGroup>();
        page.Ground(view: FarView.Carousel);
        var panel = page.Add<StorePanel>();

        var row = page.Put("Offers", 0, 196, Look.Width, 340);
        row.Add<TapArea>();
        var offers = panel._scrollSnap = row.Add<SnapScroller>();
        offers.Content = new Node("Row", row);
        (offers.PanelSize, offers.Spacing, offers.EndSpacing) = (new(StoreCard.Width, StoreCard.Height), 11, 11);
        panel._inactiveCardGroup = new Node("Elsewhere", page) { On = false };
        // Needs the scroller's Content from above, and must precede the loop below, which makes
        // one bulb for each card it has collected.
        panel.AddCards();
        for (var i = 0; i < panel._storeCards.Count; i++)
            panel._pagination.Add(page.Sprite("shapes/bulb-unlit", 0, 0, 48, 48));

        page.Text("Replay tokens", TextStyle.Head, Look.Margin, 562, 500, 48);
        var window = page.Fill("Products");
        window.Box.InsetMax = new(0, -612);
        window.Add<TapArea>();
        window.Add<Mask>();
        panel._productRoot = window.Put("Content", 0, 0, Look.Width, 10);
        panel._scrollRect = window.Add<ScrollView>();
        panel._scrollRect.Content = panel._productRoot;
        panel._waiting = page.Put("Waiting", 0, 800, Look.Width, 60);
        panel._waiting.AddLoading();

        var roof = page.Put("Roof", 0, 0, Look.Width, Look.RoofHeight);
        roof.Add<Roof>();
        panel._backButton = roof.AddIconButton(MaterialIconKind.ChevronLeft, ButtonKind.Secondary, Look.Margin, 12, 66);
        panel._title = roof.Text("Store", TextStyle.Title, Look.Margin, 14, 400, 64);
        return page;
    }

    /// <summary>
    /// Puts all cards in the row, whatever their conditions; CreatePromotionUI sorts them at the
    /// next OnShow.
    /// </summary>
    private void AddCards()
    {
        var row = _scrollSnap.Content;
        var dress = StoreCard.On(
            row,
            "Ornaments",
            "Dress\nup",
            "Look",
            Pair.Store,
            "#8E2A44",
            place =>
            {
                // Kept in a field because OnShow fills in the local user each time.
                _ownFace = Avatar.On(place.Put("Face", 16, 52, 150, 150), "");
                place.Sprite("decorations/frame-bulbs", -19, 17, 220, 220);
                place.Sprite("decorations/hat-party", 37, -47, 108, 108);
            }
        );
        dress.Clicked += () => _displayManager.PushGeneric<DecorationEditorPanel>();
        DailyReplayForAdButton.On(
            StoreCard.On(
                row,
                "Every day",
                "A free\nreplay",
                "Watch",
                Pair.Rewards,
                "#C77A0C",
                place => place.Sprite("icons/gift-box", 0, 0, 190, 190),
                () => _ads.isRewardedVideoAvailable
            )
        );
        // Offered only while a rewarded video is available and interstitials are being shown, as
        // there is otherwise nothing to hide.
        var quiet = StoreCard.On(
            row,
            "No ads",
            "A quiet\nwhile",
            "Look",
            new("#7C8CFF", "#3C2F9E"),
            "#2A2478",
            place => place.Sprite("critters/owl", 0, 0, 190, 190),
            () => _ads.isRewardedVideoAvailable && _ads.ShowsInterstitials
        );
        quiet.Clicked += () => _displayManager.OpenPopup<HideAdsPopup>();
        // Collected from the row rather than one by one, which also catches the daily replay card
        // that was passed straight to its button.
        _storeCards.AddRange(row.FindChildren<StoreCard>(true));
    }
}
