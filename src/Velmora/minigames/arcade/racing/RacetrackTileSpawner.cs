/*
 * Keeps one object pool for each template key and lends out tiles and their parts. CreatePool must
 * finish for a key before a Get method asks for it. A released part is switched off and parked
 * under _poolReleaseGroup until its next use. Hiding the component drops all pools, so they must
 * be created again afterwards.
 */
namespace Velmora;

/// <summary>Pools of track parts by key, so that a rebuilt track reuses its parts.</summary>
public sealed class RacetrackTileSpawner : Component
{
    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    [Inject]
    private readonly Scope _container = null!;

    private readonly Dictionary<string, ObjectPool<ConfigurableMinigameAsset>> _pools = [];

    /// <summary>Parent of unused parts.</summary>
    internal Node _poolReleaseGroup = null!;

    public RacetrackTile GetTile(Node parent) => Get<RacetrackTile>(RacetrackTile.Key, parent);

    public RacetrackTileVisual GetTileVisual(string key, Node parent) => Get<RacetrackTileVisual>(key, parent);

    public RacetrackTilePhysical GetTilePhysical(string key, Node parent) => Get<RacetrackTilePhysical>(key, parent);

    public void Release(ConfigurableMinigameAsset part)
    {
        // A part may outlive its pool, since OnHide drops the pools. It is then destroyed.
        if (_pools.TryGetValue(part.key, out var pool))
            pool.Release(part);
        else
            part.Node.Destroy();
    }

    /// <summary>
    /// Call it before the first use of a part. Throws if the part does not exist, because tracks of other players may name any part.
    /// </summary>
    public async Task CreatePool(string key)
    {
        if (_pools.ContainsKey(key))
            return;
        if (await _assetManager.PreloadAsset(new() { key = key }) == null)
            throw new KeyNotFoundException($"Track part '{key}' was not found");
        // Two calls for one key can both pass the check above while the asset loads. TryAdd keeps
        // the first pool.
        _pools.TryAdd(
            key,
            new(
                () => Make(key),
                static part => part.Node.On = true,
                part =>
                {
                    // Resetting a tile releases its visual into that part's own pool. The kerbs
                    // stay attached.
                    if (part is RacetrackTile tile)
                        tile.Reset();
                    part.Node.On = false;
                    part.Node.SetParent(_poolReleaseGroup, Keep.Local);
                },
                static part => part.Node.Destroy()
            )
        );
    }

    private T Get<T>(string key, Node parent)
        where T : ConfigurableMinigameAsset
    {
        // Throws if CreatePool has not run for this key.
        var part = (T)_pools[key].Get();
        // Clears the placement from the last use, such as a mirrored scale.
        part.Node.SetParent(parent, Keep.Local);
        (part.Node.Position, part.Node.Angle, part.Node.Scale) = (default, 0, System.Numerics.Vector2.One);
        return part;
    }

    private ConfigurableMinigameAsset Make(string key)
    {
        var part = _container.Instantiate(key, _poolReleaseGroup)!.Get<ConfigurableMinigameAsset>()!;
        // Release finds the pool by this key, and Setup compares it.
        part.key = key;
        return part;
    }

    protected override void OnHide()
    {
        foreach (var pool in _pools.Values)
            pool.Clear();
        _pools.Clear();
    }
}
