/*
 * Tells the player why a game from a duel cannot be opened. Setup must run after the popup is
 * built, since it fills the widget and the label that Build created.
 */
namespace Velmora;

/// <summary>Shown for a game from a duel that its maker has not published or has taken down. The player cannot open its page.</summary>
[Screen("GameLab")]
public sealed class PrivateGameLabGamePopup : Popup
{
    private MiniGameWidget _gameWidget = null!;
    private Label _why = null!;

    public void Setup(MinigameDetails game)
    {
        _gameWidget.MiniGameKey = game.key;
        // Tells two cases apart: Hidden means taken down, and any other state reads as not open
        // yet. A published game would get the second text too, so the caller has to rule that out
        // first.
        _why.Text =
            game.state == MinigameState.Hidden
                ? "This stall has closed.\nIts maker has taken the game down."
                : "This stall is not open yet.\nOnly its maker can invite you to play.";
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<PrivateGameLabGamePopup>(620, out var card);
        card.Put("Light", 100, -30, 450, 450).Add<Lamp>().Tone = "#FFD9A0";
        popup._gameWidget = CustomGameWidget.On(
            card.Put("Game", 190, 60, 270, 270),
            270,
            card.Text("", TextStyle.Title.At(46), 40, 356, 570, 62, Align.Middle).Shrink(28).OneLine(),
            card.Text("", TextStyle.Name, 40, 418, 570, 40, Align.Middle).Tone(Look.Mist).OneLine()
        );
        popup._why = card.Text("", TextStyle.Body, 48, 478, 554, 84, Align.Middle);
        popup.AddClose(beside: true);
        return popup.Node;
    }
}
