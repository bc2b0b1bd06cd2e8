namespace Velmora;

/// <summary>An asset that shows the art of another one. Its saved configuration includes that art with the player's colours.</summary>
public abstract class DressedMinigameAsset<T> : ConfigurableMinigameAsset<T>
    where T : MinigameAssetConfig, IArtInfoContainer, new()
{
    protected ArtSlot _artContainer { get; set; } = null!;

    public override string GetConfigJson()
    {
        _artContainer.KeepLook(config?.ArtAssetInfo);
        return base.GetConfigJson();
    }

    public override SegregatedAssetManifest GenerateAssetManifest()
    {
        var manifest = base.GenerateAssetManifest();
        if (_artContainer.Art is { } art)
            manifest.UnionWith(art.GenerateAssetManifest());
        return manifest;
    }
}
