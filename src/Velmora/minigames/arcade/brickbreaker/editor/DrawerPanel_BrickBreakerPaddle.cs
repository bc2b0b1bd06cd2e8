/*
 * Offers the looks of the paddle and the ball in two card rows. SetupPaddle and SetupBall share
 * the level's configs and their callbacks, OnActivate marks the presets that match them, and a
 * click updates the config and reports the change. The two clicks differ in what they report: the
 * paddle sends the level's config, the ball a fresh copy of the preset's config.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Looks of the paddle and of the ball.</summary>
[DrawerTab(typeof(BrickBreakerGameLabPanel), 5, "Paddle", MaterialIconKind.ArrowLeftRightBold)]
public sealed class DrawerPanel_BrickBreakerPaddle : DrawerPanel
{
    private AssetPresetList _paddleAssetList = null!,
        _ballAssetList = null!;
    private BrickBreakerPaddleConfig _paddleConfig = new();
    private BrickBreakerBallConfig _ballConfig = new();
    private Action<BrickBreakerPaddleConfig>? _onPaddleConfigUpdated;
    private Action<BrickBreakerBallConfig>? _onBallConfigUpdated;

    public void SetupPaddle(BrickBreakerPaddleConfig paddleConfig, Action<BrickBreakerPaddleConfig> onPaddleConfigUpdated) =>
        (_paddleConfig, _onPaddleConfigUpdated) = (paddleConfig, onPaddleConfigUpdated);

    public void SetupBall(BrickBreakerBallConfig ballConfig, Action<BrickBreakerBallConfig> onBallConfigUpdated) =>
        (_ballConfig, _onBallConfigUpdated) = (ballConfig, onBallConfigUpdated);

    public override void InitializeToolPanel(GameLabWorkspace workspace)
    {
        BrickPresets.Paddles.ReadIcons();
        BrickPresets.Balls.ReadIcons();
        base.InitializeToolPanel(workspace);
    }

    /// <summary>
    /// Paddles are matched by art key alone, and a config without art matches no paddle that has a
    /// key.
    /// </summary>
    protected override void OnActivate()
    {
        _paddleAssetList.Offer(
            BrickPresets.Paddles,
            preset => preset.config.artAssetInfo!.key == _paddleConfig.artAssetInfo?.key,
            OnPaddleClicked
        );
        // Some balls differ only in their colour.
        var sameLook = BrickPresets.Balls.Any(SameLook);
        // If a preset equals the stored ball in key and config, only exact matches count, so a
        // gold flat ball does not also mark the mint one. Otherwise the key alone decides, and a
        // ball in a colour that is not offered still matches the presets of its look.
        _ballAssetList.Offer(
            BrickPresets.Balls,
            preset => sameLook ? SameLook(preset) : preset.key == _ballConfig.artAssetInfo?.key,
            OnBallClicked
        );

        bool SameLook(BrickBreakerBallPreset preset) => preset.config.artAssetInfo!.EqualsKeyAndInfo(_ballConfig.artAssetInfo);
    }

    /// <summary>
    /// Builds a new art info, so the level and the shared preset never hold the same object. Art
    /// and size are replaced, and other settings of the paddle stay.
    /// </summary>
    private void OnPaddleClicked(BrickBreakerPaddlePreset preset)
    {
        _paddleConfig.artAssetInfo = new(preset.config.artAssetInfo!);
        (_paddleConfig.paddleWidth, _paddleConfig.paddleHeight) = (preset.config.paddleWidth, preset.config.paddleHeight);
        _onPaddleConfigUpdated?.Invoke(_paddleConfig);
    }

    private void OnBallClicked(BrickBreakerBallPreset preset)
    {
        // The copy keeps later changes to the level out of the shared preset. The panel's own
        // config takes only the art, which is what OnActivate compares.
        var chosen = Json.Copy(preset.config);
        _ballConfig.artAssetInfo = chosen.artAssetInfo;
        _onBallConfigUpdated?.Invoke(chosen);
    }

    /// <summary>
    /// The heading spans 204 to 240, between the paddle row at 8 and the ball row at 248.
    /// </summary>
    protected internal override void Build()
    {
        _paddleAssetList = Node.AddCardRow(8);
        Node.Text("Ball", TextStyle.Name, Look.Margin + 4, 204, 300, 36);
        _ballAssetList = Node.AddCardRow(248);
    }
}
