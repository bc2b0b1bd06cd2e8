namespace Velmora;

/// <summary>A game that its maker has not published: it was met in a duel, and there is no more to see of it.</summary>
[Screen("GameLab")]
public sealed class PrivateGameLabGamePopup : Popup
{
    private MiniGameWidget _gameWidget = null!;

    public void Setup(string gameKey) => _gameWidget.MiniGameKey = gameKey;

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
        card.Text("This stall is not open yet.\nOnly its maker can invite you to play.", TextStyle.Body, 48, 478, 554, 84, Align.Middle);
        popup.AddClose(beside: true);
        return popup.Node;
    }
}
