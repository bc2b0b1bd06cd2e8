using Material.Icons;

namespace Velmora;

/// <summary>Looks of the paddle and of the ball.</summary>
[DrawerTab(typeof(BrickBreakerGameLabPanel), 5, "Paddle", MaterialIconKind.ArrowLeftRightBold)]
public sealed class DrawerPanel_BrickBreakerPaddle : DrawerPanel
{
    private AssetPresetList _paddleAssetList = null!, _ballAssetList = null!;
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

    protected override void OnActivate()
    {
        Show(_paddleAssetList, BrickPresets.Paddles, _paddleConfig.artAssetInfo, OnPaddleClicked);
        Show(_ballAssetList, BrickPresets.Balls, _ballConfig.artAssetInfo, OnBallClicked);
    }

    /// <summary>Several balls differ in their colour only.</summary>
    private static void Show<T>(AssetPresetList list, IReadOnlyList<T> presets, ConfigurableMinigameAssetInfo? current, Action<T> clicked)
        where T : ConfigurableMinigameAssetPreset
    {
        list.Init(presets, preset => clicked((T)preset));
        var art = presets.Select(preset => (preset, Art(preset))).ToList();
        var chosen = art.Find(entry => entry.Item2?.EqualsKeyAndInfo(current) == true).preset
            ?? art.Find(entry => entry.Item2?.key == current?.key).preset;
        if (chosen == null) return;
        list.SelectItem(chosen, animate: false);
        list.SnapToItem(chosen);
    }

    private static ConfigurableMinigameAssetInfo? Art(ConfigurableMinigameAssetPreset preset) => preset switch
    {
        BrickBreakerPaddlePreset paddle => paddle.config.artAssetInfo,
        BrickBreakerBallPreset ball => ball.config.artAssetInfo,
        _ => null,
    };

    private void OnPaddleClicked(BrickBreakerPaddlePreset preset)
    {
        _paddleConfig.artAssetInfo = new(preset.config.artAssetInfo!);
        (_paddleConfig.paddleWidth, _paddleConfig.paddleHeight) = (preset.config.paddleWidth, preset.config.paddleHeight);
        _onPaddleConfigUpdated?.Invoke(_paddleConfig);
    }

    private void OnBallClicked(BrickBreakerBallPreset preset)
    {
        var chosen = Json.Copy(preset.config);
        _ballConfig.artAssetInfo = chosen.artAssetInfo;
        _onBallConfigUpdated?.Invoke(chosen);
    }

    protected internal override void Build()
    {
        _paddleAssetList = Node.AddCardRow(8);
        Node.Text("Ball", TextStyle.Name, Look.Margin + 4, 204, 300, 36);
        _ballAssetList = Node.AddCardRow(248);
    }
}
