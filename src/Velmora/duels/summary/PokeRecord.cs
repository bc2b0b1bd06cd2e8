using Newtonsoft.Json;

namespace Velmora;

/// <summary>When the player last nudged each opponent, and about which game. Stored on this device.</summary>
public sealed class PokeRecord
{
    private const string PrefKey = "ec8f5f459390a7f6179563f48b101add";

    private readonly Dictionary<string, (string GameId, long Time)> _pokeHistory = [];

    /// <param name="purgeCheck">Returns whether a duel still exists. Records of ended duels are deleted.</param>
    public PokeRecord(Predicate<string> purgeCheck)
    {
        try
        {
            _pokeHistory = Json.Read<Dictionary<string, (string, long)>>(VelmoraPrefs.Store.GetString(PrefKey)) ?? [];
        }
        catch (JsonException)
        {
            Log.Error("The stored nudges are unreadable and are deleted");
        }
        foreach (var id in _pokeHistory.Keys.Where(id => !purgeCheck(id)).ToList())
            _pokeHistory.Remove(id);
        Save();
    }

    /// <summary>Unix time in milliseconds; null when the last nudge was about another game.</summary>
    public long? GetLastPokeTS(string relationshipId, string activeGameId) =>
        _pokeHistory.TryGetValue(relationshipId, out var poke) && poke.GameId == activeGameId ? poke.Time : null;

    public void SetLastPokeTS(string relationshipId, string activeGameId, long now)
    {
        _pokeHistory[relationshipId] = (activeGameId, now);
        Save();
    }

    private void Save()
    {
        VelmoraPrefs.Store.Set(PrefKey, Json.Write(_pokeHistory));
        VelmoraPrefs.Store.Flush();
    }
}
