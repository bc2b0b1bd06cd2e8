using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Lets the client ask for a rating after as many rounds as the record "ratingPrompt" says.</summary>
[Service]
internal sealed class Ratings(Records records) : IAccountSection
{
    private readonly long _afterRounds = (long)records.Read("ratingPrompt")["afterRounds"]!;

    public void AddToAccount(Call call, JsonObject data, JsonObject config) =>
        data["promptRating"] = Rounds.Total(call) >= _afterRounds ? 1 : 0;
}
