using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Signs players in by device, e-mail address or Apple. A device that has no account gets one.</summary>
[Service]
[DatabaseStep(
    "player",
    """
        CREATE TABLE player (
            id TEXT PRIMARY KEY,
            -- The short ID that players see.
            pvp_id TEXT NOT NULL UNIQUE COLLATE NOCASE,
            -- Unix milliseconds.
            created INTEGER NOT NULL,
            -- The password is hashed. Both are null until the player enters them.
            email TEXT UNIQUE COLLATE NOCASE, password TEXT,
            name TEXT, gender TEXT,
            -- The country that the player chose, and the one that the game found.
            country TEXT, detected_country TEXT,
            photo_url TEXT,
            -- For the operator: version, platform and attribution of the game, as JSON.
            client TEXT,
            coins INTEGER NOT NULL, hints INTEGER NOT NULL DEFAULT 0, freezes INTEGER NOT NULL DEFAULT 0,
            xp INTEGER NOT NULL DEFAULT 0, gems INTEGER NOT NULL, replay_tokens INTEGER NOT NULL,
            -- 1 after the game's first start.
            greeted INTEGER NOT NULL DEFAULT 0,
            -- The version of the terms.
            accepted_terms INTEGER NOT NULL DEFAULT 0,
            -- Starts of the game, and the last day with one, since 1970.
            sessions INTEGER NOT NULL DEFAULT 0, login_day INTEGER NOT NULL DEFAULT 0,
            -- Days in a row.
            login_streak INTEGER NOT NULL DEFAULT 0, best_login_streak INTEGER NOT NULL DEFAULT 0,
            -- The division of the player's league; null before the first one.
            division INTEGER
        ) WITHOUT ROWID;
        CREATE INDEX player_here ON player (login_day) WHERE name IS NOT NULL;

        -- What signs a player in besides a password.
        CREATE TABLE identity (
            -- 'device' or 'apple', and the id there.
            kind TEXT NOT NULL, id TEXT NOT NULL,
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
            -- The session that it opened last, or that linked it.
            session TEXT,
            -- When it signed the player in last, in Unix seconds.
            signed_in INTEGER NOT NULL DEFAULT 0,
            PRIMARY KEY (kind, id)
        ) WITHOUT ROWID;
        CREATE INDEX identity_player ON identity (player);
        """
)]
internal sealed class Accounts(
    Database database,
    Sessions sessions,
    Sockets sockets,
    Passwords passwords,
    AppleTokens apple,
    AccountMails mails,
    TimeProvider clock
) : ICalls
{
    public const string AppleNeeded = "Please sign in with Apple first.",
        TooManyAttempts = "There were too many attempts. Please try again in a quarter of an hour.";

    /// <summary>Maximum letters of each text that a client reports about itself.</summary>
    private const int MaxNoteLength = 100;

    // By network address. A whole school may join in one hour.
    private readonly RateLimiter _newPlayers = new(1000, TimeSpan.FromHours(1), clock);

    // By network address and account, so that guesses made elsewhere do not lock a player out.
    private readonly RateLimiter _wrongPasswords = new(10, TimeSpan.FromMinutes(15), clock);

    public void AddTo(Functions functions) => functions.Add("PostAuthentication", Greet);

    /// <param name="sender">The network address of the request.</param>
    public async Task<object> WithDevice(string? id, bool create, string sender)
    {
        if (id is not { Length: > 0 and <= 128 })
            throw new ProtocolError(400, 3, "Device id invalid");
        return await Change(work =>
        {
            var player = Find("device", id);
            var created = player == null && create;
            if (created)
            {
                if (!_newPlayers.Take(sender))
                    throw ProtocolError.TooMany("Very many new players came from your address. Please try again later.");
                player = Create();
                database.Execute("INSERT INTO identity (kind, id, player) VALUES ('device', ?1, ?2)", id, player);
            }
            return EnterBy(work, "device", id, player, created, sender);
        });
    }

    /// <param name="device">The device's own id; null from older versions of the game.</param>
    /// <param name="sender">The network address of the request.</param>
    /// <param name="gone">Ends the wait when the caller has hung up.</param>
    public async Task<object> WithEmail(string? email, string? password, string? device, string sender, CancellationToken gone)
    {
        var account = email?.Trim() ?? "";
        // Each address is kept in memory to count its wrong attempts.
        if (account.Length > Mailbox.MaxLength)
            throw WrongLogin;
        var (login, key) = (await FindLogin("email", account), $"{sender} {Texts.InSmallLetters(account)}");
        var stored = await Match(login, [password], Count, sender, gone) ?? throw WrongLogin;
        _wrongPasswords.GiveBack(key);
        return await Change(work =>
        {
            var player = login!.Player;
            if (mails.Use(player, stored))
                ShutOthersOut(work, player);
            // The player may have changed the password while it was compared.
            else if (database.Number("SELECT password = ?2 FROM player WHERE id = ?1", player, stored) == 0)
                throw WrongLogin;
            var session = new Session(Ids.New(), player, sender);
            // Changing the password in this session then keeps the device signed in.
            database.Execute(
                "UPDATE identity SET session = ?3 WHERE kind = 'device' AND id = ?1 AND player = ?2",
                device,
                player,
                session.Id
            );
            return Open(work, session, created: false, by: null);
        });

        void Count()
        {
            // The second number tells a client with a stored password that retrying does not help.
            if (!_wrongPasswords.Take(key))
                throw new ProtocolError(429, 16, TooManyAttempts);
        }
    }

    private static ProtocolError WrongLogin => new(401, 16, "Wrong e-mail address or password.");

    /// <param name="token">An identity token from Apple.</param>
    /// <param name="sender">The network address of the request.</param>
    public async Task<object> WithApple(string? token, string sender)
    {
        var id = await apple.Subject(token) ?? throw new ProtocolError(401, 16, "Apple did not confirm this sign-in.");
        return await Change(work => EnterBy(work, "apple", id, Find("apple", id), created: false, sender));
    }

    public Task LogOut(Session session) =>
        Change(work =>
        {
            sessions.End(work, session.Id);
            return true;
        });

    public async Task LinkApple(Session session, string? token)
    {
        var id = await apple.Subject(token) ?? throw new ProtocolError(401, 16, "Apple did not confirm this sign-in.");
        var refusal = await Change(work =>
            Sessions.IsOpen(database, session, work.Now)
                ? LinkApple(work, session.Player, session.Id, id)
                : throw ProtocolError.SessionEnded
        );
        if (refusal != null)
            throw new ProtocolError(409, 6, refusal);
    }

    /// <param name="id">The player's id at Apple.</param>
    /// <returns>The reason for a refusal; null when the account is linked.</returns>
    public string? LinkApple(Work work, string player, string session, string id)
    {
        var owner = Find("apple", id);
        if (owner == null && NeedsApple(player, session))
            return AppleNeeded;
        if (owner != null && owner != player)
            return "This Apple account belongs to another player.";
        database.Execute(
            "INSERT INTO identity (kind, id, player, session, signed_in) VALUES ('apple', ?1, ?2, ?3, ?4) "
                + "ON CONFLICT DO UPDATE SET session = excluded.session, signed_in = excluded.signed_in",
            id,
            player,
            session,
            work.Now.ToUnixTimeSeconds()
        );
        return null;
    }

    /// <summary>Whether the player has no password but an Apple account, and has not signed in with it in this session.</summary>
    /// <param name="since">Earlier sign-ins do not count. In seconds since 1970.</param>
    public bool NeedsApple(string player, string session, long since = 0) =>
        database.Number(
            """
            SELECT password IS NULL AND EXISTS (SELECT 1 FROM identity WHERE kind = 'apple' AND player = player.id)
                AND NOT EXISTS (SELECT 1 FROM identity WHERE kind = 'apple' AND player = player.id AND session = ?2 AND signed_in >= ?3)
            FROM player WHERE id = ?1
            """,
            player,
            session,
            since
        ) != 0;

    /// <summary>
    /// Signs a player out on all other devices, and removes these devices and other Apple accounts from the account. Otherwise a lost phone could
    /// sign in again by itself, or with an Apple account that its finder has linked.
    /// </summary>
    /// <param name="session">The session that stays open. The device or Apple account that opened it stays too.</param>
    public void ShutOthersOut(Work work, string player, string session = "")
    {
        sessions.EndOthers(work, player, session);
        database.Execute("DELETE FROM identity WHERE player = ?1 AND session IS NOT ?2", player, session);
    }

    /// <param name="Password">The stored form; null for a player without one.</param>
    /// <param name="Mailed">The stored form of a mailed password that was not used yet.</param>
    public sealed record Login(string Player, string? Password, string? Mailed);

    /// <param name="by">The column: "id" or "email".</param>
    public Task<Login?> FindLogin(string by, string value) =>
        database.Transaction(() =>
            database.First(
                $"SELECT id, password, email FROM player WHERE {by} = ?1",
                r => new Login(r.GetString(0), r.Text(1), mails.Waiting(r.Text(2))),
                value
            )
        );

    /// <summary>Compares the typed passwords with the player's own and with one that was mailed.</summary>
    /// <param name="count">
    /// Counts an attempt, and may refuse it. Not called for a right mailed password, which therefore works even after too many attempts.
    /// </param>
    /// <returns>The stored form of the right one; null when all are wrong.</returns>
    public async Task<string?> Match(
        Login? login,
        IReadOnlyCollection<string?> typed,
        Action count,
        string sender,
        CancellationToken gone
    ) =>
        typed.Select(passwords.SignMailed).FirstOrDefault(sign => sign == login?.Mailed || sign == login?.Password)
        ?? (await passwords.Match(login?.Password, typed, count, sender, gone) ? login!.Password : null);

    private Task<T> Change<T>(Func<Work, T> change)
    {
        var work = new Work(database, clock.GetUtcNow());
        return database.Transaction(() => change(work), () => work.Committed(sockets));
    }

    private string? Find(string kind, string id) =>
        database.First("SELECT player FROM identity WHERE kind = ?1 AND id = ?2", r => r.GetString(0), kind, id);

    private object EnterBy(Work work, string kind, string id, string? player, bool created, string sender)
    {
        var session = new Session(Ids.New(), player ?? throw new ProtocolError(404, 5, "User account not found"), sender);
        database.Execute(
            "UPDATE identity SET session = ?3, signed_in = ?4 WHERE kind = ?1 AND id = ?2",
            kind,
            id,
            session.Id,
            work.Now.ToUnixTimeSeconds()
        );
        return Open(work, session, created, kind);
    }

    private object Open(Work work, Session session, bool created, string? by)
    {
        var name = database.First("SELECT pvp_id FROM player WHERE id = ?1", r => r.GetString(0), session.Player)!;
        return sessions.Open(work, session, name, created, by);
    }

    private string Create()
    {
        var id = Ids.New();
        var shortId = Ids.Short(isTaken: one => database.Number("SELECT count(*) FROM player WHERE pvp_id = ?1", one) > 0);
        database.Execute(
            "INSERT INTO player (id, pvp_id, created, coins, gems, replay_tokens) VALUES (?1, ?2, ?3, ?4, ?5, ?6)",
            id,
            shortId,
            clock.GetUtcNow().ToUnixTimeMilliseconds(),
            Rules.StartingCoins,
            Rules.StartingGems,
            Rules.StartingReplayTokens
        );
        return id;
    }

    private static JsonObject Greet(Call call)
    {
        var segments =
            call.Request["segments"] as JsonObject ?? (call.Request["scriptData"] as JsonObject)?["segments"] as JsonObject ?? [];
        var country = segments.Text("country")?.ToUpperInvariant();
        var client = new JsonObject
        {
            ["version"] = Short(segments.Text("ClientVersion")),
            ["platform"] = Short(segments.Text("platform")),
            ["attribution"] = Short((call.Request["scriptData"] as JsonObject)?.Text("afid")),
        };
        var isNew = call.Database.Number("SELECT greeted FROM player WHERE id = ?1", call.Player) == 0;
        call.Database.Execute(
            "UPDATE player SET greeted = 1, client = ?2, detected_country = coalesce(?3, detected_country) WHERE id = ?1",
            call.Player,
            client.ToJsonString(),
            Country.IsCode(country) ? country : null
        );
        return new() { ["newPlayer"] = isNew };
    }

    // Every change of a balance rewrites the player's row, so it must stay short.
    private static string? Short(string? text) => text?[..Math.Min(text.Length, MaxNoteLength)];
}
