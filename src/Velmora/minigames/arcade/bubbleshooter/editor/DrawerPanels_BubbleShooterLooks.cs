/*
 * Supplies drawer tabs of the bubble shooter's editor, where decorations, bubble style, shooter,
 * aim line, background and ceiling are picked from cards. Build makes the empty lists, the setup
 * methods hand in the current choice, and OnActivate fills the lists and marks the card in use. A
 * pick is written to the config held here and then reported through a callback or, for the bubble
 * style, to the parent panel. The lists are null until Build has run, so it has to come before
 * activation.
 */
using Material.Icons;
using BackgroundConfig = Velmora.BubbleShooterBackground.BubbleShooterBackgroundConfig;

namespace Velmora;

/// <summary>Decorations behind the wall.</summary>
[DrawerTab(typeof(BubbleShooterGameLabPanel), 8, "Decor", MaterialIconKind.Flower)]
public sealed class DrawerPanel_BubbleShooterDecorations : DrawerPanel_Decorations;

/// <summary>The style of all bubbles.</summary>
[DrawerTab(typeof(BubbleShooterGameLabPanel), 4, "Style", MaterialIconKind.Palette)]
public sealed class DrawerPanel_BubbleShooterStyles : DrawerPanel, IBubbleTab
{
    private AssetPresetList _assetPresetList = null!;
    /// <summary>
    /// Starts at the stock style, so activation before Setup marks that card.
    /// </summary>
    private string _bubbleStyle = BubbleArt.Stock;

    public BubbleEditing Editing => BubbleEditing.Style;

    public void Setup(string bubbleStyle) => _bubbleStyle = bubbleStyle;

    protected override void OnActivate() =>
        _assetPresetList.Offer(
            BubblePresets.Styles,
            style => style.config.style == _bubbleStyle,
            style =>
            {
                // Stored so that the comparison above finds the new style at the next activation,
                // without another call of Setup.
                _bubbleStyle = style.config.style;
                // The panel is looked up at the time of the pick and assumed to exist. Without a
                // BubbleShooterGameLabPanel among the parents this line would throw.
                Node.FindParent<BubbleShooterGameLabPanel>()!.ChangeBubbleStyle(_bubbleStyle);
            }
        );

    protected internal override void Build() => _assetPresetList = Node.AddCards(0);
}

/// <summary>The shooter and its aim line.</summary>
[DrawerTab(typeof(BubbleShooterGameLabPanel), 6, "Shooter", MaterialIconKind.CrosshairsGps)]
public sealed class DrawerPanel_BubbleShooterShooter : DrawerPanel
{
    private AssetPresetList _shooterAssetList = null!,
        _lineAssetList = null!;
    /// <summary>
    /// The defaults let the tab open before the setup methods are called. Picks then change these
    /// defaults, and the null callbacks are skipped.
    /// </summary>
    private BubbleShooterShooterConfig _shooterConfig = new();
    private ConfigurableMinigameAssetInfo _lineInfo = new();
    private Action<BubbleShooterShooterConfig>? _onShooterInfoUpdated;
    private Action<ConfigurableMinigameAssetInfo>? _onLineInfoUpdated;

    public void SetUpShooter(BubbleShooterShooterConfig shooterConfig, Action<BubbleShooterShooterConfig> onShooterConfigUpdated) =>
        (_shooterConfig, _onShooterInfoUpdated) = (shooterConfig, onShooterConfigUpdated);

    public void SetUpLine(ConfigurableMinigameAssetInfo lineInfo, Action<ConfigurableMinigameAssetInfo> onLineConfigUpdated) =>
        (_lineInfo, _onLineInfoUpdated) = (lineInfo, onLineConfigUpdated);

    protected override void OnActivate()
    {
        ShowToolTip("Select a design for the shooter of your game");
        _shooterAssetList.Offer(
            BubblePresets.Shooters,
            shooter => shooter.key == _shooterConfig.sprite,
            shooter =>
            {
                // The tip asks for a shooter, so picking one ends it. Picking an aim line leaves
                // it on.
                HideToolTip();
                // Cards are matched by key but the config stores the sprite of the preset, so the
                // two have to be equal for the card to be marked again later.
                _shooterConfig.sprite = shooter.config.sprite;
                _onShooterInfoUpdated?.Invoke(_shooterConfig);
            }
        );
        _lineAssetList.Offer(
            BubblePresets.Lines,
            line => line.key == _lineInfo.key,
            line =>
            {
                // Built anew with nothing but the key, so other settings of the previous line info
                // are not taken along.
                _lineInfo = new() { key = line.key };
                _onLineInfoUpdated?.Invoke(_lineInfo);
            }
        );
    }

    protected internal override void Build()
    {
        _shooterAssetList = Node.AddCardRow(8);
        Node.Text("Aim line", TextStyle.Name, Look.Margin + 4, 204, 300, 36);
        _lineAssetList = Node.AddCardRow(248);
    }
}

/// <summary>The background of the wall, and the beam from which it hangs.</summary>
[DrawerTab(typeof(BubbleShooterGameLabPanel), 5, "Sky", MaterialIconKind.Image)]
public sealed class DrawerPanel_BubbleShooterBackground : DrawerPanel
{
    [Inject]
    private readonly DisplayManager _displayManager = null!;

    private AssetPresetList _backgroundSpriteList = null!,
        _ceilingAssetList = null!;
    private GradientList _backgroundGradientList = null!;
    private FirstCell _customSpriteButton = null!;
    private BackgroundConfig _backgroundConfig = new();
    private CeilingConfig _ceilingConfig = new();
    private Action<BackgroundConfig>? _onBackgroundConfigUpdated;
    private Action<CeilingConfig>? _onCeilingConfigUpdated;
    /// <summary>
    /// Remembers the last photo chosen in the popup, so that the popup is set up with it the next
    /// time.
    /// </summary>
    private ConfigurableMinigameAssetInfo _backgroundImageArtInfo = new() { key = PictureShapes.Screen };

    /// <param name="backgroundConfig">Background of the level. The panel changes it.</param>
    public void Setup(BackgroundConfig backgroundConfig, Action<BackgroundConfig> onBackgroundConfigUpdated) =>
        (_backgroundConfig, _onBackgroundConfigUpdated) = (backgroundConfig, onBackgroundConfigUpdated);

    public void SetUpCeiling(CeilingConfig ceilingConfig, Action<CeilingConfig> onCeilingConfigUpdated) =>
        (_ceilingConfig, _onCeilingConfigUpdated) = (ceilingConfig, onCeilingConfigUpdated);

    public override void InitializeToolPanel(GameLabWorkspace workspace)
    {
        BubblePresets.Backgrounds.ReadIcons();
        BubblePresets.Ceilings.ReadIcons();
        base.InitializeToolPanel(workspace);
    }

    /// <summary>
    /// Subscribes to the button that Build makes, so Build has to run first. The popup answers
    /// later through the callback, which may come long after the click.
    /// </summary>
    protected override void OnCreate() =>
        _customSpriteButton.Click.Clicked += () =>
            _displayManager
                .OpenPopup<GameLabCustomHeroPopup>()
                .Setup(
                    _backgroundImageArtInfo,
                    null,
                    picture =>
                    {
                        _backgroundImageArtInfo = picture;
                        _backgroundSpriteList.ClearSelections();
                        Change(BackgroundConfig.Sprite, picture);
                    }
                );

    protected override void OnActivate()
    {
        // The sprite key stays in the config when a photo or gradient replaces the drawn sky.
        // Without this check, the card of that old sky would be marked although it is not in use.
        var isDrawn = _backgroundConfig.customArtAssetInfo == null && _backgroundConfig.backgroundType != BackgroundConfig.Gradient;
        _backgroundSpriteList.Offer(
            BubblePresets.Backgrounds,
            sky => isDrawn && sky.key == _backgroundConfig.spriteKey,
            sky =>
            {
                _backgroundConfig.spriteKey = sky.config.spriteKey;
                _backgroundGradientList.ClearSelections();
                // Leaves out the picture, which sets customArtAssetInfo to null, so an earlier
                // photo no longer counts.
                Change(sky.config.backgroundType);
            }
        );
        _customSpriteButton.Show(_backgroundSpriteList.Layout, true);
        _backgroundGradientList.Init(
            _backgroundConfig.gradient,
            gradient =>
            {
                _backgroundConfig.gradient = gradient;
                _backgroundSpriteList.ClearSelections();
                Change(BackgroundConfig.Gradient);
            },
            null
        );
        // Init above receives the stored gradient even when a sky or photo is in use, so its mark
        // is taken away again here, without animation because the tab is just opening.
        if (_backgroundConfig.backgroundType != BackgroundConfig.Gradient)
            _backgroundGradientList.ClearSelections(animate: false);
        _ceilingAssetList.Offer(
            BubblePresets.Ceilings,
            ceiling => ceiling.key == _ceilingConfig.sprite,
            ceiling =>
            {
                _ceilingConfig.sprite = ceiling.config.sprite;
                _onCeilingConfigUpdated?.Invoke(_ceilingConfig);
            }
        );
    }

    /// <summary>
    /// Sky, photo and gradient all go through here, so that type and picture change together before
    /// the callback sees the config. A photo gives Sprite with a picture, a drawn sky its own type
    /// with null.
    /// </summary>
    private void Change(string type, ConfigurableMinigameAssetInfo? picture = null)
    {
        (_backgroundConfig.backgroundType, _backgroundConfig.customArtAssetInfo) = (type, picture);
        _onBackgroundConfigUpdated?.Invoke(_backgroundConfig);
    }

    protected internal override void Build()
    {
        _backgroundSpriteList = Node.AddCardRow(8);
        _backgroundSpriteList.CurrentItemStyle = AssetPresetList.ItemStyle.SelectableBorderNoPad;
        // The photo button lives inside the list of skies, so that list has to be made first.
        _customSpriteButton = FirstCell.In(_backgroundSpriteList.Node, "Photo");
        _ceilingAssetList = Node.AddCardRow(194);
        var window = Node.Fill("Gradients");
        // The inset of 374 leaves room for the two card rows, which start at 8 and 194.
        window.Box.InsetMax = new(0, -374);
        _backgroundGradientList = GradientList.On(window, StockGradients.Gradients);
    }
}
