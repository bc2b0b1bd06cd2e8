using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Daily goals have not opened yet. They are asked for while the game starts: there are none.</summary>
[Service]
internal sealed class DailyGoals : ICalls
{
    public void AddTo(Functions functions) => functions.Add("GetDailyAchievements", call =>
        Reply.Data(new() { ["achievements"] = new JsonArray(), ["resetTime"] = call.Tomorrow }));
}
