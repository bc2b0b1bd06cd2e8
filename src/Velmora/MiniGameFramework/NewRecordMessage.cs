using Newtonsoft.Json;

namespace Velmora;

/// <summary>A new personal best, announced by the server.</summary>
public sealed class NewRecordMessage
{
    [JsonProperty("minigame")]
    public string? minigameKey;
    public string? difficulty;
    public int previousRecord;
    public int newRecord;
}
