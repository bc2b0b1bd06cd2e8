namespace Velmora;

/// <summary>Wide cards above the rows of games: the game of the day and other promotions. It advances automatically.</summary>
public sealed class PromotionsCarousel : Component
{
    private const float CardHeight = 280,
        RebuildDelay = 0.25f,
        Spacing = 14,
        Rest = 6;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    private readonly List<CarouselCard> _storeCards = [];
    private SnapScroller _scrollSnap = null!;
    private Node _inactiveCardGroup = null!;
    private FeaturedGameCard _featuredGameDisplay = null!;
    private AnimatedFlairController _animatedFlairController = null!;
    private IDisposable? _promotionsTimer;

    protected override void OnCreate()
    {
        foreach (var card in _storeCards)
        {
            card.OnCentered = OnPromoCardCentered;
            card.OnShouldShowChanged += RebuildSoon;
        }
    }

    // Wait a moment: the game of the day is usually loaded by then and comes first.
    protected override void OnShow() => RebuildSoon();

    protected override void OnHide() => _scrollSnap.Release();

    protected override void OnFrame()
    {
        var covered = _displayManager.CurrentPopup != null || _displayManager.CurrentPanel is not { currentOverlay: OverlayTypes.none };
        if (_scrollSnap.AdvancePaused != covered)
            _scrollSnap.AdvancePaused = covered;
    }

    private void RebuildSoon()
    {
        _promotionsTimer?.Dispose();
        _promotionsTimer = App.Timers.After(RebuildDelay, Rebuild).In(UntilHidden);
    }

    private void Rebuild()
    {
        foreach (var card in _storeCards)
        {
            card.Node.SetParent(card.shouldShow ? _scrollSnap.Content : _inactiveCardGroup, Keep.Local);
            card.Node.Index = int.MaxValue;
        }
        _scrollSnap.Infinite = _scrollSnap.AutoAdvance = _scrollSnap.Content.Children.Count > 1;
        _scrollSnap.Setup();
    }

    private void OnPromoCardCentered(CarouselCard card)
    {
        if (card.AnimatedFlair is { } flair)
            _animatedFlairController.ForcePlayFlair(flair);
        // Change the game while its card is out of sight, so that the next turn shows another one.
        if (card != _featuredGameDisplay)
            _featuredGameDisplay.Switch();
    }

    /// <summary>Builds the carousel in a node as wide as the page.</summary>
    public static PromotionsCarousel On(Node node)
    {
        var carousel = node.Add<PromotionsCarousel>();
        carousel._animatedFlairController = node.Add<AnimatedFlairController>();
        node.Add<TapArea>();
        var row = carousel._scrollSnap = node.Add<SnapScroller>();
        row.Content = new Node("Row", node);
        (row.Spacing, row.EndSpacing, row.AdvanceSeconds) = (Spacing, Spacing, Rest);
        // Hidden cards wait here. They must stay active, because they check whether there is something to show.
        carousel._inactiveCardGroup = new Node("Inactive", node);
        (carousel._inactiveCardGroup.Add<OpacityGroup>().Alpha, carousel._inactiveCardGroup.Get<OpacityGroup>()!.BlocksHits) = (0, false);
        carousel._featuredGameDisplay = FeaturedGameCard.On(carousel.Place("Featured"));
        carousel._storeCards.AddRange([carousel._featuredGameDisplay, OrnamentsCarouselCard.On(carousel.Place("Ornaments"))]);
        return carousel;
    }

    private Node Place(string name)
    {
        var card = new Node(name, _inactiveCardGroup);
        card.Box.Size = new(Look.Content, CardHeight);
        return card;
    }
}
