using System.Globalization;
using Newtonsoft.Json;

namespace Velmora;

/// <summary>The running experiments of the server, and the groups that the tester chose on this device.</summary>
public sealed class ExperimentList(WebClient web)
{
    private const string OverrideKey = "experimentOverride";

    public List<ActiveExperiment> activeExpList { get; private set; } = [];

    /// <summary>Loads the experiments. If the server does not reply, returns false and keeps the old list.</summary>
    public async Task<bool> LoadExperiments()
    {
        var server = NakamaSettings.ClientSettings;
        var key = Uri.EscapeDataString(NakamaSettings.Instance.httpKey);
        var address = $"{server.scheme}://{server.hostAddress}:{server.port}/v2/rpc/callback_retrieveAppData?unwrap=true&http_key={key}";
        var now = DateUtilities.DateTimeToUnixTimeMilliseconds(App.Clock.LocalNow);
        var reply = await web.PostJson(address, Json.WriteFull(new { experiments = now.ToString(CultureInfo.InvariantCulture) }));
        try
        {
            if (!reply.Ok)
                throw new JsonException(reply.Fault);
            activeExpList = Json.Read<List<ActiveExperiment>>(reply.Body) ?? [];
            return true;
        }
        catch (JsonException e)
        {
            Log.Info("[ExperimentRequest] Error: " + e.Message);
            return false;
        }
    }

    public static List<PlayerExperiment> experimentOverrides => new PrefsObjectStore().Get(OverrideKey, new List<PlayerExperiment>());

    public sealed class PlayerExperiment
    {
        public string key = "";
        public string? group;
    }

    public sealed class ActiveExperiment
    {
        public string key = "";
        public List<string> groups = [];

        /// <summary>The group that was chosen on this device. Null if the server decides.</summary>
        [JsonIgnore]
        public string? currentGroup
        {
            get => experimentOverrides.FirstOrDefault(chosen => chosen.key == key)?.group;
            set
            {
                var overrides = experimentOverrides;
                overrides.RemoveAll(chosen => chosen.key == key);
                if (value != null)
                    overrides.Add(new PlayerExperiment { key = key, group = value });
                new PrefsObjectStore().Set(OverrideKey, overrides);
            }
        }
    }
}
