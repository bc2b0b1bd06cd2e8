/*
 * Collects account and progress data into a mail to the support address. Build stores the button
 * that OnStart connects to Compose. Compose gets the text from Body at the moment of the tap, so
 * the numbers are current. If Mail returns false, it fires an alert with the address, so that the
 * player can still write by hand.
 */
using System.Text;

namespace Velmora;

/// <summary>Starts an e-mail to the support, with the data they need about the player.</summary>
[Screen("Popups")]
public sealed class ContactUsPopup : Popup
{
    [Inject]
    private readonly Config config = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly IConnectionManager _connectionManager = null!;

    [Inject]
    private readonly ILinks _links = null!;

    private RaisedButton _contactUsBT = null!;

    public string velmoraEmail => config.supportEmail;

    protected override void OnStart()
    {
        base.OnStart();
        // Each subscription runs Compose once per tap, so a second one would compose two mails.
        _contactUsBT.Clicked += Compose;
    }

    private void Compose()
    {
        var body = Body();
        Log.Info("Email content = " + body);
        if (!_links.Mail(velmoraEmail, "Contacting ZingGames", body + "\nPlatform : Android\n"))
            _signalBus.Fire(new AlertSignal("Please write to\n" + velmoraEmail) { Mood = Mood.Calm });
    }

    private string Body()
    {
        // Five line breaks, and one more before the first entry, leave the player room to write
        // above the data.
        var body = new StringBuilder("\n\n\n\n\n");
        // The cast gives the collection expression a type, which foreach needs. The order here is
        // the order in the mail. If pvpId is null, its value stays empty, and ToUpperInvariant
        // gives the same capitals in every device language.
        foreach (
            var line in (string[])
                [
                    $"Name : {_localUser.name}",
                    $"Player ID : {_localUser.velmoraID}",
                    $"ZingGames ID : {_localUser.pvpId?.ToUpperInvariant()}",
                    $"Email : {_connectionManager.emailAddress}",
                    $"ZingGames Version : {BuildInfo.Version}",
                    $"Country : {_localUser.country}",
                    $"Coins : {Wallet.Coins.Value}",
                    $"Gems : {Wallet.Gems.Value}",
                    $"Replays : {Wallet.Replays.Value}",
                    $"XP : {_localUser.xp}",
                    $"Skill Rank : {_localUser.iq}",
                    $"League : {_localUser.leaguesDivision}",
                    $"Sessions : {_localUser.sessionCount}",
                    $"Play Count : {VelmoraPrefs.PlayCount}",
                    $"Wins : {_localUser.wins}",
                    $"Total PVPs : {_localUser.gamesCount}",
                    BuildInfo.BuildString,
                ]
        )
        {
            body.Append('\n').Append(line);
        }

        return body.ToString();
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<ContactUsPopup>(632, out var card);
        popup.AddClose();
        card.Put("Light", 175, 20, 300, 300).Add<Lamp>().Strength = 0.2f;
        card.Sprite("helpers/robot-greeting", 217, 36, 216, 270);
        card.Text("Tell us", TextStyle.Title.At(52), 40, 322, 570, 60, Align.Middle);
        card.Text("An idea, a fault, a kind word: we read everything.", TextStyle.Body, 60, 390, 530, 70, Align.Middle)
            .Tone(Look.Mist)
            .FromTop();
        popup._contactUsBT = card.AddButton("Write a mail", ButtonKind.Primary, 48, 496, 554, 88);
        return popup.Node;
    }
}
