namespace Velmora;

/// <summary>Shows one asset at a time. What arrives after something else was asked for is destroyed.</summary>
public sealed class AssetSlot : Component
{
    private int _turn;

    public ConfigurableMinigameAsset? Asset { get; private set; }

    /// <param name="make">Makes the asset as a child of this node.</param>
    /// <returns>The asset; none when there is none or it came too late.</returns>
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

    /// <summary>For lists, where an asset may be a moment late but no frame may be long.</summary>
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
