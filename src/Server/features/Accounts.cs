using System.Security.Cryptography;
using System.Text;
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Who a player is: sign-in by device, e-mail or Apple, and what of it a player can change.</summary>
[Service]
[DatabaseStep(
    "player",
    """
        CREATE TABLE player (
            id TEXT PRIMARY KEY, pvp_id TEXT NOT NULL UNIQUE COLLATE NOCASE, created INTEGER NOT NULL,
            email TEXT UNIQUE COLLATE NOCASE, password TEXT, reset_password TEXT, reset_until INTEGER NOT NULL DEFAULT 0,
            name TEXT, gender TEXT, country TEXT, detected_country TEXT, photo_url TEXT, af_data TEXT, client TEXT,
            coins INTEGER NOT NULL, hints INTEGER NOT NULL DEFAULT 0, freezes INTEGER NOT NULL DEFAULT 0,
            xp INTEGER NOT NULL DEFAULT 0, gems INTEGER NOT NULL, replay_tokens INTEGER NOT NULL,
            greeted INTEGER NOT NULL DEFAULT 0, accepted_terms INTEGER NOT NULL DEFAULT 0, sessions INTEGER NOT NULL DEFAULT 0,
            login_day INTEGER NOT NULL DEFAULT 0, login_streak INTEGER NOT NULL DEFAULT 0, best_login_streak INTEGER NOT NULL DEFAULT 0
        ) WITHOUT ROWID;

        -- What else signs a player in: kind 'device' or 'apple', and the id there.
        CREATE TABLE identity (
            kind TEXT NOT NULL, id TEXT NOT NULL, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
            PRIMARY KEY (kind, id)
        ) WITHOUT ROWID;
        CREATE INDEX identity_player ON identity (player);
        """
)]
[DatabaseStep(
    "identity session",
    """
        -- The session that was opened with it last, or that linked it.
        ALTER TABLE identity ADD COLUMN session TEXT;
        UPDATE identity SET session = (
            SELECT id FROM session s WHERE s.player = identity.player AND by_device ORDER BY expires DESC LIMIT 1
        ) WHERE kind = 'device';
        ALTER TABLE session DROP COLUMN by_device;
        """,
    After = "player, session by device"
)]
[DatabaseStep(
    "known device",
    """
        -- Where somebody has signed in with the account's password: hashes of the devices' own ids.
        CREATE TABLE known_device (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, device TEXT NOT NULL, PRIMARY KEY (player, device)
        ) WITHOUT ROWID;
        """,
    After = "player"
)]
[DatabaseStep(
    "known device session",
    """
        -- The one that was opened there last. Where somebody has logged out is known too.
        ALTER TABLE known_device ADD COLUMN session TEXT
        """,
    After = "known device"
)]
internal sealed class Accounts(
    Database database,
    Sessions sessions,
    Sockets sockets,
    Passwords passwords,
    AppleTokens apple,
    AccountMails mails,
    AccountDeletion deletion,
    TimeProvider clock
) : ICalls
{
    private const string AppleNeeded = "Please sign in with Apple first.";
    private const int ShortestPassword = 8,
        LongestNote = 100;

    // Apart from each other: of the others somebody has as many as he likes, and what he has guessed at accounts would be forgotten.
    private readonly Guesses _atAccounts = new(clock),
        _atNobody = new(clock),
        _inSessions = new(clock);

    // By address: a school with all its devices comes in an hour.
    private readonly Attempts _new = new(1000, TimeSpan.FromHours(1), clock);

    // Or anybody would learn from the answers which of many thousands play here.
    private readonly Attempts _newAddressesOf = new(5, TimeSpan.FromHours(1), clock);

    public void AddTo(Functions functions)
    {
        functions.Add("PostAuthentication", Greet);
        functions.Add("ChangeUserDetailsRequest", ChangeDetails);
        functions.Add("SocialConnect", Connect);
        functions.Add("DeleteAccount", Delete);
    }

    /// <param name="sender">Where the request comes from.</param>
    /// <param name="gone">Whoever asks does not wait for the answer any more.</param>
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
                if (!_new.Take(sender))
                    throw ProtocolError.TooMany("Very many new players came from your address. Please try again in an hour.");
                player = Create();
                database.Execute("INSERT INTO identity (kind, id, player) VALUES ('device', ?1, ?2)", id, player);
            }
            return EnterBy(work, "device", id, player, created, sender);
        });
    }

    public Task LogOut(Session session) =>
        Change(work =>
        {
            sessions.End(work, session.Id);
            return true;
        });

    private Task<T> Change<T>(Func<Work, T> change)
    {
        var work = new Work(database, clock.GetUtcNow());
        return database.Transaction(() => change(work), () => work.Committed(sockets));
    }

    private static ProtocolError WrongLogin => new(401, 16, "Wrong e-mail address or password.");

    /// <param name="device">The device's own id; none from older games.</param>
    /// <param name="sender">Where the request comes from.</param>
    /// <param name="gone">Whoever asks does not wait for the answer any more.</param>
    public async Task<object> WithEmail(string? email, string? password, string? device, string sender, CancellationToken gone)
    {
        var account = email?.Trim() ?? "";
        // Attempts are remembered by the address.
        if (account.Length > Mailbox.LongestAddress)
            throw WrongLogin;
        var login = await FindLogin("email", account);
        // Players' own guesses are remembered by their ids, which somebody could give for an address.
        var guess = $"{sender} e-mail {account}";
        var guesses = login == null ? _atNobody : _atAccounts;
        var proof = FindMailed(login, password);
        if (proof == null)
        {
            if (!await passwords.Match(login?.Password, password, begin: Count, gone))
                throw WrongLogin;
            guesses.WasRight(guess);
            proof = login!.Password;
        }
        else
        {
            guesses.BeginAnew(guess);
        }
        return await Change(Enter);

        void Count()
        {
            // A game that has the password stored goes on without it, or it would not start until others stop guessing.
            if (guesses.Take(guess) is { } refusal)
                throw new ProtocolError(429, 16, refusal);
        }

        object Enter(Work work)
        {
            var isMailed = mails.Use(login!.Player, proof);
            if (isMailed)
            {
                sessions.EndOthers(work, login.Player);
                ForgetOthers(login.Player);
            }
            // Comparing takes a while, in which the player may have shut out whoever knew the old one.
            else if (database.Number("SELECT password = ?2 FROM player WHERE id = ?1", login.Player, proof) == 0)
            {
                throw WrongLogin;
            }
            var session = new Session(Ids.New(), login.Player, sender);
            // The device in his hand stays his when he changes the password.
            database.Execute(
                "UPDATE identity SET session = ?3 WHERE kind = 'device' AND id = ?1 AND player = ?2",
                device,
                login.Player,
                session.Id
            );
            return Open(work, session, created: false, by: null);
        }
    }

    private sealed record Login(string Player, string? Password, string? Mailed);

    private Task<Login?> FindLogin(string by, string value) =>
        database.Transaction(() =>
            database.First(
                $"SELECT id, password, email FROM player WHERE {by} = ?1",
                r => new Login(r.GetString(0), r.Text(1), mails.Waiting(r.Text(2))),
                value
            )
        );

    /// <summary>
    /// Nobody guesses a password that was mailed. So it lets its player in on a new device too, whoever there has used up all guesses, and
    /// however many wait there to sign in.
    /// </summary>
    /// <returns>What is stored of it; none when it is another one.</returns>
    private string? FindMailed(Login? login, string? password)
    {
        var sign = SignOfMailed(password);
        return login?.Mailed == sign || login?.Password == sign ? sign : null;
    }

    // It was read off a mail, or copied with a space.
    private string SignOfMailed(string? typed) => passwords.Sign(typed?.Trim().ToUpperInvariant() ?? "");

    /// <param name="token">What Apple has given the game.</param>
    /// <param name="sender">Where the request comes from.</param>
    /// <param name="gone">Whoever asks does not wait for the answer any more.</param>
    public async Task<object> WithApple(string? token, string sender)
    {
        var id = await apple.Subject(token) ?? throw new ProtocolError(401, 16, "Apple did not confirm this sign-in.");
        return await Change(work => EnterBy(work, "apple", id, Find("apple", id), created: false, sender));
    }

    public async Task LinkApple(Session session, string? token)
    {
        var id = await apple.Subject(token) ?? throw new ProtocolError(401, 16, "Apple did not confirm this sign-in.");
        var refusal = await Change(work =>
            Sessions.IsOpen(database, session, work.Now) ? Link(session, id) : throw ProtocolError.SessionEnded
        );
        if (refusal != null)
            throw new ProtocolError(409, 6, refusal);
    }

    private string? Find(string kind, string id) =>
        database.First("SELECT player FROM identity WHERE kind = ?1 AND id = ?2", r => r.GetString(0), kind, id);

    private object EnterBy(Work work, string kind, string id, string? player, bool created, string sender)
    {
        var session = new Session(Ids.New(), player ?? throw new ProtocolError(404, 5, "User account not found"), sender);
        database.Execute("UPDATE identity SET session = ?3 WHERE kind = ?1 AND id = ?2", kind, id, session.Id);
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

    // The player's row is written anew with every coin: nothing long may lie in it.
    private static string? Short(string? text) => text?[..Math.Min(text.Length, LongestNote)];

    private async Task<Func<JsonObject>> ChangeDetails(Call call)
    {
        var (text, email) = (call.Request.Text("newPassword"), call.Request.Text("userName"));
        var changesLogin = !string.IsNullOrEmpty(text) || !string.IsNullOrEmpty(email);
        var old = changesLogin ? await ProveOld(call, call.Request.Text("currentPassword"), text) : null;
        var password = string.IsNullOrEmpty(text) ? null : await NewHash(call, text, old, email);
        return () =>
        {
            if (call.Request.Text("displayName")?.Trim() is { Length: > 0 } typed)
            {
                if (typed.Length > Limits.PlayerName.Taken)
                    throw new Refusal("This name is too long.");
                if (!Texts.HasVisible(typed))
                    throw new Refusal("Nobody could read this name.");
                var name = Texts.Fold(typed, 1);
                // Whoever has come with such a name keeps it.
                var isNew = call.Database.Execute("UPDATE player SET name = ?2 WHERE id = ?1 AND name IS NOT ?2", call.Player, name) > 0;
                if (isNew && HouseNames.IsIn(name))
                    throw new Refusal("This name belongs to the fair. Please choose another one.");
            }
            if (!string.IsNullOrEmpty(email))
            {
                // The game says first that the other account loses it, which may be her own.
                var takes = (call.Request["scriptData"] as JsonObject)?.Number("takesAddress") == 1;
                if (SetEmail(call, email, old, takes ? text : null) is { } mailed)
                    password = old = mailed;
                if (password == null && !HasPassword(call))
                    throw new Refusal("Please choose a password too. Without one nobody can sign in with this address.");
            }
            if (password != null)
                SetPassword(call, password, old);
            if ((call.Request["scriptData"] as JsonObject)?.Text("gender") is { } gender)
            {
                call.Database.Execute(
                    "UPDATE player SET gender = ?2 WHERE id = ?1",
                    call.Player,
                    gender is "M" or "F" or "N" ? gender : throw new Refusal("The server does not know this gender.")
                );
            }
            return Reply.Done;
        };
    }

    private async Task<Func<JsonObject>> Connect(Call call)
    {
        switch (call.Request.Text("state"), call.Request.Text("socialType"))
        {
            case ("Link", "Email"):
                var (email, password) = Credentials(call);
                var old = await ProveOld(call, password);
                var hash = await NewHash(call, password, old, email);
                return () =>
                {
                    SetEmail(call, email, old);
                    SetPassword(call, hash, old);
                    return Reply.Done;
                };
            case ("Link", "Apple"):
                var id =
                    await apple.Subject(call.Request.Text("requestDetails")) ?? throw new Refusal("Apple did not confirm this sign-in.");
                var session = new Session(call.Session, call.Player, call.Sender);
                return () => Link(session, id) is { } refusal ? throw new Refusal(refusal) : Reply.Done;
            case ("Unlink", "Apple"):
                return () =>
                {
                    // Without a password it may be the only way back for whoever has lost the device that asks.
                    database.Execute(
                        "DELETE FROM identity WHERE kind = 'apple' AND player = ?1 AND (session = ?2 OR ?3)",
                        call.Player,
                        call.Session,
                        HasPassword(call)
                    );
                    return database.Number("SELECT count(*) FROM identity WHERE kind = 'apple' AND player = ?1", call.Player) == 0
                        ? Reply.Done
                        : throw new Refusal(AppleNeeded);
                };
            default:
                throw new Refusal("The server cannot connect this account.");
        }
    }

    /// <summary>The details are a JSON text that holds "[e-mail, password]".</summary>
    private static (string Email, string Password) Credentials(Call call)
    {
        try
        {
            var text =
                JsonNode.Parse(call.Request.Need("requestDetails")) is JsonValue value && value.TryGetValue(out string? inner) ? inner : "";
            if (text.StartsWith('[') && text.EndsWith(']') && text[1..^1].Split(", ", 2) is [var email, var password])
                return (email, password);
        }
        // Letters that are none are noticed only when the text is read.
        catch (Exception failure) when (failure is System.Text.Json.JsonException or InvalidOperationException)
        {
            // Refused below, like any other text.
        }
        throw new Refusal("The server cannot read these sign-in details.");
    }

    /// <returns>Why not; none when it is linked.</returns>
    private string? Link(Session session, string id)
    {
        var player = session.Player;
        var owner = Find("apple", id);
        if (owner == null && IsOnlyKnownToApple(player, session.Id))
            return AppleNeeded;
        if (owner != null && owner != player)
            return "This Apple account belongs to another player.";
        database.Execute(
            "INSERT INTO identity (kind, id, player, session) VALUES ('apple', ?1, ?2, ?3) "
                + "ON CONFLICT DO UPDATE SET session = excluded.session",
            id,
            player,
            session.Id
        );
        return null;
    }

    /// <summary>
    /// Whoever holds a lost phone is signed in with it. So nobody replaces an address or a password, or deletes the account, without knowing
    /// the password, be it the one that was mailed.
    /// </summary>
    /// <param name="given">Also the new one: it is the old one already when the call comes again because its reply was lost.</param>
    /// <returns>What is stored of the password that the player knows; none when he said none or there is none.</returns>
    private async Task<string?> ProveOld(Call call, params IEnumerable<string?> given)
    {
        var all = given.Where(password => !string.IsNullOrEmpty(password)).ToList();
        if (all.Count == 0 || await FindLogin("id", call.Player) is not { Password: not null } login)
            return null;
        if (all.Select(password => FindMailed(login, password)).FirstOrDefault(found => found != null) is { } mailed)
        {
            // Whatever becomes of the call.
            var work = new Work(database, clock.GetUtcNow());
            await database.Transaction(
                () =>
                {
                    var isFirst = mails.Use(login.Player, mailed);
                    if (isFirst)
                    {
                        // As when somebody signs in with it.
                        ForgetOthers(login.Player, call.Session);
                        sessions.EndOthers(work, login.Player, call.Session);
                    }
                    return isFirst;
                },
                () => work.Committed(sockets)
            );
            return mailed;
        }
        // Whoever opened the session with the password has guesses of his own: somebody with his lost phone would use them up. What a phone
        // opens by itself it opens again and again, so its sessions share theirs.
        var by = await database.Transaction(() =>
            database.First("SELECT opened_by FROM session WHERE id = ?1", r => r.Text(0), call.Session)
        );
        var guess = by == null ? call.Session : $"{call.Sender} {call.Player} {by}";
        var isCounted = false;
        foreach (var password in all)
        {
            if (!await passwords.Match(login.Password, password, begin: Count, call.Gone))
                continue;
            _inSessions.WasRight(guess);
            return login.Password;
        }
        return null;

        void Count()
        {
            if (!isCounted && _inSessions.Take(guess) is { } refusal)
                throw new Refusal(refusal);
            isCounted = true;
        }
    }

    private void CheckKnows(Call call, string? old)
    {
        var password = call.Database.First("SELECT password FROM player WHERE id = ?1", r => r.Text(0), call.Player);
        if (password != null && password != old)
            throw new Refusal(new JsonObject { ["PASSWORD"] = "NEEDED", ["message"] = "This needs your current password." });
        if (password == null && IsOnlyKnownToApple(call.Player, call.Session))
            throw new Refusal(AppleNeeded);
    }

    /// <summary>
    /// Without a password it is Apple that knows the player again. The finder of his phone, who could choose a first password, would have
    /// everything that a password allows.
    /// </summary>
    private bool IsOnlyKnownToApple(string player, string session) =>
        database.Number(
            """
            SELECT password IS NULL AND EXISTS (SELECT 1 FROM identity WHERE kind = 'apple' AND player = player.id)
                AND NOT EXISTS (SELECT 1 FROM identity WHERE kind = 'apple' AND player = player.id AND session = ?2)
            FROM player WHERE id = ?1
            """,
            player,
            session
        ) != 0;

    /// <param name="old">What <see cref="ProveOld"/> found.</param>
    /// <param name="mailed">With the password that was mailed there the player gets the address from whoever has linked it.</param>
    /// <returns>What is stored of that password; none when nobody else had the address.</returns>
    private string? SetEmail(Call call, string email, string? old, string? mailed = null)
    {
        email = email.Trim();
        string? taken = null;
        // The game sends it whenever something else is saved.
        var owner = call.Database.First("SELECT id FROM player WHERE email = ?1", r => r.GetString(0), email);
        if (owner != call.Player)
        {
            if (Mailbox.Of(email) == null)
                throw new Refusal("This is not an e-mail address.");
            CheckKnows(call, old);
            if (!_newAddressesOf.Take(call.Player))
                throw new Refusal("You have tried several addresses. Please try again in an hour.");
            if (owner != null)
            {
                taken = mails.Waiting(email);
                if (taken == null || taken != SignOfMailed(mailed))
                    throw new Refusal(new JsonObject { ["USERNAME"] = "TAKEN" });
                mails.TellTaken(call.For(owner));
                call.Database.Execute("UPDATE player SET email = NULL WHERE id = ?1", owner);
            }
            mails.TellFormer(call);
        }
        call.Database.Execute("UPDATE player SET email = ?2 WHERE id = ?1", call.Player, email);
        mails.Claim(call.Player, email);
        if (taken != null)
            mails.Use(call.Player, taken);
        return taken;
    }

    private static bool HasPassword(Call call) =>
        call.Database.Number("SELECT password IS NOT NULL FROM player WHERE id = ?1", call.Player) != 0;

    /// <summary>Whoever knew the old one is out.</summary>
    /// <param name="old">What <see cref="ProveOld"/> found.</param>
    private void SetPassword(Call call, string hash, string? old)
    {
        CheckKnows(call, old);
        if (call.Database.Number("SELECT email IS NULL FROM player WHERE id = ?1", call.Player) != 0)
            throw new Refusal("Please enter your e-mail address too. Nobody can sign in with a password alone.");
        // A first one is one more way in and closes none, and the device in the player's hand stays his.
        if (HasPassword(call))
            ForgetOthers(call.Player, call.Session);
        call.Database.Execute("UPDATE player SET password = ?2 WHERE id = ?1", call.Player, hash);
        sessions.EndOthers(call, call.Player, call.Session);
    }

    /// <summary>A lost phone would only have to sign in again, by itself or with an account that its finder has linked.</summary>
    /// <param name="session">Whose own ways in stay.</param>
    private void ForgetOthers(string player, string session = "")
    {
        database.Execute("DELETE FROM identity WHERE player = ?1 AND session IS NOT ?2", player, session);
    }

    private async Task<Func<JsonObject>> Delete(Call call)
    {
        var old = await ProveOld(call, call.Request.Text("currentPassword"));
        return () =>
        {
            CheckKnows(call, old);
            deletion.Delete(call);
            return Reply.Done;
        };
    }

    /// <param name="old">What <see cref="ProveOld"/> found.</param>
    /// <param name="email">A new one.</param>
    private async Task<string> NewHash(Call call, string password, string? old, string? email)
    {
        // The finder of a lost phone would send its owner back in the line, who could not shut him out.
        var known = await database.Transaction(() =>
        {
            CheckKnows(call, old);
            return database.First("SELECT name, email FROM player WHERE id = ?1", r => new[] { r.Text(0), r.Text(1) }, call.Player) ?? [];
        });
        // The one that was mailed stays as it is written there, also when the call comes again because its reply was lost.
        if (old != null && old == SignOfMailed(password))
            return old;
        return await passwords.Hash(
            password,
            begin: () => Check(password, [.. known, call.Player, email, call.Request.Text("displayName")]),
            call.Gone
        );
    }

    private static void Check(string password, IEnumerable<string?> known)
    {
        if (password.Length is < ShortestPassword or > 200)
            throw new Refusal($"A password needs {ShortestPassword} to 200 characters.");
        if (EasyPasswords.Has(password, known))
            throw new Refusal("This password is easy to guess. Please choose a longer one.");
    }
}
