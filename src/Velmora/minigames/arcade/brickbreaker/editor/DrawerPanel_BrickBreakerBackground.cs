/*
 * Changes the background of a level, which is either a sprite, a picture of the player or a
 * gradient. Setup shares the level's config object with the panel, and clicks on a sprite or
 * gradient write into that object before passing it to the callback. A chosen picture instead goes
 * out through OnCustomBackgroundImageSelected. Sprites and gradients live in separate lists, so
 * choosing in one has to clear the selection in the other. OnActivate rebuilds both selections
 * from the config, so Setup should come before it.
 */
using Material.Icons;
using BackgroundConfig = Velmora.BrickBreakerBackground.BrickBreakerBackgroundConfig;

namespace Velmora;

/// <summary>Backgrounds to choose from: drawings, the player's own picture and colours.</summary>
[DrawerTab(typeof(BrickBreakerGameLabPanel), 4, "Sky", MaterialIconKind.Image)]
public sealed class DrawerPanel_BrickBreakerBackground : DrawerPanel
{
    [Inject]
    private readonly DisplayManager _displayManager = null!;

    private AssetPresetList _backgroundSpriteList = null!;
    private GradientList _backgroundGradientList = null!;
    private FirstCell _customSpriteButton = null!;
    /// <summary>
    /// Stands in until Setup replaces it, so the panel can be activated without a null check.
    /// </summary>
    private BackgroundConfig _backgroundConfig = new();
    private Action<BackgroundConfig>? _onBackgroundConfigUpdated;
    /// <summary>
    /// Keeps the last chosen picture, so the popup opens with it the next time.
    /// </summary>
    private ConfigurableMinigameAssetInfo _backgroundImageArtInfo = new() { key = PictureShapes.Screen };

    /// <summary>Receives the picture that the player has chosen and cropped.</summary>
    public Action<ConfigurableMinigameAssetInfo>? OnCustomBackgroundImageSelected { get; set; }

    /// <param name="backgroundConfig">Background of the level. The panel changes it.</param>
    public void Setup(BackgroundConfig backgroundConfig, Action<BackgroundConfig> onBackgroundConfigUpdated) =>
        (_backgroundConfig, _onBackgroundConfigUpdated) = (backgroundConfig, onBackgroundConfigUpdated);

    /// <summary>
    /// Needs the button that Build creates, so Build has to run first.
    /// </summary>
    protected override void OnCreate() => _customSpriteButton.Click.Clicked += OnClick_CustomSprite;

    public override void InitializeToolPanel(GameLabWorkspace workspace)
    {
        BrickPresets.Backgrounds.ReadIcons();
        base.InitializeToolPanel(workspace);
    }

    protected override void OnActivate()
    {
        // A custom picture also counts as a sprite, and spriteKey may still name an earlier
        // drawing. Without the null check, that drawing would be marked although the picture is
        // shown.
        var isDrawn = _backgroundConfig is { isSprite: true, customArtAssetInfo: null };
        _backgroundSpriteList.Offer(
            BrickPresets.Backgrounds,
            preset => isDrawn && preset.config.spriteKey == _backgroundConfig.spriteKey,
            OnClick_Sprite
        );
        _customSpriteButton.Show(_backgroundSpriteList.Layout, true);
        _backgroundGradientList.Init(_backgroundConfig.gradient, ClickedGradient, null);
        // Init is given the stored gradient even when a sprite is in use, so its mark has to be
        // removed afterwards.
        if (_backgroundConfig.isSprite)
            _backgroundGradientList.ClearSelections(animate: false);
    }

    /// <summary>
    /// Copies single fields instead of the preset's config, so the level's gradient survives and
    /// the shared preset is not changed. Clearing customArtAssetInfo makes the drawing count as the
    /// choice again.
    /// </summary>
    private void OnClick_Sprite(BrickBreakerBackgroundPreset preset)
    {
        var chosen = preset.config;
        (_backgroundConfig.customArtAssetInfo, _backgroundConfig.isSprite) = (null, true);
        (_backgroundConfig.isTiledSprite, _backgroundConfig.spriteKey) = (chosen.isTiledSprite, chosen.spriteKey);
        _backgroundGradientList.ClearSelections();
        _onBackgroundConfigUpdated?.Invoke(_backgroundConfig);
    }

    /// <summary>
    /// Only isSprite and the gradient change; spriteKey keeps its old value, which OnActivate
    /// ignores while isSprite is false.
    /// </summary>
    public void ClickedGradient(Gradient gradient)
    {
        _backgroundConfig.isSprite = false;
        _backgroundSpriteList.ClearSelections();
        _backgroundConfig.gradient = gradient;
        _onBackgroundConfigUpdated?.Invoke(_backgroundConfig);
    }

    /// <summary>
    /// Does not touch the background config itself; the receiver of the picture has to apply it.
    /// </summary>
    public void OnClick_CustomSprite() =>
        _displayManager
            .OpenPopup<GameLabCustomHeroPopup>()
            .Setup(
                _backgroundImageArtInfo,
                null,
                picture =>
                {
                    _backgroundImageArtInfo = picture;
                    OnCustomBackgroundImageSelected?.Invoke(picture);
                }
            );

    protected internal override void Build()
    {
        _backgroundSpriteList = Node.AddCardRow(8);
        _backgroundSpriteList.CurrentItemStyle = AssetPresetList.ItemStyle.SelectableBorderNoPad;
        // Lives inside the node of the sprite list, so the list must be created first.
        _customSpriteButton = FirstCell.In(_backgroundSpriteList.Node, "Photo");
        Node.Text("Colors", TextStyle.Name, Look.Margin + 4, 204, 300, 36);
        var window = Node.Fill("Gradients");
        // Leaves room at the top for the sprite row and the heading, which ends at 204 + 36 = 240.
        window.Box.InsetMax = new(0, -244);
        _backgroundGradientList = GradientList.On(window, StockGradients.Gradients);
        _backgroundGradientList.FromBelow = true;
        window.Add<DrawerPull>();
    }
}
