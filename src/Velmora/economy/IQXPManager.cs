/*
 * Loads the table of levels once the connection manager is ready, and converts between levels and
 * XP. Init requests the table, tries again later when none arrives, and otherwise stores it,
 * completes the config and raises onIqXpLoaded. Until then the XP and level lookups return 0.
 * Reset drops the table and starts the same path again.
 */
namespace Velmora;

/// <summary>One level: the XP where it starts, the XP it spans, and the reward for reaching it.</summary>
public sealed class IQXP
{
    public int iq,
        xp,
        totalXP;
    public RewardConfig? reward;
}

public sealed class VersionedIQXPMap
{
    public string version = "";
    /// <summary>
    /// Rows must be sorted by level without gaps from level 1, because lookups use level - 1 as the
    /// index.
    /// </summary>
    public IQXP[] IQXPs = [];
}

/// <summary>The table of levels.</summary>
public interface IIQXPManager : IRLConfig
{
    IQXP[]? IQXPs { get; }
    bool isLoaded { get; }
    string version { get; }
    event Action? onIqXpLoaded;
    void Init();

    /// <summary>The row at an index from 0, which is the level minus 1.</summary>
    IQXP IQXPForIQ(int index);
    int XPDeltaForIq(int level);
    int XPTotalForIq(int level);
    int CalculateIQForXP(int xp);

    /// <summary>The last level has no upper limit.</summary>
    bool IsLast(int level) => IQXPs is [.., var last] && level >= last.iq;
}

[Service]
public sealed class IQXPManager : RLConfig, IIQXPManager
{
    private readonly IConfigLoader _configLoader;
    private readonly Config _config;
    private readonly IConnectionManager _connectionManager;
    private VersionedIQXPMap? _map;
    private bool _initialized;

    public IQXPManager(IConfigLoader configLoader, Config config, IConnectionManager connectionManager, SignalBus signalBus)
        : base(signalBus)
    {
        (_configLoader, _config, _connectionManager) = (configLoader, config, connectionManager);
        WaitForConnection();
    }

    public IQXP[]? IQXPs => _map?.IQXPs;
    public bool isLoaded => initComplete;
    public string version => _map?.version ?? "unknown";
    public event Action? onIqXpLoaded;

    private void WaitForConnection() => WaitForRequiredConfigs([_connectionManager], Init);

    public void Init()
    {
        if (_initialized)
            return;
        // Set before the request, so a second Init during loading does not ask twice. On failure
        // it is cleared again, or the retry would return at the guard above.
        _initialized = true;
        _configLoader.GetBlob<VersionedIQXPMap>(
            _config.iqxpTableKey,
            _config.iqxpTableVersion,
            map =>
            {
                if (map == null)
                {
                    _initialized = false;
                    AskAgainLater(Init);
                    return;
                }
                // Stored before anyone is notified, so that listeners can already read the table.
                _map = map;
                RLInitComplete();
                onIqXpLoaded?.Invoke();
            }
        );
    }

    /// <summary>
    /// Needs a loaded table with at least one row. An index beyond the end gives the last row.
    /// </summary>
    public IQXP IQXPForIQ(int index) => _map!.IQXPs[Math.Clamp(index, 0, _map.IQXPs.Length - 1)];

    public int XPDeltaForIq(int level) => Row(level)?.xp ?? 0;

    public int XPTotalForIq(int level) => Row(level)?.totalXP ?? 0;

    /// <summary>
    /// Returns null for levels below 1 or without a table, which callers turn into 0. Levels above
    /// the last use the last row.
    /// </summary>
    private IQXP? Row(int level) => level < 1 || _map is not { IQXPs.Length: > 0 } ? null : IQXPForIQ(level - 1);

    public int CalculateIQForXP(int xp)
    {
        if (_map is not { IQXPs.Length: > 0 } map)
            return 0;
        // Takes the first row that ends above the XP. If level 1 spans 0 to 100 and level 2 spans
        // 100 to 250, 100 XP gives level 2. XP beyond the table gives the last level.
        return (Array.Find(map.IQXPs, row => xp < row.xp + row.totalXP) ?? map.IQXPs[^1]).iq;
    }

    public override void Reset()
    {
        Log.Info("IQXPManager: Reset ");
        // Must be cleared before waiting again, or Init would return without loading.
        _initialized = false;
        _map = null;
        WaitForConnection();
        Log.Info("IQXPManager: Reset - Done");
    }
}
