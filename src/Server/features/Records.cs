using System.Text;
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>
/// Loads the records of "content/records" for the other features, and sends them to clients. A client keeps a record until its version changes.
/// </summary>
[Service]
internal sealed class Records : ICalls, IAccountSection
{
    // Names of records in the client's configuration, where they differ from the key.
    private static readonly Dictionary<string, string> ConfigNames = new() { ["gamelab"] = "gameLab", ["AdConfig"] = "AdPacing" };

    private readonly Dictionary<string, (int Version, byte[] Text)> _records = [];

    /// <summary>False when a file could not be read. Its games or prices are then missing by mistake, not removed by an update.</summary>
    public bool AreWhole { get; private set; } = true;

    public Records(ServerOptions options)
    {
        var shipped = new ShippedRecords(
            options.RecordFolder,
            problem =>
            {
                AreWhole = false;
                Console.Error.WriteLine(problem);
            }
        );
        foreach (var key in shipped.Keys)
        {
            if (shipped.Read(key) is { } record)
                _records[key] = (record.Version, Encoding.UTF8.GetBytes(record.Text));
        }
    }

    public void AddTo(Functions functions) => functions.Add("UpdateClientConfigurations", Deliver);

    public JsonNode Read(string key) => JsonNode.Parse(_records[key].Text)!;

    /// <summary>Tells the client which records to ask for.</summary>
    public void AddToAccount(Call call, JsonObject data, JsonObject config)
    {
        foreach (var (key, record) in _records)
        {
            var name = ConfigNames.GetValueOrDefault(key, key);
            config[name + "Key"] = key;
            config[name + "Version"] = record.Version;
        }
    }

    private JsonObject Deliver(Call call)
    {
        var data = new JsonObject();
        // The records have several megabytes. They go into the reply as they are, without being parsed or copied for each call.
        foreach (var key in call.Request.Texts("configList").Distinct())
        {
            if (_records.TryGetValue(key, out var record))
                data[key] = new JsonObject { ["version"] = record.Version, ["data"] = JsonLater.Of(record.Text) };
        }
        return Reply.Data(data);
    }
}
