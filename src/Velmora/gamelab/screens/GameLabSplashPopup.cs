/*
 * Tells a player who can't enter the Game Lab yet which level is required, by writing the number
 * from the config into a label each time the popup is shown, while the rest of the card is fixed
 * in Build.
 */
namespace Velmora;

/// <summary>Shows which level unlocks the Game Lab.</summary>
[Screen("GameLab")]
public sealed class GameLabSplashPopup : Popup
{
    [Inject]
    private readonly Config _config = null!;

    private Label _requiredIq = null!;

    protected override void OnShow()
    {
        base.OnShow();
        // N0 adds group separators and no decimals, so 1200 reads "1,200" in English.
        _requiredIq.Text = $"Reach Level {_config.iqToUnlockGameLab:N0}";
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<GameLabSplashPopup>(698, out var card);
        card.Put("Light", 75, -40, 500, 500).Add<Lamp>().Tone = "#FFD9A0";
        card.Sprite("icons/nav-game-lab", 195, 50, 260, 260);
        card.Sprite("icons/lock", 386, 206, 124, 124);
        popup._requiredIq = card.Text("", TextStyle.Title.At(68), 24, 362, 602, 78, Align.Middle).Shrink(40);
        card.Text("to join other creators\nmaking their own custom games", TextStyle.Body.At(26), 40, 446, 570, 80, Align.Middle)
            .Tone(Look.Mist)
            .FromTop();
        popup._dismissButton = card.AddButton("Got it", ButtonKind.Primary, 48, 562, 554, 88).Click;
        popup.CloseBeside();
        return popup.Node;
    }
}
