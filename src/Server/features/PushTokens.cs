/*
 * Registers the caller's device under its push token and then trims the caller's list to the
 * newest devices. The token is the key, so registering it again replaces its row, with the current
 * player and time.
 */
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Stores the push tokens of players' devices, for the operator's push service.</summary>
[Service]
[DatabaseStep(
    "push token",
    """
        CREATE TABLE push_token (
            token TEXT PRIMARY KEY,
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
            -- 'ios' or 'fcm'.
            system TEXT NOT NULL,
            -- Unix milliseconds.
            since INTEGER NOT NULL
        ) WITHOUT ROWID;
        CREATE INDEX push_token_player ON push_token (player);
        """
)]
internal sealed class PushTokens : ICalls
{
    private const int MaxTokenLength = 4096,
        MaxDevices = 20;

    public void AddTo(Functions functions) => functions.Add("PushRegistrationRequest", Register);

    private static JsonObject Register(Call call)
    {
        var (token, system) = (call.Request.Need("pushId"), call.Request.Need("deviceOS"));
        // The comparison is exact: "iOS" is refused, "ios" is accepted.
        if (token.Length > MaxTokenLength || system is not ("ios" or "fcm"))
            throw new Refusal("This device cannot be registered.");
        // A device belongs to the player who signed in on it last.
        call.Database.Execute(
            "INSERT OR REPLACE INTO push_token VALUES (?1, ?2, ?3, ?4)",
            token,
            call.Player,
            system,
            call.Now.ToUnixTimeMilliseconds()
        );
        // Runs after the insert, so that the new token counts too: with 20 stored, a 21st pushes
        // out the one with the oldest "since". A device that registers again gets a new time and
        // moves to the front.
        call.Database.Execute(
            "DELETE FROM push_token WHERE player = ?1 AND token NOT IN "
                + "(SELECT token FROM push_token WHERE player = ?1 ORDER BY since DESC LIMIT ?2)",
            call.Player,
            MaxDevices
        );
        return Reply.Done;
    }
}
