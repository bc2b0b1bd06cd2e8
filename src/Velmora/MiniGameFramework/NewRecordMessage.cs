using Newtonsoft.Json;

namespace Velmora;

/// <summary>A message from the server about a new personal best.</summary>
public sealed class NewRecordMessage
{
    [JsonProperty("minigame")]
    public string? minigameKey;
    public string? difficulty;
    public int previousRecord;
    public int newRecord;
}
