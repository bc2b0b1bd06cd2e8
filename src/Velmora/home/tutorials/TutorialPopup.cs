/*
 * Shows the picture, title and description of one game above a Play button that only closes the
 * popup. Build lays out the card and assigns the fields that Init fills, and OnStart connects the
 * button.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Describes a game in one sentence, with one button to continue.</summary>
[Screen("Popups")]
public sealed class TutorialPopup : Popup
{
    private MiniGameStoreWidget _picture = null!;
    private Label _title = null!,
        _description = null!;
    private RaisedButton _playButton = null!;

    public void Init(MinigameDetails minigame, Action? closeCallback = null)
    {
        _picture.SetData(minigame);
        _title.Text = minigame.ShownTitle;
        _description.Text = minigame.description ?? "";
        // The button starts no game itself, so whatever follows the tutorial has to come from this
        // callback.
        NotifyOnClose(closeCallback);
    }

    protected override void OnStart()
    {
        base.OnStart();
        _playButton.Clicked += HandleDismiss;
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<TutorialPopup>(560, out var card);
        // The picture begins 110 above the card, so 90 of its 200 reach into it and end before the
        // title at 122.
        var picture = card.Put("Game", 225, -110, 200, 200);
        picture.Angle = -4;
        popup._picture = MiniGameStoreWidget.On(picture);
        popup._title = card.Text("", TextStyle.Title, 40, 122, 570, 74, Align.Middle).Shrink(36);
        popup._description = card.Text("", TextStyle.Body.At(28), 48, 206, 554, 190, Align.Middle).Tone(Look.Mist).Shrink(20);
        popup._playButton = card.AddButton("Play", ButtonKind.Primary, 48, 416, 554, 96, MaterialIconKind.Play);
        return popup.Node;
    }
}
