/*
 * Shows the title of the unsaved level and turns the player's answer into a change of the shared
 * UnsavedLevel. OnShow copies the level into _game, and the three button handlers work on that
 * copy. Going on hands it to GameMaking, waiting stores its key in ForLater, and letting go calls
 * Forget with its key.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Offers to continue with a level whose editor was closed without saving. Shown on the home screen and in the Game Lab.</summary>
[Screen("Popups")]
public sealed class UnsavedLevelPopup : ConditionalPopup
{
    [Inject]
    private readonly UnsavedLevel _unsavedLevel = null!;

    [Inject]
    private readonly GameMaking _gameMaking = null!;

    private Label _name = null!;
    private MinigameDetails? _game;

    public UnsavedLevelPopup() => overlayType = OverlayTypes.Popup_UnsavedLevel;

    /// <summary>
    /// A level put off with "Finish it later" has its key in ForLater, so it is offered again only
    /// while the root panel is GameLabCreatePanel. A level with a different key is offered on other
    /// screens too.
    /// </summary>
    public override bool shouldShow =>
        base.shouldShow && _unsavedLevel.Game is { } game && (game.key != _unsavedLevel.ForLater || rootPanel is GameLabCreatePanel);

    protected override void OnShow()
    {
        base.OnShow();
        _game = _unsavedLevel.Game;
        _name.Text = _game?.ShownTitle ?? "";
    }

    private void GoOn()
    {
        // The popup closes first, and the Game Lab panel opens through Frames.Next, after Prepare
        // has been given the level.
        Close();
        if (_game == null)
            return;
        _gameMaking.Prepare(_game);
        Frames.Next(() => _gameMaking.OpenGameLabPanel(_game));
    }

    private void Wait()
    {
        _unsavedLevel.ForLater = _game?.key;
        Close();
    }

    private void LetGo()
    {
        if (_game != null)
            _unsavedLevel.Forget(_game.key);
        Close();
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<UnsavedLevelPopup>(756, out var card);
        card.Put("Light", 195, 10, 260, 260).Add<Lamp>().Strength = 0.25f;
        card.Sprite("icons/nav-game-lab", 245, 56, 160, 160);
        card.Text("Go on building?", TextStyle.Title.At(52), 40, 236, 570, 70, Align.Middle).Shrink(34).OneLine();
        popup._name = card.Text("", TextStyle.Name, 48, 312, 554, 40, Align.Middle).OneLine();
        card.Text("Not saved yet. The Game Lab asks again next time.", TextStyle.Small, 48, 354, 554, 36, Align.Middle).Tone(Look.Mist);
        card.AddButton("Go on building", ButtonKind.Primary, 48, 416, 554, 88, MaterialIconKind.Pencil).Clicked += popup.GoOn;
        card.AddButton("Finish it later", ButtonKind.Secondary, 48, 526, 554).Clicked += popup.Wait;
        card.AddButton("Throw the changes away", ButtonKind.Secondary, 48, 636, 554).Clicked += popup.LetGo;
        return popup.Node;
    }
}
