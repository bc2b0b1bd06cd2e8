/*
 * Fills a scrolling grid with either the owned or the purchasable decorations and frames those in
 * a given wardrobe. Init sets the wardrobe and the kind of list, loads all categories at once and
 * sizes the cells; changing Category afterwards merely filters what is loaded. While shown, the
 * list follows signals: a changed wardrobe moves the frames, and a purchase moves the item out of
 * the one kind of list and into the other.
 */
namespace Velmora;

/// <summary>The player's decorations, or those that can still be bought. The ones being worn are framed.</summary>
public sealed class DecorationList : InfiniteList<DecorationsManager.Decoration, DecorationListItem>
{
    private const int Margin = 32,
        Gap = 14;

    [Inject]
    private readonly DecorationsManager _decorationsManager = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    private bool _showLockedItems;
    private DecorationCategory _category = DecorationCategory.ornament;
    private Wardrobe _wardrobe = new();

    protected override InfiniteListItemSelectionType SelectionType => InfiniteListItemSelectionType.Multiple;

    public DecorationCategory Category
    {
        set
        {
            // Choosing the same category again keeps the scroll position.
            if (_category == value)
                return;
            _category = value;
            ScrollRect!.Offset = default;
            Fit();
            RefreshFilter();
        }
    }

    /// <summary>Leaves room below the last row for the strip with unpaid decorations.</summary>
    public bool HasTicketBelow
    {
        set
        {
            Layout.FootRoom = value ? 146 : 0;
            Layout.ForceLayoutCalculations();
            UpdateItemVisibility();
        }
    }

    /// <summary>
    /// Fit counts with this filter too, so the cell size follows the visible items and not all that
    /// are loaded.
    /// </summary>
    protected override bool ItemMatchesFilter(DecorationsManager.Decoration data) =>
        _category == DecorationCategory.all || data.category == _category;

    public void Init(Wardrobe wardrobe, bool showLockedItems, Action<DecorationsManager.Decoration> onItemClicked)
    {
        (_wardrobe, _showLockedItems) = (wardrobe, showLockedItems);
        // IsPurchaseable must equal the flag, so the two lists share no item: true gives what can
        // still be bought, false leaves those items out.
        Init(
            _decorationsManager
                .GetDecorationConfigs(DecorationCategory.all, includeLocked: showLockedItems)
                .Where(item => item.IsPurchaseable == showLockedItems),
            onItemClicked
        );
        Fit();
        SelectEquippedDecorations(false);
    }

    /// <summary>Shows a small number of decorations larger, so that the page does not look empty.</summary>
    private void Fit()
    {
        var count = Data?.Count(ItemMatchesFilter) ?? 0;
        // Two items ask for 2 columns, nine for 3 and ten for 4. ColumnsFor has the last word.
        var usual = count switch
        {
            <= 2 => 2,
            <= 9 => 3,
            _ => 4,
        };
        var columns = InfiniteGridLayoutGroup.ColumnsFor(count, usual);
        var grid = (InfiniteGridLayoutGroup)Layout;
        // What remains after both margins and the gaps is shared by the columns. With 3 columns, 2
        // * 32 + 2 * 14 = 92 goes off first. The height then keeps the cell's proportions of 161
        // to 176.
        var width = (Look.Width - 2 * Margin - (columns - 1) * Gap) / columns;
        grid.cellSize = new(width, width * DecorationListItem.Height / DecorationListItem.Width);
        Layout.ForceLayoutCalculations();
        UpdateItemVisibility();
    }

    protected override void OnShow()
    {
        base.OnShow();
        _signalBus
            .Subscribe<WardrobeUpdatedSignal>(signal =>
            {
                // Signals about another wardrobe must not change the frames here.
                if (signal.Wardrobe == _wardrobe)
                    SelectEquippedDecorations(true);
            })
            .In(UntilHidden);
        _signalBus
            .Subscribe<DecorationPurchasedSignal>(signal =>
            {
                // A bought item leaves the shop list, or goes to the top of the owned list unless
                // it is already there. A list without data adds nothing, as Init will load the
                // item later.
                if (_showLockedItems)
                    RemoveItem(signal.Decoration);
                else if (Data?.Contains(signal.Decoration) == false)
                    AddItem(signal.Decoration, index: 0);
                SelectEquippedDecorations(false);
            })
            .In(UntilHidden);
    }

    /// <summary>
    /// Goes through all loaded items, including those of the hidden category, so their frames are
    /// right when the category changes.
    /// </summary>
    public void SelectEquippedDecorations(bool animate)
    {
        foreach (var item in Data ?? [])
        {
            if (_wardrobe.HasDecoration(item.key))
                SelectItem(item, animate);
            else
                DeselectItem(item, animate);
        }
    }

    /// <param name="face">The character shown below a short list.</param>
    /// <param name="head">Title of its message.</param>
    /// <param name="line">Text of its message.</param>
    public static DecorationList On(Node node, string face, string head, string line)
    {
        var grid = node.AddScrolling<InfiniteGridLayoutGroup>();
        (grid.spacing, grid.HeightOfFew) = (new(Gap, 16), 280);
        // A single decoration is centred.
        grid.childAlignment = Corner.Upper;
        grid.padding = new(Margin, Margin, 12, 24);
        ListClosing.On(node, face, head, line);
        return node.Add<DecorationList>();
    }
}
