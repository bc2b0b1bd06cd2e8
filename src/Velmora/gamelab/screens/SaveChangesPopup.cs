/*
 * Puts the choice between saving, finishing later and leaving without saving before the player.
 * Init stores one callback per answer, and each of the three buttons passes its own to Answer.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Asks whether to save the changes to a game before its editor closes.</summary>
[Screen("Popups")]
public sealed class SaveChangesPopup : Popup
{
    private Action? _confirmCallback,
        _laterCallback,
        _cancelCallback;

    /// <summary>
    /// The cancel callback stands for "Leave without saving", not for closing the popup: the close
    /// button calls none of the three. A null callback makes its button just close.
    /// </summary>
    public void Init(Action? confirmCallback, Action? laterCallback, Action? cancelCallback) =>
        (_confirmCallback, _laterCallback, _cancelCallback) = (confirmCallback, laterCallback, cancelCallback);

    private void Answer(Action? callback)
    {
        // Runs before the popup closes, so the callback still finds it open.
        callback?.Invoke();
        Close();
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<SaveChangesPopup>(670, out var card);
        popup.AddClose();
        card.Put("Light", 195, 10, 260, 260).Add<Lamp>().Strength = 0.25f;
        card.Sprite("icons/nav-game-lab", 245, 56, 160, 160);
        card.Text("Save your changes?", TextStyle.Title.At(52), 40, 236, 570, 70, Align.Middle).Shrink(34).OneLine();
        card.AddButton("Save", ButtonKind.Primary, 48, 330, 554, 88, MaterialIconKind.ContentSave).Clicked += () =>
            popup.Answer(popup._confirmCallback);
        card.AddButton("Finish it later", ButtonKind.Secondary, 48, 440, 554).Clicked += () => popup.Answer(popup._laterCallback);
        card.AddButton("Leave without saving", ButtonKind.Secondary, 48, 550, 554).Clicked += () => popup.Answer(popup._cancelCallback);
        return popup.Node;
    }
}
