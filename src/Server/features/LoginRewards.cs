using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Login rewards have not opened yet. They are asked for while the game starts: there are none.</summary>
[Service]
internal sealed class LoginRewards : ICalls
{
    public void AddTo(Functions functions) => functions.Add("LoginRewardRequest", call =>
        call.Action == "Details"
            ? Reply.Data(new() { [call.Request.Need("key")] = new JsonArray(), ["nextReward"] = call.Tomorrow })
            : throw new Refusal("Daily rewards are not open yet."));
}
