using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Tournaments have not opened yet. They are asked for while the game starts: there are none.</summary>
[Service]
internal sealed class Tournaments : ICalls, IAccountSection
{
    public void AddTo(Functions functions) => functions.Add("TournamentRequest", call =>
        call.Action is "Configs" or "List"
            ? Reply.Data(new() { ["tournaments"] = new JsonArray(), ["rooms"] = new JsonArray() })
            : throw new Refusal("Tournaments are not open yet."));

    public void AddToAccount(Call call, JsonObject data, JsonObject config) => config["xpPerTournamentEntry"] = 1;
}
