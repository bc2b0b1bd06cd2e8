/*
 * Previews a collection in a scrolling grid of three columns, and can offer it for sale with a
 * ticket at the bottom. Both Setup methods empty the popup, wait for their data, queue one build
 * action per entry and then size the popup. OnFrame works through that queue one cell at a time.
 * SetupCheckoutWidget is a separate call, and showing or hiding its widget switches between title
 * and ticket through ShowTicket. Hiding the popup closes the checkout and drops cells, cards and
 * whatever is still queued.
 */
namespace Velmora;

/// <summary>Shows all pictures or assets of a stock collection.</summary>
[Screen("Popups")]
public sealed class ViewImageCollectionPopup : Popup
{
    private const int Columns = 3;
    private const float MaxHeight = 1380,
        Head = 110,
        Side = 183,
        Gap = 22,
        Above = 16,
        Corner = 16,
        CellTime = 0.025f,
        PopTime = 0.25f;

    [Inject]
    private readonly CardCollectionManager _cardCollectionManager = null!;

    [Inject]
    private readonly MG_card.CardFactory _mgCardFactory = null!;

    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    /// <summary>
    /// Cells already built. Together with _coming they make up the number of entries, which Fit
    /// relies on.
    /// </summary>
    private readonly List<Node> assetTracker = [];
    /// <summary>
    /// Cards come from a factory and are disposed one by one in Clear; asset slots need no such
    /// list because they go with their cells.
    /// </summary>
    private readonly List<MG_card> _cards = [];

    // Cells that are not built yet. Each action fills one.
    private readonly Queue<Action<Node>> _coming = [];

    private InfiniteGridLayoutGroup _layout = null!;
    private Label _title = null!;
    private ModPanelCheckoutWidget _checkoutWidget = null!;
    private Latest _latest = null!;
    /// <summary>
    /// Clock time before which OnFrame builds no further cell.
    /// </summary>
    private double _nextAt;

    public async void Setup(ConfigurableAssetCollectionInfo collection)
    {
        Clear();
        var token = _latest.Begin();
        await _assetManager.WarmPictures(collection.assetKey);
        // The popup may have been hidden or set up anew during the wait. Filling the queue now
        // would mix old entries with those of the newer collection.
        if (token.Stale)
            return;
        foreach (var info in _assetManager.Infos(collection))
            _coming.Enqueue(cell => _ = cell.Fill("Thing", 14).Add<AssetSlot>().Show(_assetManager, info));
        Fit();
    }

    /// <summary>Shows a stock collection of cards.</summary>
    public async void Setup(IModCardCollection collection)
    {
        Clear();
        var token = _latest.Begin();
        var cards = await _cardCollectionManager.GetCollectionFromModData<CardCollection>(collection, 0, this);
        if (token.Stale)
            return;
        // If no collection came back, the comparison with null is false and the loop does not run.
        // Fit then sees zero things and uses the full height.
        for (var i = 0; i < cards?.size; i++)
        {
            // The action runs in a later frame, when the loop has ended. Without its own copy each
            // card would get the final value of i as its index.
            var index = i;
            _coming.Enqueue(cell =>
            {
                var card = _mgCardFactory.Create(cell, cards.CardType);
                card.Node.StretchToParent();
                (card.CardCollection, card.index) = (cards, index);
                _cards.Add(card);
            });
        }
        Fit();
    }

    /// <summary>Offers the collection for sale.</summary>
    /// <param name="itemCopy">The entry of the collection in the picker. The popup returns it when it closes.</param>
    public void SetupCheckoutWidget(string assetKey, string minigameKey, AbstractInjectableWidget itemCopy)
    {
        _checkoutWidget.SetGameKey(minigameKey);
        _checkoutWidget.Show(true);
        _checkoutWidget.SetSelectedAsset(assetKey, itemCopy);
    }

    protected override void OnStart()
    {
        base.OnStart();
        _signalBus.Subscribe<GameAssetPurchasedSignal>(_ => _checkoutWidget.Show(false)).In(UntilDestroyed);
    }

    // Collections for sale have a price ticket at the bottom. Others have a title at the top.
    private void ShowTicket(bool show)
    {
        _title.Node.On = !show;
        Fit();
    }

    /// <summary>Makes the popup only as high as its contents need.</summary>
    private void Fit()
    {
        // Queued entries count as well, so the popup gets its final height at once. Moving an
        // entry from the queue to a cell leaves the sum unchanged.
        var things = assetTracker.Count + _coming.Count;
        // Rounds up to whole rows: 7 things give (7 + 2) / 3 = 3 rows, and 6 give 8 / 3 = 2.
        var rows = (things + Columns - 1) / Columns;
        var ticket = !_title.Node.On;
        // The last row has no gap below it, hence the single Gap taken off. Three rows need 110 +
        // 16 + 3 * 205 - 22 = 719 plus the frame's edge. Seven rows would need 1539 plus the edge,
        // so the height stops at MaxHeight and the grid scrolls.
        var height = ticket || things == 0 ? MaxHeight : MathF.Min(Head + Above + rows * (Side + Gap) - Gap + PopupFrame.Edge, MaxHeight);
        _chrome.Node.Box.Size = new(650, height);
        // With a ticket the grid runs from 40 to 1216 and ends just above the ticket, which Build
        // places at 1230. Without one it starts below the title and follows the height of the
        // popup.
        _layout.Node.Parent!.At(12, ticket ? 40 : Head, 626, ticket ? 1176 : height - Head - Corner);
    }

    // Build one cell at a time, so that no frame takes too long.
    protected override void OnFrame()
    {
        base.OnFrame();
        // The time is checked first, because TryDequeue removes the entry; in the other order, an
        // entry taken too early would be lost.
        if (App.Clock.Time < _nextAt || !_coming.TryDequeue(out var fill))
            return;
        _nextAt = App.Clock.Time + CellTime;
        var cell = new Node("Cell", _layout.Node);
        cell.Box.Size = new(Side);
        assetTracker.Add(cell);
        // The cell joins the layout and is positioned before it is filled, so the content is
        // created in a cell that already has its size and place.
        _layout.AddChild(new() { Transform = cell });
        _layout.ForceLayoutCalculations();
        fill(cell);
        cell.ScaleTo(1, PopTime).From(new(0)).Ease(Ease.OutBack);
    }

    private void Clear()
    {
        _latest.Dispose();
        _coming.Clear();
        // Cards live inside the cells, so they are disposed while their parents still exist.
        foreach (var card in _cards)
            card.Dispose();
        _cards.Clear();
        foreach (var cell in assetTracker)
            cell.Destroy();
        assetTracker.Clear();
        _layout.ClearChildren();
    }

    protected override void OnHide()
    {
        base.OnHide();
        _checkoutWidget.Close();
        Clear();
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<ViewImageCollectionPopup>(MaxHeight, out var card);
        popup.AddClose(beside: true);
        popup._latest = new(popup);
        popup._title = card.Text("Preview", TextStyle.Title.At(54), 36, 36, 560, 62);
        // The columns just fit the width of 626: 3 * 183 for the cells, 2 * 18 between them and 2
        // * 20 at the sides make 625. The height of 0 is only a start value that Fit replaces.
        var grid = popup._layout = card.Put("Things", 0, 0, 626, 0).AddScrolling<InfiniteGridLayoutGroup>();
        (grid.constraint, grid.constraintCount) = (InfiniteGridLayoutGroup.Constraint.FixedColumnCount, Columns);
        (grid.cellSize, grid.spacing, grid.padding) = (new(Side), new(18, Gap), new(20, 20, (int)Above, (int)Kit.ListEnd));
        grid.Node.Parent!.AddListEnd();
        var ticket = card.Put("Checkout", -25, 1230, Look.Content, 108);
        ticket.Scale = new(0.84f);
        popup._checkoutWidget = ModPanelCheckoutWidget.On(ticket);
        popup._checkoutWidget.Shown += popup.ShowTicket;
        // Has to come after title and grid are assigned, since ShowTicket and Fit use both.
        popup.ShowTicket(false);
        return popup.Node;
    }
}
