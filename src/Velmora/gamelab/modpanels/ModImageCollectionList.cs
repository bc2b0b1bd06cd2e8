using System.Numerics;

namespace Velmora;

/// <summary>A picker for the cards of a game: random ones, then the player's own picture collections, then the stock collections.</summary>
public sealed class ModImageCollectionList : CollectionPicker<IModCardCollection, ModImageCollectionListItem>
{
    [Inject]
    private readonly CardCollectionManager _cardCollectionManager = null!;

    /// <summary>The entry for random cards: an empty collection, which gives each question other cards.</summary>
    private readonly ModCardCollection _surprise = new();

    private FTUE_EditImageCollection _howToEdit = null!;
    private Action<IModCardCollection>? _modImageSelectedCallback;
    private bool _excludeTextCollections;

    /// <summary>The first visible collection of the player; null for none.</summary>
    internal Node? FirstOwn => ListItems?.Find(item => item.Data is { isCustom: true })?.Node;

    /// <summary>Moves the entries down by this height. A negative height moves them back up with an animation.</summary>
    internal void MakeRoomAbove(int height)
    {
        Layout.padding = Layout.padding with { Top = Layout.padding.Top + height };
        Layout.AllowAnimatedItemPosition = height < 0;
        Layout.ForceLayoutCalculations();
        Layout.AllowAnimatedItemPosition = false;
        UpdateItemVisibility();
    }

    /// <summary>
    /// True leaves out collections of letters and numbers, for games that need pictures. Must be called before <c>Init</c>.
    /// </summary>
    public ModImageCollectionList SetExcludeTextCollections(bool exclude)
    {
        _excludeTextCollections = exclude;
        return this;
    }

    /// <param name="minSize">
    /// Minimum number of cards. Smaller stock collections are left out; smaller ones of the player cannot be picked.
    /// </param>
    /// <param name="collectionSelectedCallback">Receives each picked collection.</param>
    public void Init(int minSize, Action<IModCardCollection> collectionSelectedCallback)
    {
        (_minSize, _modImageSelectedCallback) = (minSize, collectionSelectedCallback);
        IEnumerable<IModCardCollection> stock = _excludeTextCollections
            ? _cardCollectionManager.GetAllCollections<ImageCardCollection>(minSize)
            : _cardCollectionManager.GetAllCollections<CardCollection>(minSize);
        Init([_surprise, .. OwnCollections, .. stock], null, OnSelectionChanged);
        CanEdit = false;
        if (_howToEdit.shouldShow)
            _howToEdit.Display(true);
    }

    /// <summary>Marks the stored collection. Stock collections are stored by name, the player's own by id.</summary>
    public override void ShowPresent(IModCardCollection? cards) =>
        base.ShowPresent(
            Data!.Find(entry =>
                entry.isCustom == cards?.isCustom && (entry.isCustom ? entry.id == cards.id : entry.displayName == cards.displayName)
            ) ?? _surprise
        );

    protected override string? GetAssetKey(IModCardCollection collection) =>
        collection is ConfigurableAssetCardCollection assets ? assets.CollectionInfo.assetKey : collection.displayName;

    protected override IModCardCollection? EntryOf(PlayerAsset asset) => asset as PlayerImageCollectionAsset;

    protected override bool IsStock(IModCardCollection collection) => !collection.isCustom;

    protected override PlayerImageCollectionAsset? Own(IModCardCollection collection) => collection as PlayerImageCollectionAsset;

    protected override void View(IModCardCollection collection) =>
        ViewCollection(
            collection,
            (collection as ConfigurableAssetCardCollection)?.CollectionInfo.assetKey,
            popup => popup.Setup(collection)
        );

    private void OnSelectionChanged(List<IModCardCollection> selected)
    {
        CanEdit = selected is [var chosen, ..] && chosen != _surprise;
        _howToEdit.Hide();
        if (selected is [var first, ..])
            _modImageSelectedCallback?.Invoke(first);
    }

    public override void Reset()
    {
        base.Reset();
        _excludeTextCollections = false;
    }

    [Template(ModWidgetKeys.MOD_IMAGE_COLLECTION_LIST)]
    private static Node Build()
    {
        var node = Build<ModImageCollectionList>();
        var list = node.Get<ModImageCollectionList>()!;
        list._howToEdit = FTUE_EditImageCollection.On(list);
        return node;
    }
}

/// <summary>Shows the first card of a collection.</summary>
public sealed class ModImageCollectionListItem : PickerItem<IModCardCollection>
{
    [WidgetPool("ModPanel/ModImageCollectionListItem", 5)]
    public sealed class Factory : WidgetFactory<ModImageCollectionListItem>;

    [Inject]
    private readonly MG_card.CardFactory _mgCardFactory = null!;

    [Inject]
    private readonly CardCollectionManager _cardCollectionManager = null!;

    /// <summary>The card is built in this size and then scaled down, because its corners and text are designed for it.</summary>
    private const float CardSide = 200;
    private static readonly Vector2 Cell = new(224, 256);

    private Node _cardParent = null!;
    private MG_card? _spawnedCard;

    protected override void OnShow() => OnResize();

    protected override void OnResize()
    {
        var share = Node.Box.CurrentSize / Cell;
        _cardParent.Scale = new(MathF.Min(share.X, share.Y));
    }

    // Each preview is a user of its own, so that one that loads late releases only its own pictures.
    private object? _user;

    public override async void Refresh()
    {
        Release();
        var isSurprise = Data is { isCustom: false, displayName: "" };
        IsSurprise = isSurprise;
        if (isSurprise)
            return;
        var user = _user = new object();
        var preview = await _cardCollectionManager.GetCollectionPreviewFromModData(Data, user);
        if (user != _user)
        {
            _cardCollectionManager.ReleaseCollection(preview as CustomImageCardCollection, user);
            return;
        }
        if (preview is not { size: > 0 })
            return;
        _spawnedCard = _mgCardFactory.Create(_cardParent, preview.CardType);
        _spawnedCard.Node.StretchToParent();
        (_spawnedCard.CardCollection, _spawnedCard.index) = (preview, 0);
    }

    private void Release()
    {
        if (_spawnedCard is { } card)
        {
            _cardCollectionManager.ReleaseCollection(card.CardCollection as CustomImageCardCollection, _user!);
            card.Dispose();
        }
        (_spawnedCard, _user) = (null, null);
    }

    public override void Reset()
    {
        Release();
        base.Reset();
    }

    [Template("Injected/Widgets/ModPanel/ModImageCollectionListItem")]
    private static Node Build()
    {
        var node = InCell<ModImageCollectionListItem>(8, out var item, out var face);
        // Taps must reach the entry, not the card.
        face.Add<OpacityGroup>().BlocksHits = false;
        item._cardParent = new("Card", face);
        item._cardParent.Box.Size = new(CardSide);
        return node;
    }
}
