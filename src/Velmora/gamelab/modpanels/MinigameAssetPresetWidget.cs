namespace Velmora;

/// <summary>The picture of a preset: its icon, or a small live view of the asset. A player's favourite also shows its star.</summary>
public sealed class MinigameAssetPresetWidget : Component
{
    private const float BadgeSide = 34;

    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    private SpritePicture _iconImage = null!;
    private LivePicture _iconRawImage = null!;
    private GameLabFavoriteBadge _favoriteBadge = null!;
    private LiveAssetIcon? _liveIcon;
    private ConfigurableMinigameAssetInfo? _info;

    /// <summary>True fills the whole area and crops the picture.</summary>
    public bool Cover
    {
        set => _iconImage.Cover = _iconRawImage.Cover = value;
    }

    public void Setup(ConfigurableMinigameAssetPreset? preset)
    {
        _favoriteBadge.Node.On = preset != null && preset.badgeIcon != GameLabFavoriteIcon.Default;
        if (preset == null)
            return;
        Reset();
        _favoriteBadge.badgeIcon = preset.badgeIcon;
        if (preset.uiIcon is not { Length: > 0 } icon)
        {
            SetLiveIcon(preset.Info);
            return;
        }
        _iconImage.Key = icon;
        _iconImage.Enabled = true;
    }

    /// <summary>Shows an asset that is not a preset.</summary>
    public void Setup(ConfigurableMinigameAssetInfo info)
    {
        _favoriteBadge.Node.On = false;
        SetLiveIcon(info);
    }

    /// <summary>Shows a live view of the asset. If another asset was requested meanwhile, the view is released.</summary>
    public void SetLiveIcon(ConfigurableMinigameAssetInfo info)
    {
        _info = info;
        _assetManager.RequestAssetIcon(
            info,
            icon =>
            {
                if (icon == null)
                    return;
                if (_info != info || !this.Exists())
                {
                    _assetManager.ReleaseAssetIcon(icon.texture);
                    return;
                }
                Release();
                _liveIcon = icon;
                (_iconRawImage.Of, _iconRawImage.Enabled) = (icon.texture, true);
            }
        );
    }

    /// <summary>Updates the live view after the asset's settings have changed.</summary>
    public void RefreshLiveIcon(ConfigurableMinigameAssetInfo info)
    {
        if (_liveIcon != null)
            _assetManager.UpdateAssetIcon(_liveIcon, info);
    }

    public void Reset()
    {
        _info = null;
        _iconImage.Enabled = _iconRawImage.Enabled = false;
        Release();
    }

    private void Release()
    {
        if (_liveIcon != null)
            _assetManager.ReleaseAssetIcon(_liveIcon.texture);
        (_liveIcon, _iconRawImage.Of) = (null, null);
    }

    protected override void OnDestroy() => Release();

    public static MinigameAssetPresetWidget On(Node node)
    {
        var widget = node.Add<MinigameAssetPresetWidget>();
        widget._iconImage = node.Fill("Icon").Add<SpritePicture>();
        widget._iconRawImage = node.Fill("LiveIcon").Add<LivePicture>();
        widget._iconRawImage.KeepAspect = true;
        widget._iconImage.Hits = widget._iconRawImage.Hits = false;
        widget._iconImage.Enabled = widget._iconRawImage.Enabled = false;
        var badge = new Node("Badge", node) { On = false };
        badge.Box.Pin(1, 1);
        badge.Box.Size = new(BadgeSide);
        badge.Box.Place = new(6, 6);
        widget._favoriteBadge = GameLabFavoriteBadge.On(badge);
        return widget;
    }
}
