/*
 * Shows one game with the actions that its state allows. Setup must follow each opening: it stores
 * the game, fills the picture and title, and chooses the buttons. The handlers read the stored
 * game and do nothing without one, which is the case after OnHide. Preview, update and remix lead
 * away from the popup and get a callback that reopens it. Editing and deleting wait for other work
 * and then check that the popup still shows the same game.
 */
using Material.Icons;

namespace Velmora;

/// <summary>The actions for one of the player's own games, such as playing and editing it.</summary>
[Screen("GameLab")]
public sealed class CustomGamePopup : Popup
{
    /// <summary>
    /// Two halves and a gap of 16 make the full width: 269 + 16 + 269 = 554.
    /// </summary>
    private const float Wide = 554,
        Half = 269;

    [Inject]
    private readonly GameLabManager _gameLabManager = null!;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly GameMaking _making = null!;

    [Inject]
    private readonly UnsavedLevel _unsavedLevel = null!;

    private CustomGameWidget _game = null!;
    private RaisedButton _edit = null!,
        _update = null!,
        _preview = null!,
        _duel = null!,
        _delete = null!,
        _remix = null!;
    private MinigameDetails? _gameDetails;

    public void Setup(MinigameDetails gameDetails)
    {
        _gameDetails = gameDetails;
        _game.ShowGame(gameDetails);
        Node.ApplyContext(MiniGameContext.Discover, gameDetails);
        // A published game gets Update and Duplicate, and any other game gets Edit and Delete.
        // Each pair shares its two places on the card, so exactly one button of each place may be
        // on.
        var published = gameDetails.state == MinigameState.Published;
        (_edit.Node.On, _delete.Node.On, _update.Node.On, _remix.Node.On) = (!published, !published, published, published);
        // A game that was never saved cannot be played.
        var playable = _preview.Node.On = gameDetails.state != MinigameState.Modified;
        // Next to Play the duel button starts at 333 and has half the width. Without Play it moves
        // to 48 and fills the row.
        _duel.Node.At(playable ? 333 : 48, 614, playable ? Half : Wide, 88);
        if (!published)
            Frames.Next(() => _making.Prepare(gameDetails));
    }

    protected override void OnHide()
    {
        base.OnHide();
        // Also tells a pending edit or deletion that its game is no longer shown here.
        _gameDetails = null;
    }

    private void Preview()
    {
        if (_gameDetails is not { } game)
            return;
        _displayManager.PushGeneric<PreviewModeGameController>(
            false,
            host =>
            {
                host!.SetPlacement("GameLabPreview");
                // The callback uses the captured game, because _gameDetails may be null by the
                // time the preview ends.
                host.Run(game.key, _ => Reopen(game), needsPictures: false);
            }
        );
    }

    /// <summary>
    /// Calls Setup again because hiding the popup has cleared its game.
    /// </summary>
    private void Reopen(MinigameDetails game) => _displayManager.OpenPopup<CustomGamePopup>().Setup(game);

    /// <summary>Opens the editor. An unsaved draft on this device comes first and needs no connection.</summary>
    private async void EditGame()
    {
        if (_gameDetails is not { } game)
            return;
        _edit.Busy = true;
        // Three sources in order: the unsaved draft, then a download if the level is no longer in
        // memory, and otherwise the game at hand. Only the download waits, and only it can leave
        // null here.
        var whole = _unsavedLevel.Find(game.key) ?? (game.LevelIsForgotten ? await _miniGameManager.GetWithLevel(game.key) : game);
        _edit.Busy = false;
        // The popup may have been hidden or given another game during the wait. The editor must
        // not open then.
        if (_gameDetails != game)
            return;
        if (whole != null)
            _making.OpenGameLabPanel(whole);
        else
            _signalBus.TellWhyNot(null);
    }

    private void Duel()
    {
        if (_gameDetails is not { key: var key })
            return;
        _signalBus.Fire(new GameSelectionSourceSignal { PlacementId = "GameLab" });
        _displayManager.PushGeneric<PvpGameConfigPanel>().MiniGameKey = key;
    }

    private void UpdateGame()
    {
        if (_gameDetails is not { key: var key } game)
            return;
        var popup = _displayManager.OpenPopup<UpdatePublishedGamePopup>();
        popup.Setup(game);
        // The update may have changed the game, so it is looked up again by its key instead of
        // reusing the old details. If the player's list no longer has it, the popup stays closed.
        popup.NotifyOnClose(() =>
        {
            if (_gameLabManager.PlayerGames.Find(own => own.key == key) is { } now)
                Reopen(now);
        });
    }

    private void RemixGame()
    {
        if (_gameDetails is { } game)
            _displayManager.OpenPopup<RemixOrDuplicateToastPopup>().Setup(game, () => Reopen(game));
    }

    private void ShowTips()
    {
        if (_gameDetails is { } game)
            _displayManager.OpenAbove<TipsAndTricksPopup>().CustomGameDetails = game;
    }

    private void AskToDelete()
    {
        if (_gameDetails is not { } game)
            return;
        // Only answer 0 deletes. The game is captured here, so the answer applies to the game
        // named in the question, whatever the popup shows by then.
        _signalBus.Fire(
            new QueryAlertSignal(
                $"Delete {Label.Literal(game.ShownTitle)}?\nThis cannot be undone.",
                "Delete",
                "Keep it",
                answer =>
                {
                    if (answer == 0)
                        DeleteGame(game);
                },
                popup => popup.Warn()
            )
        );
    }

    private async void DeleteGame(MinigameDetails game)
    {
        _delete.Busy = true;
        // The callbacks below fill this in when they are given a reason. It stays null if a
        // failure comes without one.
        Error? why = null;
        var deleted =
            game.state == MinigameState.Published
                ? await _gameLabManager.HidePublishedGame(game.key, reason => why = reason)
                : await _gameLabManager.DeleteGame(game.key, reason => why = reason);
        // Reset before the result is examined, so the button works again after a failure too.
        _delete.Busy = false;
        if (!deleted)
        {
            _signalBus.TellWhyNot(why, "Error Deleting Game");
            return;
        }
        // Reached only after a successful deletion, so a failed one keeps the unsaved draft.
        _unsavedLevel.Forget(game.key);
        _signalBus.Fire<MinigameListUpdateSignal>();
        // Another game may be shown by now, and its popup must stay open.
        if (_gameDetails == game)
            Close();
    }

    [Template]
    private static Node Build()
    {
        // The lowest buttons end at 872 + 88 = 960, which leaves 48 below them, as much as on
        // their left.
        var popup = PopupFrame.Build<CustomGamePopup>(1008, out var card);
        card.Put("Light", 75, -10, 500, 500).Add<Lamp>();
        popup._game = CustomGameWidget.On(
            card.Put("Game", 185, 76, 280, 280),
            280,
            card.Text("", TextStyle.Title, 30, 392, 590, 66, Align.Middle).Shrink(34).OneLine()
        );
        RemixParentWidget.On(card.Put("RemixOf", 34, 132, 120, 168));
        popup._edit = Add("Edit", ButtonKind.Primary, 48, 494, Wide, 96, MaterialIconKind.Pencil, popup.EditGame);
        popup._update = Add("Update", ButtonKind.Primary, 48, 494, Wide, 96, MaterialIconKind.Pencil, popup.UpdateGame);
        popup._preview = Add("Play", ButtonKind.Secondary, 48, 614, Half, 88, MaterialIconKind.Play, popup.Preview);
        popup._duel = Add("Duel", ButtonKind.Positive, 333, 614, Half, 88, MaterialIconKind.SwordCross, popup.Duel);
        popup._delete = Add("Delete", ButtonKind.Secondary, 48, 872, Wide, 88, MaterialIconKind.TrashCan, popup.AskToDelete);
        popup._delete.SignColor = Look.Coral;
        popup._remix = Add("Duplicate", ButtonKind.Secondary, 48, 872, Wide, 88, MaterialIconKind.ContentCopy, popup.RemixGame);
        var video = card.AddRow("Video", 48, 734, Wide, 96, own: true);
        video.Sign(MaterialIconKind.PlayBox, Look.SkyText, 24, 26, 44);
        video.Text("Tips and tricks", TextStyle.Name, 88, 28, 380, 40);
        video.Sign(MaterialIconKind.ChevronRight, Look.Cream, 498, 28, 40);
        video.Add<ClickReaction>().Clicked += popup.ShowTips;
        popup.AddClose(beside: true);
        return popup.Node;

        // Needs card, so it can be called only after PopupFrame.Build has supplied it. It also
        // connects the handler, so each button is wired where it is placed.
        RaisedButton Add(string words, ButtonKind kind, float x, float y, float width, float height, MaterialIconKind sign, Action pressed)
        {
            var slab = card.AddButton(words, kind, x, y, width, height, sign);
            slab.Clicked += pressed;
            return slab;
        }
    }
}
