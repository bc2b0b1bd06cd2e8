/*
 * Common base for popups that turn the player away with a picture, a title, a message and a
 * button. The generic Build lets a subclass's template create its own type and fills the fields
 * that OnShow and Show use, so both need a popup built there. OnShow then shakes the picture once
 * the opening time has passed.
 */
namespace Velmora;

/// <summary>Explains why a feature is not available yet.</summary>
public abstract class AFeatureUnavailablePopup : Popup
{
    private Node _picture = null!;
    private Label _title = null!;
    protected Label _lockedMessage = null!;

    protected override void OnShow()
    {
        // A popup shown again during its last shake would otherwise start with a tilted picture.
        Tweens.Kill(_picture);
        _picture.Angle = 0;
        _picture.PunchAngle(12, 0.8f, 6).Delay(animDuration);
    }

    protected static Node Build<T>(string sprite, string title, string message, string ok)
        where T : AFeatureUnavailablePopup, new()
    {
        var popup = PopupFrame.Build<T>(568, out var card);
        card.Put("Light", 175, -6, 300, 300).Add<Lamp>().Strength = 0.2f;
        popup._picture = card.Sprite(sprite, 225, 44, 200, 200).Node;
        popup._title = card.Text(title, TextStyle.Title.At(52), 40, 260, 570, 64, Align.Middle).Shrink(30);
        popup._lockedMessage = card.Text(message, TextStyle.Body, 60, 330, 530, 70, Align.Middle).Tone(Look.Mist).FromTop();
        popup._dismissButton = card.AddButton(ok, ButtonKind.Primary, 48, 432, 554, 88).Click;
        popup.CloseBeside();
        return popup.Node;
    }

    /// <summary>Shows the bot's portrait and name in place of the picture and the title.</summary>
    protected void Show(IPlayer bot)
    {
        _picture.Get<SpritePicture>()!.Key = bot.portrait;
        _title.Text = bot.shortenedName;
    }
}
