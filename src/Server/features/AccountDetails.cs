/*
 * Answers the game's start request with one JSON object and records the player's consent to the
 * terms. A start request first changes the player's row, by counting the session and dealing
 * goals, and only then reads it, so the reply shows the new values. The reply is then filled in
 * stages: the row, the Apple identity, the profile, and last the feature sections, which write
 * into the same "scriptData" and "config" objects. Nothing is kept between calls except the home
 * country, which is worked out once.
 */
using System.Net;
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>
/// The data that the game loads at its start: the player's balances and profile, unlock levels, and the sections of all features
/// (<see cref="IAccountSection"/>).
/// </summary>
[Service]
internal sealed class AccountDetails(ServerOptions options, Profiles profiles, Goals goals, Lazy<IEnumerable<IAccountSection>> sections)
    : ICalls
{
    // The country of players whose game found none. Null when other machines can connect: their players may live anywhere.
    private readonly string? _homeCountry =
        IPAddress.TryParse(options.Host, out var host) && IPAddress.IsLoopback(host) ? Country.OfThisMachine : null;

    public void AddTo(Functions functions)
    {
        functions.Add("AccountDetailsRequest", Read);
        functions.Add("FTUERequest", AcceptTerms);
    }

    private JsonObject Read(Call call)
    {
        // Must run before the row is read below, or the reply would show the session count and
        // streaks of the previous start.
        CountSession(call);
        // First, because it may pay yesterday's goals and change the balances.
        goals.Deal(call);
        // The reader fetches values by position, so a column inserted in the middle of the list
        // shifts the numbers after it. Columns that may be null are read with Text.
        var details = call.Database.First(
            "SELECT coins, hints, freezes, xp, gems, replay_tokens, email, pvp_id, country, detected_country, "
                + "sessions, login_streak, best_login_streak, accepted_terms FROM player WHERE id = ?1",
            r => new JsonObject
            {
                ["currency1"] = r.GetInt64(0),
                ["currency3"] = r.GetInt64(1),
                ["currency4"] = r.GetInt64(2),
                ["currency5"] = r.GetInt64(3),
                ["currency6"] = r.GetInt64(4),
                ["currencies"] = new JsonObject { ["ReplayToken"] = r.GetInt64(5) },
                ["location"] = new JsonObject { ["country"] = r.Text(9) ?? _homeCountry },
                ["virtualGoods"] = Store.Owned(call),
                ["scriptData"] = new JsonObject
                {
                    ["config"] = Configuration(call.Now),
                    ["userName"] = r.Text(6),
                    ["pvpId"] = r.GetString(7),
                    ["country"] = r.Text(8),
                    ["sessionCount"] = r.GetInt64(10),
                    ["loginStreak"] = r.GetInt64(11),
                    ["bestLoginStreak"] = r.GetInt64(12),
                    ["profile"] = new JsonObject { ["AcceptedTOSVersion"] = r.GetInt64(13) },
                },
            },
            call.Player
        )!;
        // A JSON object can hold the key "AP" only once, so one Apple identity is taken even if
        // the player has several. Without one the object stays empty.
        details["externalIds"] = new JsonObject(
            call.Database.All(
                    "SELECT id FROM identity WHERE kind = 'apple' AND player = ?1",
                    r => KeyValuePair.Create("AP", (JsonNode?)r.GetString(0)),
                    call.Player
                )
                .Take(1)
        );

        var data = details["scriptData"]!.AsObject();
        var profile = profiles.Own(call);
        // The profile replaces the small one built from the row, so the accepted version is
        // carried over first. It is cloned because a JSON node can have only one parent.
        profile["AcceptedTOSVersion"] = data["profile"]!["AcceptedTOSVersion"]!.DeepClone();
        data["profile"] = profile;
        // The game needs these members even when no feature fills them.
        data["bundles"] = new JsonArray();
        data["playerBotData"] = new JsonObject();
        // Runs last, so that a section finds the members set above and can fill or replace them.
        foreach (var section in sections.Value)
            section.AddToAccount(call, data, data["config"]!.AsObject());
        return details;
    }

    private JsonObject Configuration(DateTimeOffset now)
    {
        var images = options.ImageHost.TrimEnd('/') + "/zingwell/image/upload/";
        var config = new JsonObject
        {
            ["serverTime"] = now.ToUnixTimeMilliseconds(),
            ["currentTOSVersion"] = Rules.TermsVersion,
            ["minigameIconURL"] = images + "minigames/",
            ["playerImageAssetURL"] = images + "PlayerContent/",
            ["stockPhotoUrlBase"] = images + "v1/profileStockPhotos/stock",
        };
        if (options.SupportAddress is { } support)
            config["supportEmail"] = support;
        // Each level becomes a direct member of the configuration, so a name equal to one above
        // would overwrite it.
        foreach (var (name, level) in Rules.UnlockLevels)
            config[name] = level;
        return config;
    }

    private static void CountSession(Call call)
    {
        // The CASE sees the row as it was before the update. With login_day 100 and a streak of 4,
        // another start on day 100 keeps 4, one on day 101 gives 5, and one on day 102 gives 1.
        call.Database.Execute(
            """
            UPDATE player SET sessions = sessions + 1, login_day = ?2,
                login_streak = CASE login_day WHEN ?2 THEN login_streak WHEN ?2 - 1 THEN login_streak + 1 ELSE 1 END
            WHERE id = ?1
            """,
            call.Player,
            Days.Today(call)
        );
        // A separate statement, because the first one could only have compared the old streak.
        call.Database.Execute(
            "UPDATE player SET best_login_streak = login_streak WHERE id = ?1 AND best_login_streak < login_streak",
            call.Player
        );
    }

    private static JsonObject AcceptTerms(Call call)
    {
        if (call.Request.Text("step") != "AcceptTOSVersion")
            throw new Refusal("The server does not know this step.");
        // Stores the server's current version, whatever version the request may name.
        call.Database.Execute("UPDATE player SET accepted_terms = ?2 WHERE id = ?1", call.Player, Rules.TermsVersion);
        return Reply.Done;
    }
}
