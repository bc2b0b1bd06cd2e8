/*
 * Tells the player which level opens the leagues and shows three sample division lamps. Build
 * creates the lamps and pairs each with a division number, and OnShow looks up the divisions and
 * writes the level from the config.
 */
namespace Velmora;

/// <summary>Introduces the leagues to players whose level is still too low.</summary>
[Screen("Leagues")]
public sealed class LeaguesSplashPopup : Popup
{
    [Inject]
    private readonly Config _config = null!;

    [Inject]
    private readonly ILeagues _leagues = null!;

    // Three divisions as examples. The middle lamp is on top.
    private readonly (LeagueLampWidget Lamp, int Division)[] _lamps = new (LeagueLampWidget, int)[3];
    private Label _levelLabel = null!;

    protected override void OnShow()
    {
        base.OnShow();
        // Build is static and only stores the numbers. The lookup needs the injected _leagues, so
        // it happens here and is repeated at each showing.
        foreach (var (lamp, division) in _lamps)
            lamp.division = _leagues.getLeagueDivisionInfo(division);
        _levelLabel.Text =
            $"Reach <b>Level {_config.iqToUnlockLeagues}</b> to enter weekly \ncompetitions with players all \nover the world";
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<LeaguesSplashPopup>(834, out var card, Look.Gold);
        card.Put("Light", 65, 40, 520, 520).Add<Lamp>().Strength = 0.2f;
        popup._lamps[0] = (LeagueLampWidget.On(card.Put("Left", 40, 210, 190, 190)), 6);
        popup._lamps[1] = (LeagueLampWidget.On(card.Put("Right", 420, 210, 190, 190)), 8);
        // Added last to be drawn on top. It spans 185 to 465 and so overlaps the left lamp, which
        // ends at 230, and the right one, which begins at 420.
        popup._lamps[2] = (LeagueLampWidget.On(card.Put("Middle", 185, 110, 280, 280)), 5);
        card.Text("Leagues", TextStyle.Title.At(72), 40, 430, 570, 84, Align.Middle);
        popup._levelLabel = card.Text("", TextStyle.Body.At(27), 40, 530, 570, 124, Align.Middle).Tone(Look.Mist);
        // Needed for the bold tags around the level in the text from OnShow.
        popup._levelLabel.Rich = true;
        var ok = card.AddButton("Keep playing", ButtonKind.Primary, 48, 698, 554, 88);
        ok.Clicked += () => popup.Close();
        popup.AddClose(beside: true);
        return popup.Node;
    }
}
