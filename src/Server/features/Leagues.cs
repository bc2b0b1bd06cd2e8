using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>What a player's league division is good for: its perk raises all XP.</summary>
[Service]
[DatabaseStep("division", """
    -- The division of the player's league; none before the first week in one.
    ALTER TABLE player ADD COLUMN division INTEGER;
    """, After = "player")]
internal sealed class Leagues(Records records) : ICalls, IAccountSection
{
    private readonly Dictionary<int, float> _bonuses = records.Read("leagueDivisions").AsArray().OfType<JsonObject>()
        .ToDictionary(division => (int)division.Number("id")!, division => (float?)division["perk"]?["xpBonus"] ?? 0);

    // The game reports the bonus it reckons with. The server knows the player's division itself and takes nothing over.
    public void AddTo(Functions functions) => functions.Add("SetXPMultiplier", _ => Reply.Done);

    public void AddToAccount(Call call, JsonObject data, JsonObject config)
    {
        if (Division(call) is { } division)
            data["leagueData"] = new JsonObject { ["division"] = division };
    }

    /// <summary>Rounded as the game does it, or the two would show different balances.</summary>
    public int WithBonus(Call call, int xp) =>
        Division(call) is { } division ? (int)MathF.Round((1 + _bonuses.GetValueOrDefault(division)) * xp) : xp;

    private static int? Division(Call call) =>
        call.Database.First("SELECT division FROM player WHERE id = ?1", r => r.IsDBNull(0) ? null : (int?)r.GetInt32(0), call.Player);
}
