namespace Velmora;

/// <summary>Wears the art that a configuration names, filling the node. Art that stays the same is not made again.</summary>
public sealed class ArtSlot : Component
{
    [Inject] private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    private ConfigurableMinigameAssetInfo? _processedArtInfo;

    public ConfigurableMinigameAsset? Art => Node.Get<AssetSlot>()?.Asset;

    public async Task Show(ConfigurableMinigameAssetInfo? artInfo)
    {
        if (artInfo?.EqualsKeyAndInfo(_processedArtInfo) ?? _processedArtInfo == null) return;
        _processedArtInfo = artInfo;
        var slot = Node.GetOrAdd<AssetSlot>();
        if (artInfo == null) slot.Clear();
        else await slot.Show(node => _assetManager.Create(artInfo, node).StretchToFillParent().Submit());
    }

    /// <summary>Notes in the configuration how the art looks by now: a player may have coloured it.</summary>
    public void KeepLook(ConfigurableMinigameAssetInfo? artInfo)
    {
        if (artInfo != null && Art is { } art) artInfo.configJson = art.GetConfigJson();
    }
}
