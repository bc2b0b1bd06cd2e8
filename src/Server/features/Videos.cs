using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>
/// Pays rewards for watched videos. The client gets a ticket when a video starts and hands it in at the end. A ticket pays once, and not sooner
/// than a video can end.
/// </summary>
[Service]
[DatabaseStep(
    "video ticket",
    """
        CREATE TABLE video_ticket (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, id TEXT NOT NULL,
            -- The screen that offered the video.
            placement TEXT NOT NULL,
            -- Unix milliseconds.
            started INTEGER NOT NULL,
            paid INTEGER NOT NULL DEFAULT 0,
            PRIMARY KEY (player, id)
        ) WITHOUT ROWID;
        """
)]
internal sealed class Videos(Lazy<IEnumerable<IVideoReward>> rewards) : ICalls
{
    private static readonly TimeSpan ShortestVideo = TimeSpan.FromSeconds(5),
        TicketLife = TimeSpan.FromHours(1);

    public void AddTo(Functions functions)
    {
        functions.Add("RewardedVideo", "Start", Start);
        functions.Add("RewardedVideo", "Watched", Watched);
    }

    private JsonObject Start(Call call)
    {
        var reward = Reward(call.Request.Need("placement"));
        reward.Check(call);
        // A player watches one video at a time: starting another one cancels the last.
        call.Database.Execute(
            "DELETE FROM video_ticket WHERE player = ?1 AND (paid = 0 OR started < ?2)",
            call.Player,
            (call.Now - TicketLife).ToUnixTimeMilliseconds()
        );
        var ticket = Guid.NewGuid().ToString("N");
        call.Database.Execute(
            "INSERT INTO video_ticket (player, id, placement, started) VALUES (?1, ?2, ?3, ?4)",
            call.Player,
            ticket,
            reward.Placement,
            call.Now.ToUnixTimeMilliseconds()
        );
        return Reply.Data(new() { ["ticket"] = ticket });
    }

    private JsonObject Watched(Call call)
    {
        var ticket = call.Request.Need("ticket");
        var (placement, started, paid) =
            call.Database.First(
                "SELECT placement, started, paid FROM video_ticket WHERE player = ?1 AND id = ?2",
                r => ((string, long, bool)?)(r.GetString(0), r.GetInt64(1), r.GetBoolean(2)),
                call.Player,
                ticket
            ) ?? throw new Refusal("The server does not know this video.");
        // A retry: the reply to the first call was lost.
        if (paid)
            return Reply.Done;
        var since = TimeSpan.FromMilliseconds(call.Now.ToUnixTimeMilliseconds() - started);
        if (since < ShortestVideo || since > TicketLife)
            throw new Refusal("This video was not watched.");
        var reward = Reward(placement);
        reward.Check(call);
        call.Database.Execute("UPDATE video_ticket SET paid = 1 WHERE player = ?1 AND id = ?2", call.Player, ticket);
        reward.Pay(call);
        return Reply.Done;
    }

    private IVideoReward Reward(string placement) =>
        rewards.Value.FirstOrDefault(reward => reward.Placement == placement) ?? throw new Refusal("The server does not know this video.");
}
