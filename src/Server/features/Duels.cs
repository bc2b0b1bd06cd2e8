using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Duels have not opened yet. They are asked for while the game starts: there are none.</summary>
[Service]
internal sealed class Duels : ICalls, IAccountSection
{
    public void AddTo(Functions functions) => functions.Add("PingPongRequest", call =>
        call.Action is "ListRelationships" or "ListPlayerRelationships"
            ? Reply.Data(new() { ["relationships"] = new JsonArray(), ["pingPongGames"] = new JsonArray() })
            : throw new Refusal("Duels are not open yet."));

    public void AddToAccount(Call call, JsonObject data, JsonObject config)
    {
        config["xpPerPVPTurn"] = 50;
        config["turnResignCoinCost"] = 5;
    }
}
