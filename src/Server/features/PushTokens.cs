using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Keeps where a player's devices can be reached, for the operator's push service.</summary>
[Service]
[DatabaseStep(
    "push token",
    """
        CREATE TABLE push_token (
            token TEXT PRIMARY KEY, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, system TEXT NOT NULL, since INTEGER NOT NULL
        ) WITHOUT ROWID;
        CREATE INDEX push_token_player ON push_token (player);
        """
)]
internal sealed class PushTokens : ICalls
{
    private const int LongestToken = 4096,
        MostDevices = 20;

    public void AddTo(Functions functions) => functions.Add("PushRegistrationRequest", Register);

    private static JsonObject Register(Call call)
    {
        var (token, system) = (call.Request.Need("pushId"), call.Request.Need("deviceOS"));
        if (token.Length > LongestToken || system is not ("ios" or "fcm"))
            throw new Refusal("This device cannot be registered.");
        // A device belongs to whoever signed in on it last.
        call.Database.Execute(
            "INSERT OR REPLACE INTO push_token VALUES (?1, ?2, ?3, ?4)",
            token,
            call.Player,
            system,
            call.Now.ToUnixTimeMilliseconds()
        );
        call.Database.Execute(
            "DELETE FROM push_token WHERE player = ?1 AND token NOT IN "
                + "(SELECT token FROM push_token WHERE player = ?1 ORDER BY since DESC LIMIT ?2)",
            call.Player,
            MostDevices
        );
        return Reply.Done;
    }
}
