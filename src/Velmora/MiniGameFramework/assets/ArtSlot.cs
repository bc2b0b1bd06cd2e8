using Newtonsoft.Json;

namespace Velmora;

/// <summary>Shows the art of a configuration and fills the node with it. Unchanged art is not created again.</summary>
public sealed class ArtSlot : Component
{
    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    private ConfigurableMinigameAssetInfo? _processedArtInfo;

    public ConfigurableMinigameAsset? Art => Node.Get<AssetSlot>()?.Asset;

    public async Task Show(ConfigurableMinigameAssetInfo? artInfo)
    {
        if (artInfo?.EqualsKeyAndInfo(_processedArtInfo) ?? _processedArtInfo == null)
            return;
        _processedArtInfo = artInfo;
        var slot = Node.GetOrAdd<AssetSlot>();
        if (artInfo == null)
        {
            slot.Clear();
        }
        else
        {
            var art = await slot.Show(node => Make(artInfo, node));
            // Disable the collisions: decoration with the art of a wall could otherwise block the path.
            foreach (var hull in art?.Node.FindChildren<Collider>(true) ?? [])
                hull.Enabled = false;
        }
    }

    // The configuration may come from another player. Ignore an unreadable look, so that the art keeps its default one.
    private async Task<ConfigurableMinigameAsset?> Make(ConfigurableMinigameAssetInfo info, Node node)
    {
        try
        {
            return await _assetManager.Create(info, node).StretchToFillParent().Submit();
        }
        catch (JsonException e)
        {
            Log.Error($"The look of '{info.key}' cannot be read", e);
            return await _assetManager.Create(new() { key = info.key }, node).StretchToFillParent().Submit();
        }
    }

    /// <summary>Saves the current look in the configuration, because a player may have changed its colours.</summary>
    public void KeepLook(ConfigurableMinigameAssetInfo? artInfo)
    {
        if (artInfo != null && Art is { } art)
            artInfo.configJson = art.GetConfigJson();
    }
}
