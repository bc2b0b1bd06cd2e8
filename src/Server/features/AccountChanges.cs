using System.Text.Json.Nodes;
using System.Text.RegularExpressions;

namespace Velmora.Server;

/// <summary>
/// Changes to an account: name, gender, address, password, links with Apple, and deletion. A new address, a new password and deletion need the
/// current password, or a new sign-in with Apple where there is none, because the finder of a lost phone is signed in too.
/// </summary>
[Service]
internal sealed partial class AccountChanges(
    Database database,
    Accounts accounts,
    AccountDeletion deletion,
    AccountMails mails,
    AppleTokens apple,
    Passwords passwords,
    TimeProvider clock
) : ICalls
{
    private const int MinPassword = 8,
        MaxPassword = 200,
        MaxRated = 30,
        MinGuesses = 20_000;

    /// <summary>Deleting an account without a password needs a sign-in with Apple that is not older.</summary>
    private static readonly TimeSpan NewSignIn = TimeSpan.FromMinutes(10);

    /// <summary>Words that players' names may not contain, so that no player seems to speak for the game.</summary>
    [GeneratedRegex(@"\b(velmora|zing ?games|zing originals|" + House.Maker + @")\b", RegexOptions.IgnoreCase)]
    private static partial Regex ReservedWords { get; }

    // Made once: it reads tens of thousands of words.
    private static readonly Zxcvbn.Zxcvbn Strength = new();

    // By session. Sessions that were opened without the password share a count: see FindCurrent.
    private readonly RateLimiter _wrongPasswords = new(10, TimeSpan.FromMinutes(15), clock);

    // By player. Each refusal tells the player that the address has an account, so the attempts are limited.
    private readonly RateLimiter _newAddresses = new(5, TimeSpan.FromHours(1), clock);

    public void AddTo(Functions functions)
    {
        functions.Add("ChangeUserDetailsRequest", ChangeDetails);
        functions.Add("SocialConnect", Connect);
        functions.Add("DeleteAccount", Delete);
    }

    private async Task<Func<JsonObject>> ChangeDetails(Call call)
    {
        var (name, email, password) = (Given("displayName"), Given("userName"), Given("newPassword"));
        var data = call.Request["scriptData"] as JsonObject ?? [];
        var current = email == null && password == null ? null : await FindCurrent(call, Given("currentPassword"), password);
        var stored = password == null ? null : await Hash(call, password, current, name, email);
        return () =>
        {
            if (name?.Trim() is { Length: > 0 } typed)
                SetName(call, typed);
            if (email != null)
            {
                // With "takesAddress" the player has confirmed that the other account, perhaps an old one, loses the address.
                var taken = SetEmail(call, email, current, data.Number("takesAddress") == 1 ? password : null);
                if (taken != null)
                    stored = current = taken;
                if (stored == null && !HasPassword(call))
                    throw new Refusal("Please choose a password too. Without one nobody can sign in with this address.");
            }
            if (stored != null)
                SetPassword(call, stored, current);
            if (data.Text("gender") is { } gender)
            {
                database.Execute(
                    "UPDATE player SET gender = ?2 WHERE id = ?1",
                    call.Player,
                    gender is "M" or "F" or "N" ? gender : throw new Refusal("The server does not know this gender.")
                );
            }
            return Reply.Done;
        };

        string? Given(string member) => call.Request.Text(member) is { Length: > 0 } text ? text : null;
    }

    private async Task<Func<JsonObject>> Connect(Call call)
    {
        switch (call.Request.Text("state"), call.Request.Text("socialType"))
        {
            case ("Link", "Email"):
                var (email, password) = Credentials(call);
                var current = await FindCurrent(call, password);
                var stored = await Hash(call, password, current, email);
                return () =>
                {
                    SetEmail(call, email, current);
                    SetPassword(call, stored, current);
                    return Reply.Done;
                };
            case ("Link", "Apple"):
                var id =
                    await apple.Subject(call.Request.Text("requestDetails")) ?? throw new Refusal("Apple did not confirm this sign-in.");
                return () =>
                    accounts.LinkApple(call, call.Player, call.Session, id) is { } refusal ? throw new Refusal(refusal) : Reply.Done;
            case ("Unlink", "Apple"):
                return () =>
                {
                    if (accounts.NeedsApple(call.Player, call.Session))
                        throw new Refusal(Accounts.AppleNeeded);
                    database.Execute("DELETE FROM identity WHERE kind = 'apple' AND player = ?1", call.Player);
                    return Reply.Done;
                };
            default:
                throw new Refusal("The server cannot connect this account.");
        }
    }

    /// <summary>The details are a JSON text that holds "[e-mail, password]".</summary>
    private static (string Email, string Password) Credentials(Call call)
    {
        var details = call.Request.Need("requestDetails").Parsed() as JsonValue;
        return
            details?.TryGetValue(out string? text) == true
            && text.StartsWith('[')
            && text.EndsWith(']')
            && text[1..^1].Split(", ", 2) is [var email, var password]
            ? (email, password)
            : throw new Refusal("The server cannot read these sign-in details.");
    }

    private async Task<Func<JsonObject>> Delete(Call call)
    {
        var current = await FindCurrent(call, call.Request.Text("currentPassword"));
        return () =>
        {
            CheckIsOwner(call, current);
            if (accounts.NeedsApple(call.Player, call.Session, since: (call.Now - NewSignIn).ToUnixTimeSeconds()))
                throw new Refusal(Accounts.AppleNeeded);
            deletion.Delete(call);
            return Reply.Done;
        };
    }

    private void SetName(Call call, string typed)
    {
        if (typed.Length > Limits.PlayerName.Taken)
            throw new Refusal("This name is too long.");
        if (!Texts.HasVisible(typed))
            throw new Refusal("This name shows no letters. Please choose another one.");
        var name = Texts.Fold(typed, 1);
        var isNew = database.Execute("UPDATE player SET name = ?2 WHERE id = ?1 AND name IS NOT ?2", call.Player, name) > 0;
        if (isNew && ReservedWords.IsMatch(name))
            throw new Refusal("This name belongs to the game. Please choose another one.");
    }

    /// <param name="current">The result of <see cref="FindCurrent"/>.</param>
    /// <param name="mailed">A password that was mailed to the address: with it the player gets the address from the account that has it.</param>
    /// <returns>The stored form of that password; null when no other account had the address.</returns>
    private string? SetEmail(Call call, string email, string? current, string? mailed = null)
    {
        email = email.Trim();
        string? taken = null;
        var owner = database.First("SELECT id FROM player WHERE email = ?1", r => r.GetString(0), email);
        // Older versions of the game send the current address with every change.
        if (owner != call.Player)
        {
            if (!Mailbox.IsAddress(email))
                throw new Refusal("This is not an e-mail address.");
            CheckIsOwner(call, current);
            if (!_newAddresses.Take(call.Player))
                throw new Refusal("You have tried several addresses. Please try again in an hour.");
            if (owner != null)
            {
                taken = mails.Waiting(email);
                if (taken == null || taken != passwords.SignMailed(mailed))
                    throw new Refusal(new JsonObject { ["USERNAME"] = "TAKEN" });
                mails.TellOldAddress(call, owner);
                database.Execute("UPDATE player SET email = NULL WHERE id = ?1", owner);
            }
            mails.TellOldAddress(call, call.Player);
        }
        database.Execute("UPDATE player SET email = ?2 WHERE id = ?1", call.Player, email);
        if (taken != null)
            mails.Use(call.Player, taken);
        return taken;
    }

    /// <param name="stored">The stored form of the new password.</param>
    /// <param name="current">The result of <see cref="FindCurrent"/>.</param>
    private void SetPassword(Call call, string stored, string? current)
    {
        CheckIsOwner(call, current);
        if (database.Number("SELECT email IS NULL FROM player WHERE id = ?1", call.Player) != 0)
            throw new Refusal("Please enter your e-mail address too. Nobody can sign in with a password alone.");
        // Setting a first password signs no other device out.
        if (HasPassword(call))
            accounts.ShutOthersOut(call, call.Player, call.Session);
        database.Execute("UPDATE player SET password = ?2 WHERE id = ?1", call.Player, stored);
    }

    private bool HasPassword(Call call) => database.Number("SELECT password IS NOT NULL FROM player WHERE id = ?1", call.Player) != 0;

    /// <summary>Finds the current password among those that the player has typed. It runs before the transaction because it is slow.</summary>
    /// <param name="typed">Include a new password: in a retry it is the current one already.</param>
    /// <returns>Its stored form; null when none is right or the player has no password.</returns>
    private async Task<string?> FindCurrent(Call call, params IEnumerable<string?> typed)
    {
        var given = typed.Where(password => !string.IsNullOrEmpty(password)).ToList();
        if (given.Count == 0 || await accounts.FindLogin("id", call.Player) is not { Password: not null } login)
            return null;
        // Sessions that were opened without the password share their attempts: a lost phone can open one after the other. Sessions opened with
        // the password have their own, so that the finder cannot use up the owner's.
        var by = await database.Transaction(() =>
            database.First("SELECT opened_by FROM session WHERE id = ?1", r => r.Text(0), call.Session)
        );
        var key = by == null ? call.Session : $"{call.Sender} {call.Player} {by}";
        var current = await accounts.Match(login, given, Count, call.Sender, call.Gone);
        if (current != null)
            _wrongPasswords.GiveBack(key);
        return current;

        void Count()
        {
            if (!_wrongPasswords.Take(key))
                throw new Refusal(Accounts.TooManyAttempts);
        }
    }

    /// <summary>Refuses the call unless the player has given the current password, or has signed in with Apple where there is none.</summary>
    /// <param name="current">The result of <see cref="FindCurrent"/>.</param>
    private void CheckIsOwner(Call call, string? current)
    {
        var password = database.First("SELECT password FROM player WHERE id = ?1", r => r.Text(0), call.Player);
        if (password == null && accounts.NeedsApple(call.Player, call.Session))
            throw new Refusal(Accounts.AppleNeeded);
        if (password == null || password == current)
            return;
        if (!mails.Use(call.Player, current))
            throw new Refusal(new JsonObject { ["PASSWORD"] = "NEEDED", ["message"] = "This needs your current password." });
        accounts.ShutOthersOut(call, call.Player, call.Session);
    }

    /// <param name="current">The result of <see cref="FindCurrent"/>.</param>
    /// <param name="known">Name and address of the player, which the password must not repeat.</param>
    private async Task<string> Hash(Call call, string password, string? current, params IEnumerable<string?> known)
    {
        // A mailed password keeps its stored form, so that it still works in small letters.
        if (current != null && current == passwords.SignMailed(password))
            return current;
        if (password.Length is < MinPassword or > MaxPassword)
            throw new Refusal($"A password needs {MinPassword} to {MaxPassword} characters.");
        // The client fills short passwords up with zeros. Of long ones only the beginning is rated: all of it would take a second.
        var typed = password.TrimEnd('0');
        var rated = Strength.EvaluatePassword(
            typed[..Math.Min(typed.Length, MaxRated)],
            known.OfType<string>().SelectMany(text => text.Split(' ', '@'))
        );
        if (Math.Pow(2, (double)rated.Entropy) < MinGuesses)
            throw new Refusal("This password is easy to guess. Please choose another one.");
        return await passwords.Hash(password, call.Sender, call.Gone);
    }
}
