/*
 * Shows one list of games under a title, with Edit and Done buttons for favourites. On builds the
 * page, and Setup must follow to bind the list, the click callback and an optional genre. All taps
 * on games arrive in OnGameClicked, where _isEditMode decides whether the game goes to the
 * callback or is removed.
 */
using Material.Icons;

namespace Velmora;

/// <summary>A full list of games with its title. Favourites can be removed here.</summary>
public sealed class MinigameSeeAllWidget : Component
{
    private const float TitleWidth = 460;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    private Label _titleLabel = null!;
    private RemoteTexture _genreIcon = null!;
    private RaisedButton _editButton = null!,
        _saveButton = null!;
    private MiniGameSurfacingList_Full _gameList = null!;
    private SurfacingListData _listData = null!;
    private Action<MinigameDetails, SurfacingListData>? _gameClickCallback;
    private bool _isEditMode;

    public MiniGameSurfacingList_Full GameList => _gameList;

    public static MinigameSeeAllWidget On(Node node)
    {
        var size = node.Box.Size;
        var page = node.Add<MinigameSeeAllWidget>();
        page._titleLabel = node.Text("", TextStyle.Head.At(44), Look.Margin, 8, TitleWidth, 56).OneLine();
        page._genreIcon = node.Put("Genre", Look.Margin, 8, 56, 56).Add<RemoteTexture>();
        // Edit and Done share one place, so at most one of them may be on at a time.
        page._editButton = node.AddButton("Edit", ButtonKind.Secondary, size.X - 165, 4, 140, 64, MaterialIconKind.Pencil);
        page._saveButton = node.AddButton("Done", ButtonKind.Positive, size.X - 165, 4, 140, 64);
        page._gameList = MiniGameSurfacingList_Full.On(node.Put("Games", 0, 72, size.X, size.Y - 72));
        page._editButton.Clicked += page.OnClick_Edit;
        page._saveButton.Clicked += page.OnClick_Save;
        return page;
    }

    public void Setup(
        SurfacingListData listData,
        Action<MinigameDetails, SurfacingListData> gameClickCallback,
        MinigameGenre? genre = null,
        bool keepLastFilter = false
    )
    {
        (_listData, _gameClickCallback) = (listData, gameClickCallback);
        _titleLabel.Text = genre?.displayName ?? listData.displayName;
        _genreIcon.Node.On = genre != null;
        _genreIcon.url = genre?.iconUrl;
        // The place is counted from the label's middle, hence half the width. With a genre the
        // title moves 68 to the right, for the 56 wide icon and a gap of 12.
        _titleLabel.Node.Box.Place = new(Look.Margin + TitleWidth / 2 + (genre != null ? 68 : 0), _titleLabel.Node.Box.Place.Y);
        _gameList.Init(listData, OnGameClicked, genre, keepLastFilter);
        SetEditMode(false);
        // Must follow SetEditMode, which switches the Edit button off.
        _editButton.Node.On = listData.listType == MinigameSurfacingListType.Favorites;
    }

    public void OnClick_Edit() => SetEditMode(true);

    public void OnClick_Save()
    {
        SetEditMode(false);
        _editButton.Node.On = true;
    }

    private void SetEditMode(bool edit)
    {
        _isEditMode = edit;
        _gameList.SetEditMode(edit);
        // Off in both modes. Callers that want the button turn it on afterwards: Setup for
        // favourites, OnClick_Save after editing.
        _editButton.Node.On = false;
        _saveButton.Node.On = edit;
    }

    private void OnGameClicked(SurfacingItemInfo item)
    {
        if (!_isEditMode)
        {
            _gameClickCallback?.Invoke(item.minigameDetails!, _listData);
            return;
        }
        _gameList.RemoveItem(item);
        _localUser.RemoveFavoriteGame(item.key);
    }

    /// <summary>
    /// A page that was hidden during editing would otherwise still remove games on a tap.
    /// </summary>
    protected override void OnHide() => SetEditMode(false);
}
