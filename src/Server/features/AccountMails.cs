using System.Globalization;
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>What is mailed to players about their accounts: new passwords, and that one has another address or was deleted.</summary>
[Service]
[DatabaseStep(
    "mailed password",
    """
        -- By a sign of the address that it was mailed to: whoever reads the mails there may come in, whichever player has the address by then.
        CREATE TABLE mailed_password (address TEXT PRIMARY KEY, password TEXT NOT NULL, until INTEGER NOT NULL) WITHOUT ROWID;
        CREATE INDEX mailed_password_until ON mailed_password (until);
        ALTER TABLE player DROP COLUMN reset_password;
        ALTER TABLE player DROP COLUMN reset_until;
        """,
    After = "player"
)]
[DatabaseStep(
    "former email",
    """
        -- For whoever runs the server: which address an account had before somebody changed it.
        CREATE TABLE former_email (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, email TEXT NOT NULL, at INTEGER NOT NULL, PRIMARY KEY (player, email)
        ) WITHOUT ROWID;
        CREATE INDEX former_email_at ON former_email (at);
        """,
    After = "player"
)]
[DatabaseStep(
    "lost email",
    """
        -- For whoever runs the server: when an account lost an address for the first time. A thief who changes it back and forth makes none of his look
        -- like the first.
        CREATE TABLE lost_email (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, email TEXT NOT NULL, at INTEGER NOT NULL, PRIMARY KEY (player, email)
        ) WITHOUT ROWID;
        CREATE INDEX lost_email_email ON lost_email (email COLLATE NOCASE);
        INSERT INTO lost_email SELECT player, email, at FROM former_email;
        CREATE TRIGGER email_is_lost AFTER INSERT ON former_email BEGIN
            INSERT OR IGNORE INTO lost_email VALUES (new.player, new.email, new.at);
        END;
        """,
    After = "former email"
)]
[DatabaseStep(
    "mailbox",
    """
        -- Who was the first with an address of a mailbox, which has many. It stays his while he is a player: he would go from one to the next.
        CREATE TABLE mailbox (
            address TEXT PRIMARY KEY COLLATE NOCASE, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE
        ) WITHOUT ROWID;
        CREATE INDEX mailbox_player ON mailbox (player);
        INSERT OR IGNORE INTO mailbox
        SELECT CASE WHEN host IN ('gmail.com', 'googlemail.com') THEN replace(name, '.', '') || '@gmail.com' ELSE name || '@' || host END, id
        FROM (
            SELECT id, created, lower(substr(email, instr(email, '@') + 1)) AS host,
                substr(email, 1, min(instr(email, '@'), instr(email || '+', '+')) - 1) AS name
            FROM player WHERE email IS NOT NULL
        )
        ORDER BY created;
        """,
    After = "player"
)]
[DatabaseStep(
    "mailbox of letters",
    """
        -- At these hosts too only letters count.
        INSERT OR REPLACE INTO mailbox
        SELECT replace(replace(replace(substr(address, 1, instr(address, '@') - 1), '.', ''), '-', ''), '_', '') || substr(address, instr(address, '@')),
            player
        FROM mailbox JOIN player ON player.id = player
        WHERE substr(address, instr(address, '@') + 1) IN ('proton.me', 'protonmail.com', 'pm.me')
        ORDER BY created DESC;
        """,
    After = "mailbox"
)]
internal sealed class AccountMails(ServerOptions options, Database database, Passwords passwords, Outbox outbox, TimeProvider clock)
    : ICalls
{
    private const int MostInDay = 6,
        MostToThoseOf = 90,
        MostFormer = 3;

    private string NoneLeft =>
        "There were many mails to players at your place today. Please ask where you have played last, from elsewhere, or again tomorrow. "
        + $"If none comes then either, {Contact}";

    private string Contact =>
        options.SupportAddress is { } ours
            ? $"please write from this address to {ours}"
            : "please write to us from this address: \"Contact us\" in the game's menu says where.";

    private static readonly TimeSpan PasswordLife = TimeSpan.FromDays(1),
        FormerLife = TimeSpan.FromDays(28);

    // By player: he would ask for addresses without end that nobody has.
    private readonly Attempts _askedBy = new(10, TimeSpan.FromHours(1), clock);

    // By address, and by player, who would change his address after each. Whoever knows an address would fill the mailbox for ever. The second
    // half is for who has used the last password: nobody else needs more.
    private readonly Attempts _sent = new(MostInDay, PasswordLife, clock);

    // By address that asks.
    private readonly Attempts _toThoseOf = new(MostToThoseOf, PasswordLife, clock);

    // The first of them tell most: whoever has learned a password may go on changing the address.
    private readonly Attempts _formerAddressesOf = new(MostFormer, FormerLife, clock);

    public void AddTo(Functions functions) => functions.Add("ResetPassword", SendPassword);

    private string Sign(string email) => passwords.Sign(Texts.InSmallLetters(email));

    /// <returns>What is stored of the password that waits in a mailbox; none when there is none, or it is used.</returns>
    public string? Waiting(string? email) =>
        email == null
            ? null
            : database.First(
                "SELECT password FROM mailed_password WHERE address = ?1 AND until > ?2",
                r => r.GetString(0),
                Sign(email),
                clock.GetUtcNow().ToUnixTimeSeconds()
            );

    /// <summary>A mailed password that its player has used is the password from then on.</summary>
    public bool Use(string player, string? mailed)
    {
        var email = database.First("SELECT email FROM player WHERE id = ?1", r => r.Text(0), player);
        if (email == null || database.Execute("DELETE FROM mailed_password WHERE address = ?1 AND password = ?2", Sign(email), mailed) == 0)
            return false;
        // Whoever reads the mails owns the mailbox.
        if (Mailbox.Of(email) is { } mailbox)
            database.Execute("INSERT OR REPLACE INTO mailbox VALUES (?1, ?2)", mailbox, player);
        return database.Execute("UPDATE player SET password = ?2 WHERE id = ?1", player, mailed) > 0;
    }

    /// <summary>Mails a new password that counts beside the old one until it is used, so that nobody can lock others out.</summary>
    private JsonObject SendPassword(Call call)
    {
        var email = call.Request.Need("accountEmail").Trim();
        if (email.Length > Mailbox.LongestAddress)
            throw new Refusal("This is not an e-mail address.");
        if (!_askedBy.Take(call.Player))
            throw new Refusal("Several mails are on their way already. Please wait an hour before you ask for another one.");
        var (player, address) = database.First(
            "SELECT id, email FROM player WHERE email = ?1",
            r => (r.GetString(0), r.GetString(1)),
            email
        );
        // What was asked for before anybody had the address brought no mail: whoever links it then still gets all of his.
        var mailbox = player == null ? "nobody " + Sign(email) : Sign(address);
        var isUnused = player == null || Waiting(address) != null;
        if (isUnused && _sent.Taken(mailbox) >= MostInDay / 2 || !_sent.Take(call, mailbox))
            throw new Refusal("There are several mails already. The password in the newest one works for a day.");
        if (player == null)
            throw new Refusal(new JsonObject { ["DETAILS"] = "UNRECOGNISED", ["message"] = "Error: Email not found" });
        if (!HasSomeLeft(call, "passwords", player))
            throw new Refusal(NoneLeft);
        var password = Ids.Password();
        var now = call.Now.ToUnixTimeSeconds();
        database.Execute("DELETE FROM mailed_password WHERE until <= ?1", now);
        database.Execute(
            "INSERT OR REPLACE INTO mailed_password VALUES (?1, ?2, ?3)",
            Sign(address),
            passwords.Sign(password),
            now + (long)PasswordLife.TotalSeconds
        );
        call.Afterwards(() =>
            outbox.Write(
                player,
                address,
                // Nothing of what somebody has typed, an address neither: he would write to others in our name.
                "Your new password",
                $"Somebody asked for a new password for your account.\n\nYour new password is {password}\n\n"
                    + "It works for one day, or until you are sent a newer one, with the e-mail address that this mail was sent to. "
                    + "Once you have used it, it stays your password until you choose another one in the game. "
                    + "If you did not ask for it, your old password still works and you need do nothing."
            )
        );
        return Reply.Done;
    }

    /// <summary>
    /// Somebody may have learned the password. No address leads back by itself: it may have been mistyped, or be somebody else's by now, who
    /// would take the account.
    /// </summary>
    public void TellFormer(Call call)
    {
        if (KeepFormer(call) is not { } address)
            return;
        if (!_formerAddressesOf.Take(call, call.Player))
            return;
        Warn(
            call,
            "changed " + Sign(address),
            address,
            "Your account has a new address",
            "Until now your account had the e-mail address that this mail was sent to. "
                + "Somebody who knows the password has given it another one.\n\n"
                + "If it was you, you need do nothing. If not, "
                + Contact
        );
    }

    /// <summary>Whoever reads the mails has given the address to another account, which may be a sister's.</summary>
    public void TellTaken(Call loser)
    {
        if (KeepFormer(loser) is not { } address)
            return;
        // Whether or not there are mails left: whoever takes it back from a crowd has read this already.
        TryWarn(
            loser,
            "changed " + Sign(address),
            address,
            "Your account has lost its address",
            "Somebody has linked the e-mail address that this mail was sent to with another account, by a password that was mailed here. "
                + "Nobody can sign in with it to the account that had it before.\n\n"
                + "If it was you, you need do nothing. If you want that account back, "
                + Contact
        );
    }

    /// <returns>The address that the player is about to lose, if he has one.</returns>
    private string? KeepFormer(Call call)
    {
        var now = call.Now.ToUnixTimeMilliseconds();
        var address = call.Database.First("SELECT email FROM player WHERE id = ?1", r => r.Text(0), call.Player);
        if (address == null)
            return null;
        // Not a later date for each time: whoever changes it often would get it out of the first few.
        call.Database.Execute(
            "INSERT INTO former_email VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET at = excluded.at WHERE at <= ?4",
            call.Player,
            address,
            now,
            now - (long)FormerLife.TotalMilliseconds
        );
        return address;
    }

    /// <summary>The first player with an address of a mailbox gets his mails, whoever has others sent there.</summary>
    public void Claim(string player, string address) =>
        database.Execute("INSERT OR IGNORE INTO mailbox VALUES (?1, ?2)", Mailbox.Of(address), player);

    /// <summary>Uses up none of the mails with new passwords.</summary>
    private void Warn(Call call, string counted, string address, string subject, string text)
    {
        // Somebody would use up the mails first, and she would never hear of it.
        if (!TryWarn(call, counted, address, subject, text))
            throw new Refusal(NoneLeft);
    }

    private bool TryWarn(Call call, string counted, string address, string subject, string text)
    {
        if (!_sent.Take(call, counted) || !HasSomeLeft(call, "changes", call.Player))
            return false;
        call.Afterwards(() => outbox.Write(call.Player, address, subject, text));
        return true;
    }

    /// <summary>Whether the player and the address that asks have some left.</summary>
    /// <param name="kind">What the mail is about. One kind uses up nothing of another.</param>
    private bool HasSomeLeft(Call call, string kind, string player) =>
        _sent.Take(call, $"{kind} {player}") && _toThoseOf.Take(call, $"{kind} {call.Sender}");
}
