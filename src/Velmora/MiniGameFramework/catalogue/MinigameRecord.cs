namespace Velmora;

/// <summary>A game's record that was parsed on the thread where it arrived. Parsing a large level may take longer than a frame.</summary>
public sealed class MinigameRecord : RLData
{
    private MinigameRecord(IDictionary<string, object?> map)
        : base(map) => Details = Json.ReadWhatFits<MinigameDetails>(JSON);

    public MinigameDetails? Details { get; }

    /// <summary>Parses the games in a reply. Safe on any thread.</summary>
    public static void ReadIn(RLData reply)
    {
        var games = reply.GetObject("scriptData")?.GetObjectList("miniGameList") ?? [];
        for (var i = 0; i < games.Count; i++)
        {
            if (games[i] is IDictionary<string, object?> map)
                games[i] = new MinigameRecord(map);
        }
    }
}
