using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>
/// Duels, tournaments, daily goals and login rewards have not opened yet. The game asks for all of them while it starts
/// and goes on only when it has an answer: there are none.
/// </summary>
internal static class Competition
{
    public static void AddTo(Functions functions)
    {
        functions.Add("PingPongRequest", call =>
            call.Action is "ListRelationships" or "ListPlayerRelationships"
                ? Reply.Data(new() { ["relationships"] = new JsonArray(), ["pingPongGames"] = new JsonArray() })
                : throw new Refusal("Duels are not open yet.")
        );
        functions.Add("TournamentRequest", call =>
            call.Action is "Configs" or "List"
                ? Reply.Data(new() { ["tournaments"] = new JsonArray(), ["rooms"] = new JsonArray() })
                : throw new Refusal("Tournaments are not open yet.")
        );
        functions.Add("GetDailyAchievements", call =>
            Reply.Data(new() { ["achievements"] = new JsonArray(), ["resetTime"] = Tomorrow(call) })
        );
        functions.Add("LoginRewardRequest", call =>
            call.Action == "Details"
                ? Reply.Data(new() { [call.Request.Need("key")] = new JsonArray(), ["nextReward"] = Tomorrow(call) })
                : throw new Refusal("Daily rewards are not open yet.")
        );
    }

    private static long Tomorrow(Call call) =>
        new DateTimeOffset(call.Now.UtcDateTime.Date.AddDays(1), TimeSpan.Zero).ToUnixTimeMilliseconds();
}
