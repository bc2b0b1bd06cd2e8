namespace Velmora;

/// <summary>Shows one asset at a time. If another one is requested while an asset is loading, the older one is destroyed.</summary>
public sealed class AssetSlot : Component
{
    private int _turn;

    public ConfigurableMinigameAsset? Asset { get; private set; }

    /// <param name="make">Creates the asset as a child of the given node.</param>
    /// <returns>The asset. Null if it does not exist or another one was requested meanwhile.</returns>
    public async Task<ConfigurableMinigameAsset?> Show(Func<Node, Task<ConfigurableMinigameAsset?>> make)
    {
        Clear();
        var turn = _turn;
        var made = await make(Node);
        if (turn == _turn)
            return Asset = made;
        made?.Node.Destroy();
        return null;
    }

    /// <summary>
    /// Preloads the asset before showing it. Use this in lists: the asset may appear a little late, but no frame takes long.
    /// </summary>
    public Task<ConfigurableMinigameAsset?> Show(ConfigurableMinigameAssetManager assets, ConfigurableMinigameAssetInfo info) =>
        Show(async place =>
        {
            await assets.PreloadAsset(info);
            if (!place.Exists() || await assets.Create(info, place).StretchToFillParent().Submit() is not { } asset)
                return null;
            asset.Node.On = false;
            await Task.WhenAll(asset.Node.FindChildren<SpritePicture>(true).Select(picture => picture.PaintApart()));
            if (asset.Exists())
                asset.Node.On = true;
            return asset;
        });

    public void Clear()
    {
        _turn++;
        Asset?.Node.Destroy();
        Asset = null;
    }
}
