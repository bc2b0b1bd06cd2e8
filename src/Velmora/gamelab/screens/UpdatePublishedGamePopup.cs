/*
 * Edits or takes down one published game on two pages, of which GroupNavController shows the
 * details or the delete question. Setup must run with the game before the buttons can act, because
 * the handlers return early while _minigameDetails is null, and OnHide sets it back to null. Both
 * server calls go through Wait, which covers the popup with a message, then either runs the
 * follow-up step or reports the error. Saving ends by closing the popup; deleting also announces
 * that the game list has changed.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Lets the maker of a published game change its title and description, allow or forbid remixes, and take the game down.</summary>
[Screen("GameLab")]
public sealed class UpdatePublishedGamePopup : Popup
{
    /// <summary>
    /// Delay between the end of the waiting message and the follow-up step after a success.
    /// </summary>
    private const float Pause = 0.25f;

    [Inject]
    private readonly GameLabManager _gameLabManager = null!;

    private Node _gameInfoGroup = null!,
        _deleteConfirmationGroup = null!;
    private GroupNavController _navController = null!;
    private EditGameDetailsWidget _editGameDetailsWidget = null!;
    private CustomGameWidget _doomed = null!;
    private Toggle _isRemixableToggle = null!;
    private Label _titleLabel = null!;
    private MinigameDetails? _minigameDetails;

    /// <summary>
    /// Fills both pages from the same game, so the delete question already shows the right one when
    /// it opens. The current group is cleared and the question switched off before navigating, so a
    /// popup last left on the question starts on the details again.
    /// </summary>
    public void Setup(MinigameDetails minigameDetails)
    {
        _minigameDetails = minigameDetails;
        _editGameDetailsWidget.Setup(minigameDetails);
        _doomed.ShowGame(minigameDetails);
        _isRemixableToggle.SetSilently(minigameDetails.isRemixable);
        _navController.ClearCurrentGroup();
        _deleteConfirmationGroup.On = false;
        NavigateToInfoGroup();
    }

    protected override void OnHide()
    {
        base.OnHide();
        _minigameDetails = null;
    }

    /// <summary>
    /// Serves both Setup and the "Keep it" button. It turns the dismiss button back on, which the
    /// delete question turns off.
    /// </summary>
    private void NavigateToInfoGroup()
    {
        _dismissButton!.Node.On = true;
        _titleLabel.Text = "Game Details";
        _navController.NavigateToGroup(_gameInfoGroup, GroupNavController.NavDirection.Backward);
    }

    /// <summary>
    /// Without the dismiss button, the player answers the question with the page's own "Delete" or
    /// "Keep it".
    /// </summary>
    private void NavigateToDeleteConfirmationGroup()
    {
        _dismissButton!.Node.On = false;
        _titleLabel.Text = "Delete Game?";
        _navController.NavigateToGroup(_deleteConfirmationGroup, GroupNavController.NavDirection.Forward);
    }

    private void OnClick_Save()
    {
        if (_minigameDetails is not { } game)
            return;
        var (title, description) = (_editGameDetailsWidget.DraftTitle, _editGameDetailsWidget.DraftDescription);
        // Without a change the popup closes and no request is sent. A missing description counts
        // as empty: if game.description is null and the draft is "", the two are equal.
        if (title == game.title && description == (game.description ?? "") && _isRemixableToggle.IsOn == game.isRemixable)
        {
            Close();
            return;
        }
        // UpdatePublishedGame reports failure by returning null, which becomes the false that Wait
        // expects. The toggle is read when the request starts, while title and description were
        // read above.
        Wait(
            "Updating...",
            "update",
            async whyNot =>
                await _gameLabManager.UpdatePublishedGame(game.key, title, description, _isRemixableToggle.IsOn, whyNot) != null,
            () => Close()
        );
    }

    private void OnClick_ConfirmDelete()
    {
        if (_minigameDetails is not { } game)
            return;
        Wait(
            $"Deleting {Label.Literal(game.ShownTitle)}...",
            "delete",
            whyNot => _gameLabManager.HidePublishedGame(game.key, whyNot),
            () =>
            {
                // Fired only after a successful delete, and before closing, so that listeners can
                // refresh their lists of games.
                _signalBus.Fire<MinigameListUpdateSignal>();
                Close();
            }
        );
    }

    /// <summary>Shows a message over the popup until the server answers. After a failure the player can try again.</summary>
    private void Wait(string words, string action, Func<Action<Error>, Task<bool>> work, Action done)
    {
        // The title is read now because OnHide may clear _minigameDetails before the answer
        // arrives. Both callbacks below share succeeded and why.
        var (succeeded, title) = (false, Label.Literal(_minigameDetails!.ShownTitle));
        Error? why = null;
        _signalBus.Fire(
            new AlertSignal(
                words,
                () =>
                {
                    // The timer is tied to UntilHidden, so the follow-up step belongs to this
                    // showing of the popup.
                    if (succeeded)
                        App.Timers.After(Pause, done).In(UntilHidden);
                    else
                        _signalBus.TellWhyNot(why, $"Error: There was an unexpected error when attempting to {action} {title}");
                },
                async blocker =>
                {
                    // The result must be stored before the message closes, because the callback
                    // above reads it to choose between success and error. The work fills why
                    // through the callback it is given.
                    succeeded = await work(reason => why = reason);
                    blocker.Close();
                }
            )
        );
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<UpdatePublishedGamePopup>(1026, out var card);
        popup._titleLabel = card.Text("", TextStyle.Title.At(52), 48, 32, 508, 60).Shrink(36).OneLine();
        var pages = card.Fill("Pages");
        pages.Add<Mask>().Corner = 44;
        popup._navController = pages.Add<GroupNavController>();

        var info = popup._gameInfoGroup = pages.Fill("Info");
        popup._editGameDetailsWidget = EditGameDetailsWidget.On(info.Put("Details", 48, 144, 554, 418), names: true, showWarnings: true);
        var remix = info.AddRow("Remix", 48, 596, 554, 96, own: true);
        remix.Sign(MaterialIconKind.ShuffleVariant, Look.MintText, 24, 28, 40);
        remix.Text("Others may remix it", TextStyle.Name, 82, 28, 350, 40).Shrink(20).OneLine();
        popup._isRemixableToggle = remix.AddSwitch(448, 24).On(remix);
        popup._editGameDetailsWidget.FadeToo(remix);
        info.AddButton("Save", ButtonKind.Primary, 48, 764, 554, 96, MaterialIconKind.ContentSave).Clicked += popup.OnClick_Save;
        var delete = info.AddButton("Delete", ButtonKind.Secondary, 48, 890, 554, 88, MaterialIconKind.TrashCan);
        delete.SignColor = Look.Coral;
        delete.Clicked += popup.NavigateToDeleteConfirmationGroup;

        var question = popup._deleteConfirmationGroup = pages.Fill("Delete");
        question.Put("Light", 75, 90, 500, 500).Add<Lamp>().Strength = 0.3f;
        var name = question.Text("", TextStyle.Head, 30, 530, 590, 50, Align.Middle).OneLine();
        // The widget gets the label made just above, so ShowGame in Setup can fill in the name
        // along with the picture.
        popup._doomed = CustomGameWidget.On(question.Put("Game", 175, 190, 300, 300), 300, name);
        question
            .Text("Nobody can find or play it any more. Duels with it go on to their end.", TextStyle.Body, 60, 592, 530, 110, Align.Middle)
            .Tone(Look.Mist)
            .FromTop();
        question.AddButton("Delete", ButtonKind.Destructive, 48, 764, 554, 96, MaterialIconKind.TrashCan).Clicked +=
            popup.OnClick_ConfirmDelete;
        question.AddButton("Keep it", ButtonKind.Secondary, 48, 890, 554, 88).Clicked += popup.NavigateToInfoGroup;
        question.On = false;
        popup.AddClose();
        return popup.Node;
    }
}
