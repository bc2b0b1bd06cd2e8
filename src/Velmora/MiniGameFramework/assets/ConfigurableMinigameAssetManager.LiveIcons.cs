using System.Numerics;

namespace Velmora;

/// <summary>Creates small pictures of assets for pickers and buttons.</summary>
public sealed partial class ConfigurableMinigameAssetManager
{
    /// <summary>Number of icons that are created at the same time.</summary>
    private const int LIVE_ICON_PROCESS_COUNT = 2;

    private const float LiveIconSide = 1540;

    private readonly List<LiveAssetIcon> _liveIcons = [];
    private readonly Queue<LiveAssetIconRequest> _liveIconRequestQueue = [];
    private readonly List<LiveAssetIconRequest> _processingLiveIconRequests = [];
    private Node? _liveIconStage;

    /// <summary>Requests an icon that follows later changes of the asset. It is created in one of the next frames.</summary>
    /// <param name="callback">
    /// Gets the icon, or null if the asset does not exist. Return the icon with <see cref="ReleaseAssetIcon"/>.
    /// </param>
    public void RequestAssetIcon(ConfigurableMinigameAssetInfo info, Action<LiveAssetIcon?>? callback)
    {
        _liveIconRequestQueue.Enqueue(new(info, callback));
        if (_liveIconRequestQueue.Count == 1)
            Frames.NextLate(ProcessLiveIconRequests);
    }

    /// <summary>Applies a changed configuration to the icon.</summary>
    public void UpdateAssetIcon(LiveAssetIcon icon, ConfigurableMinigameAssetInfo info) => _ = icon.asset.Setup(info.configJson);

    public void ReleaseAssetIcon(Node texture)
    {
        if (_liveIcons.Find(known => known.texture == texture) is not { } icon)
        {
            Log.Error("Error: Could not find Asset Icon with the provided texture!");
            return;
        }
        _liveIcons.Remove(icon);
        icon.isReleased = true;
        icon.asset.Node.Parent!.Destroy();
    }

    private void ProcessLiveIconRequests()
    {
        while (_processingLiveIconRequests.Count < LIVE_ICON_PROCESS_COUNT && _liveIconRequestQueue.TryDequeue(out var request))
            ProcessLiveIcon(request);
        if (_liveIconRequestQueue.Count > 0)
            Frames.NextLate(ProcessLiveIconRequests);
    }

    private async void ProcessLiveIcon(LiveAssetIconRequest request)
    {
        _processingLiveIconRequests.Add(request);
        var begun = App.Clock.Frame;
        LiveAssetIcon? icon = null;
        try
        {
            icon = await CreateLiveIcon(request.info);
            request.callback?.Invoke(icon);
        }
        catch (Exception e)
        {
            Log.Error($"The icon of {request.info.key} could not be made", e);
            if (icon == null)
                request.callback?.Invoke(null);
        }
        // Create at most two icons per frame, even if they finish at once.
        if (App.Clock.Frame == begun)
            Frames.Next(() => _processingLiveIconRequests.Remove(request));
        else
            _processingLiveIconRequests.Remove(request);
    }

    private async Task<LiveAssetIcon?> CreateLiveIcon(ConfigurableMinigameAssetInfo info)
    {
        var frame = new Node("AssetIcon_" + info.key, LiveIconStage());
        frame.Box.Size = new(LiveIconSide);
        ConfigurableMinigameAsset? asset = null;
        try
        {
            asset = await Create(info, frame).OnPreSetup(made => made.assetContext = AssetContext.LiveIcon).Submit();
        }
        finally
        {
            if (asset == null)
                frame.Destroy();
        }
        if (asset == null)
        {
            Log.Error($"There is no asset '{info.key}' to make an icon of");
            return null;
        }
        if (asset.AssetGameObject.Rect is { } rect && rect.Size is var size && size != Vector2.Zero)
        {
            rect.AnchorMin = rect.AnchorMax = new(0.5f);
            if (asset.HasFixedDetails)
                frame.Box.Size = size;
            else
                rect.Size = size * (LiveIconSide / MathF.Max(size.X, size.Y));
        }
        var icon = new LiveAssetIcon(asset.LiveIconTexture ?? frame, asset);
        _liveIcons.Add(icon);
        return icon;
    }

    /// <summary>The hidden node that contains the assets of all icons. Only their pictures are visible.</summary>
    private Node LiveIconStage()
    {
        if (_liveIconStage.Exists())
            return _liveIconStage;
        _liveIconStage = new Node("LiveIcons") { Position = AssetRequest.OutOfSight };
        var group = _liveIconStage.Add<OpacityGroup>();
        group.Alpha = 0;
        group.BlocksHits = false;
        // Some assets take part in collisions and need a physics world.
        _liveIconStage.Add<WorldRoot>();
        App.Scenes.KeepOnLoad(_liveIconStage);
        return _liveIconStage;
    }
}

internal sealed record LiveAssetIconRequest(ConfigurableMinigameAssetInfo info, Action<LiveAssetIcon?>? callback);

/// <summary>A small picture of an asset.</summary>
/// <param name="texture">The node to show in a <see cref="LivePicture"/>.</param>
public sealed record LiveAssetIcon(Node texture, ConfigurableMinigameAsset asset)
{
    public bool isReleased { get; internal set; }
}
