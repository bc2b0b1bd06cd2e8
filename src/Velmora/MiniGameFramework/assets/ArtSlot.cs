using Newtonsoft.Json;

namespace Velmora;

/// <summary>Wears the art that a configuration names, filling the node. Art that stays the same is not made again.</summary>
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
            // Only a look: scenery of a stranger that wears a wall would close the way.
            foreach (var hull in art?.Node.FindChildren<Collider>(true) ?? [])
                hull.Enabled = false;
        }
    }

    // Other players' games name art too: what cannot be read about its look is left to the art itself.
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

    /// <summary>Notes in the configuration how the art looks by now: a player may have coloured it.</summary>
    public void KeepLook(ConfigurableMinigameAssetInfo? artInfo)
    {
        if (artInfo != null && Art is { } art)
            artInfo.configJson = art.GetConfigJson();
    }
}
