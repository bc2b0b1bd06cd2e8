using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Whoever has played enough to know the game may be asked to rate it. The record "ratingPrompt" says how much is enough.</summary>
[Service]
internal sealed class Ratings(Records records) : IAccountSection
{
    private readonly long _afterRounds = (long)records.Read("ratingPrompt")["afterRounds"]!;

    public void AddToAccount(Call call, JsonObject data, JsonObject config) =>
        data["promptRating"] = Rounds.Total(call) >= _afterRounds ? 1 : 0;
}
