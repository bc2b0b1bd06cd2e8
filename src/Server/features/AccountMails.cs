using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Mails to players about their accounts: a new password, and a notice to the old address when an account gets another one.</summary>
[Service]
[DatabaseStep(
    "mailed password",
    """
        -- The address is a signature of the one that the password was mailed to. "until" is in Unix seconds.
        CREATE TABLE mailed_password (address TEXT PRIMARY KEY, password TEXT NOT NULL, until INTEGER NOT NULL) WITHOUT ROWID;
        CREATE INDEX mailed_password_until ON mailed_password (until);
        """
)]
internal sealed class AccountMails(ServerOptions options, Database database, Passwords passwords, Outbox outbox, TimeProvider clock)
    : ICalls
{
    private const string NewPassword = "Your new password",
        NewAddress = "Your account has a new address";

    private static readonly TimeSpan PasswordLife = TimeSpan.FromDays(1);

    // Each subject has its own count, so that many mailed passwords cannot block the notice of a changed address.
    private readonly RateLimiter _toAddress = new(6, TimeSpan.FromDays(1), clock),
        _fromNetwork = new(100, TimeSpan.FromDays(1), clock);

    private string Contact =>
        options.SupportAddress is { } ours
            ? $"please write from this address to {ours}"
            : "please write to us from this address: \"Contact us\" in the game's menu says where";

    public void AddTo(Functions functions) => functions.Add("ResetPassword", SendPassword);

    /// <returns>The stored form of the password that was mailed to the address; null when there is none, or it was used or has expired.</returns>
    public string? Waiting(string? email) =>
        email == null
            ? null
            : database.First(
                "SELECT password FROM mailed_password WHERE address = ?1 AND until > ?2",
                r => r.GetString(0),
                Sign(email),
                clock.GetUtcNow().ToUnixTimeSeconds()
            );

    /// <summary>Makes the password that was mailed to a player the player's own. It works once.</summary>
    /// <param name="mailed">Its stored form.</param>
    /// <returns>False when the player has no such password.</returns>
    public bool Use(string player, string? mailed)
    {
        var email = database.First("SELECT email FROM player WHERE id = ?1", r => r.Text(0), player);
        return email != null
            && database.Execute("DELETE FROM mailed_password WHERE address = ?1 AND password = ?2", Sign(email), mailed) > 0
            && database.Execute("UPDATE player SET password = ?2 WHERE id = ?1", player, mailed) > 0;
    }

    /// <summary>Mails a new password. The old one works until the new one is used, so that nobody can lock others out.</summary>
    private JsonObject SendPassword(Call call)
    {
        // Unknown addresses count too. Otherwise a program could try thousands to find out which have an account.
        CountSender(call, NewPassword);
        var (player, address) = database.First(
            "SELECT id, email FROM player WHERE email = ?1",
            r => (r.GetString(0), r.GetString(1)),
            call.Request.Need("accountEmail").Trim()
        );
        if (player == null)
            throw new Refusal(new JsonObject { ["DETAILS"] = "UNRECOGNISED", ["message"] = "Error: Email not found" });
        var password = Ids.Password();
        var now = call.Now.ToUnixTimeSeconds();
        database.Execute("DELETE FROM mailed_password WHERE until <= ?1", now);
        database.Execute(
            "INSERT OR REPLACE INTO mailed_password VALUES (?1, ?2, ?3)",
            Sign(address),
            passwords.SignMailed(password),
            now + (long)PasswordLife.TotalSeconds
        );
        Send(
            call,
            player,
            address,
            NewPassword,
            $"Somebody asked for a new password for your account.\n\nYour new password is {password}\n\n"
                + "It works for one day, or until you are sent a newer one, with the e-mail address that this mail was sent to. "
                + "Once you have used it, it stays your password until you choose another one in the game. "
                + "If you did not ask for it, your old password still works and you need do nothing."
        );
        return Reply.Done;
    }

    /// <summary>
    /// Mails a notice to the player's address before it is replaced. The mail names the player ID, so that the operator can restore the address.
    /// </summary>
    public void TellOldAddress(Call call, string player)
    {
        var (id, address) = database.First("SELECT pvp_id, email FROM player WHERE id = ?1", r => (r.GetString(0), r.Text(1)), player);
        if (address == null)
            return;
        CountSender(call, NewAddress);
        Send(
            call,
            player,
            address,
            NewAddress,
            $"Until now the account with the player ID {id} had the e-mail address that this mail was sent to. It has lost it: "
                + "somebody who knows the password has entered another one, or has linked this one with another account.\n\n"
                + $"If it was you, you need do nothing. If not, {Contact}, and name the player ID."
        );
    }

    private void CountSender(Call call, string subject)
    {
        if (!_fromNetwork.Take($"{subject} {call.Sender}"))
            throw new Refusal("Many mails were requested from your network today. Please try again tomorrow.");
    }

    /// <param name="text">Must not contain text of a player, who could otherwise write to others in the server's name.</param>
    private void Send(Call call, string player, string address, string subject, string text)
    {
        if (!_toAddress.Take(call, $"{subject} {address}"))
            throw new Refusal("We have sent several mails today. Please look at the newest one, or try again tomorrow.");
        call.Afterwards(() => outbox.Write(player, address, subject, text));
    }

    private string Sign(string email) => passwords.Sign(Texts.InSmallLetters(email));
}
