/*
 * Lets the player name a copy of a game and then has it made. Setup decides by the creator whether
 * this is a duplicate or a remix and sets words, signs and a default title to match. OnClick_Remix
 * settles the title and hands GameMaking two functions: one that asks for the copy and one that
 * opens the result. The cancel callback belongs to dismissing alone, so creating a game does not
 * call it from here.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Asks for the title of a copy: a remix of another player's game, or a duplicate of the player's own.</summary>
[Screen("PVP")]
public sealed class RemixOrDuplicateToastPopup : Popup
{
    [Inject]
    private readonly GameLabManager _gameLabManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly GameMaking _making = null!;

    [Inject]
    private readonly Config _config = null!;

    private CustomGameWidget _source = null!;
    private GamePicture _copy = null!;
    private Node _copyTile = null!;
    private Label _copyWords = null!,
        _maker = null!;
    private Glyph _sign = null!;
    private InputBox _titleField = null!;
    private RaisedButton _remixButton = null!;
    private MinigameDetails? _gameDetails;
    private string _defaultTitle = "";
    private Action? _cancelCallback;

    /// <summary>
    /// Depends on _gameDetails, so Setup has to store the details before it asks.
    /// </summary>
    private bool IsOwn => _gameDetails?.creatorId == _localUser.velmoraID;

    /// <param name="cancelCallback">Called when the player closes the popup without creating a game.</param>
    public void Setup(MinigameDetails details, Action? cancelCallback)
    {
        (_gameDetails, _cancelCallback) = (details, cancelCallback);
        var word = IsOwn ? "Duplicate" : "Remix";
        _remixButton.Text = "Create " + word;
        // Both signs change together: the one on the button and the one between the two pictures.
        _remixButton.Sign!.Kind = _sign.Kind = IsOwn ? MaterialIconKind.ContentCopy : MaterialIconKind.ShuffleVariant;
        _source.ShowGame(details);
        _copy.Art = MinigameArt.Icon(details, _config);
        // The copy will belong to the player, so it carries the player's portrait and roof
        // although its art is that of the source.
        _copy.MadeBy(_localUser.portrait, MinigameArt.RoofOf(_localUser.velmoraID));
        _copyWords.Text = "Your " + word.ToLowerInvariant();
        _maker.Text = "by @" + _localUser.shortenedName;
        // Also kept in _defaultTitle, to fall back on when the player leaves no usable title.
        _titleField.Text = _defaultTitle = TitleOf(details.ShownTitle, " - " + word);
    }

    /// <summary>
    /// Adds the ending to the title. Shortens a long title, so that the ending stays complete and tells the copy from the original.
    /// </summary>
    private static string TitleOf(string title, string end)
    {
        // The ending is kept whole, so the title gets what is left. If the limit were 30, " -
        // Duplicate" would take 12 and leave 18: a title of 25 characters is cut to 18, and the
        // result is 30 long.
        var room = Limits.GameTitle.Typed - end.Length;
        if (title.Length > room)
            title = title[..(char.IsHighSurrogate(title[room - 1]) ? room - 1 : room)].TrimEnd();
        return title + end;
    }

    protected override void OnShow()
    {
        base.OnShow();
        // Slide the copy out of the original.
        (_copyTile.Angle, _copyTile.Scale) = (6, new(0.8f));
        // The centre of the tile with y pointing up: 358 + 120 = 478 and -(64 + 120) = -184.
        // Moving the tile in Build means changing this too.
        var place = new System.Numerics.Vector2(478, -184);
        // Starts 330 to the left, at 148, which is nearly the centre of the original at 44 + 98 =
        // 142.
        _copyTile.PlaceTo(place, 0.4f).From(place - new System.Numerics.Vector2(330, 0)).Ease(Ease.OutBack).Delay(0.15f);
        _copyTile.SpinTo(-3, 0.4f).Delay(0.15f);
        _copyTile.ScaleTo(1, 0.4f).Ease(Ease.OutBack).Delay(0.15f);
    }

    protected override void HandleDismiss()
    {
        // The popup handles its own dismissal first, so the callback runs after that.
        base.HandleDismiss();
        _cancelCallback?.Invoke();
    }

    private void OnClick_Remix()
    {
        if (_gameDetails is not { } source)
            return;
        // An empty title, or one equal to the source's, would not tell the copy from the original,
        // so the default comes back. Writing it to the field lets the player see what is used.
        if (_titleField.Text.Trim() is var typed && (typed.Length == 0 || typed == source.ShownTitle))
            _titleField.Text = _defaultTitle;
        // Taken now because the functions below may run later, when the field or _gameDetails
        // could have changed.
        var (title, own) = (_titleField.Text, IsOwn);
        // Both calls get whyNot, through which they can report why no game was made.
        _making.Make(
            whyNot => own ? _gameLabManager.DuplicateGame(source.key, title, whyNot) : _gameLabManager.RemixGame(source.key, title, whyNot),
            game =>
                // Open the player's own games first, so that they are shown after the editor closes.
                _displayManager.SetRootPanelGeneric<GameLabCreatePanel>(animate: false, _ => _making.OpenGameLabPanel(game))
        );
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<RemixOrDuplicateToastPopup>(822, out var card);
        card.Put("Light", 300, -10, 400, 400).Add<Lamp>().Tone = "#FFD9A0";
        var maker = card.Text("", TextStyle.Label.At(22), 12, 364, 260, 32, Align.Middle).Tone(Look.Mist).OneLine();
        popup._source = CustomGameWidget.On(
            card.Put("Original", 44, 96, 196, 196),
            196,
            card.Text("", TextStyle.Name, 12, 330, 260, 36, Align.Middle).Shrink(20).OneLine(),
            maker
        );
        popup._copyTile = card.Put("Copy", 358, 64, 240, 240);
        popup._copy = GamePicture.On(popup._copyTile, "");
        var turn = card.Put("Turn", 262, 156, 80, 80);
        turn.AddBox(
            new BoxStyle
            {
                Fill = Look.Cream,
                Corner = 40,
                Shadow = Styles.ButtonShadow,
            }
        );
        popup._sign = turn.Sign(MaterialIconKind.ShuffleVariant, Look.Ink, 16, 16, 48);
        popup._copyWords = card.Text("", TextStyle.Name, 348, 330, 260, 36, Align.Middle);
        popup._maker = card.Text("", TextStyle.Label.At(22), 348, 364, 260, 32, Align.Middle).Tone(Look.Mist).OneLine();
        card.Text("Name it", TextStyle.Head, 48, 452, 500, 48);
        popup._titleField = card.AddInput("Title", 48, 512, 554, 80);
        // The same limit that TitleOf works with, so the default title fits the field.
        popup._titleField.Field.Limit = Limits.GameTitle.Typed;
        popup._remixButton = card.AddButton("Create Remix", ButtonKind.Primary, 48, 678, 554, 96, MaterialIconKind.ShuffleVariant);
        popup._remixButton.Clicked += popup.OnClick_Remix;
        popup.AddClose();
        return popup.Node;
    }
}
