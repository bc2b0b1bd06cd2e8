using System.Numerics;

namespace Velmora;

/// <summary>
/// Picks the cards a game is played with: whatever chance deals, the player's own picture collections, then the stock ones.
/// </summary>
public sealed class ModImageCollectionList : CollectionPicker<IModCardCollection, ModImageCollectionListItem>
{
    [Inject]
    private readonly CardCollectionManager _cardCollectionManager = null!;

    /// <summary>Read as no choice: each question has other cards.</summary>
    private readonly ModCardCollection _surprise = new();

    private FTUE_EditImageCollection _howToEdit = null!;
    private Action<IModCardCollection>? _modImageSelectedCallback;
    private bool _excludeTextCollections;

    /// <summary>The first of the player's own sets that is in sight.</summary>
    internal Node? FirstOwn => ListItems?.Find(item => item.Data is { isCustom: true })?.Node;

    /// <summary>Moves the sets down by so much. Back up they glide.</summary>
    internal void MakeRoomAbove(int height)
    {
        Layout.padding = Layout.padding with { Top = Layout.padding.Top + height };
        Layout.AllowAnimatedItemPosition = height < 0;
        Layout.ForceLayoutCalculations();
        Layout.AllowAnimatedItemPosition = false;
        UpdateItemVisibility();
    }

    /// <summary>For games that need pictures. Before <c>Init</c>.</summary>
    public ModImageCollectionList SetExcludeTextCollections(bool exclude)
    {
        _excludeTextCollections = exclude;
        return this;
    }

    /// <param name="minSize">Stock collections with fewer cards are left out, the player's own are refused.</param>
    /// <param name="collectionSelectedCallback">Gets the collection of every pick.</param>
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

    /// <summary>As a stored game names it.</summary>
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

/// <summary>Shows a collection by its first card.</summary>
public sealed class ModImageCollectionListItem : PickerItem<IModCardCollection>
{
    [WidgetPool("ModPanel/ModImageCollectionListItem", 5)]
    public sealed class Factory : WidgetFactory<ModImageCollectionListItem>;

    [Inject]
    private readonly MG_card.CardFactory _mgCardFactory = null!;

    [Inject]
    private readonly CardCollectionManager _cardCollectionManager = null!;

    /// <summary>A whole card in small: its corners and words are made for this size, in a cell of that size.</summary>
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

    // Each preview counts as a user of its own: a late one gives back its own pictures only.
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
        // Taps reach the entry.
        face.Add<OpacityGroup>().BlocksHits = false;
        item._cardParent = new("Card", face);
        item._cardParent.Box.Size = new(CardSide);
        return node;
    }
}
