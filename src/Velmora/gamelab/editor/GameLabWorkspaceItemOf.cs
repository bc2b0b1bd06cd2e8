using System.Numerics;

namespace Velmora;

/// <summary>
/// An item whose asset has a configuration of type <typeparamref name="T"/>. Offers the settings that items of many games share.
/// </summary>
public class GameLabWorkspaceItem<T> : GameLabWorkspaceItem
    where T : MinigameAssetConfig, new()
{
    private const float FlipPunch = 25;

    /// <summary>
    /// Maximum number of colours with a setting. A level from another player may contain a hundred thousand, and each would get a tab.
    /// </summary>
    private const int MaxColors = 4;

    [Inject]
    private readonly ConfigurableAssetPropertyControl_ColorDropdown.Factory _colorFieldFactory = null!;

    [Inject]
    private readonly ConfigurableAssetPropertyControl_FlipToggles.Factory _flipTogglesFactory = null!;

    [Inject]
    private readonly ConfigurableAssetPropertyControl_Toggle.Factory _toggleFactory = null!;

    [Inject]
    private readonly ConfigurableAssetPropertyControl_CustomImage.Factory _customImageFactory = null!;

    public ConfigurableMinigameAssetPreset? MinigameAssetPreset =>
        WorkspaceAsset is { } asset ? _workspace.GetAssetPreset(asset.InstanceId) : null;

    /// <summary>The player's own picture on the item. Null when it shows none.</summary>
    protected AdvancedPlayerImageMinigameAsset? OwnPicture => Node.FindChild<AdvancedPlayerImageMinigameAsset>(true);

    private IMultiTintable? Tinted => Node.FindChild<IMultiTintable>(true);

    /// <summary>Adds a setting for each colour of the item.</summary>
    public override List<ConfigurableAssetPropertyControl> BuildAttributesPanel(ItemAttributesPanel attributesPanel)
    {
        var controls = base.BuildAttributesPanel(attributesPanel);
        var count = Tinted is { HasTintTargets: true } tinted ? Math.Min(tinted.GetColors().Count, MaxColors) : 0;
        controls.AddRange(
            Enumerable
                .Range(0, count)
                .Select(i =>
                    _colorFieldFactory
                        .Create(attributesPanel.ControlGroup)
                        .Setup(
                            count == 1 ? "Color" : FormattableString.Invariant($"Color {i + 1}"),
                            WorkspaceAsset,
                            () => Tinted!.GetColors()[i],
                            color =>
                            {
                                // The item may have been deleted while its settings are still closing.
                                if (Tinted is not { } tinted)
                                    return;
                                var colors = tinted.GetColors();
                                colors[i] = color;
                                tinted.SetColors(colors);
                            }
                        )
                )
        );
        return controls;
    }

    /// <summary>Adds the setting that mirrors the item, with a short animation.</summary>
    /// <param name="body">The node to animate. Null for the node of the item.</param>
    protected ConfigurableAssetPropertyControl Flip(
        ItemAttributesPanel panel,
        Func<(bool horizontal, bool vertical)> get,
        Action<(bool horizontal, bool vertical)> set,
        Node? body = null
    ) =>
        _flipTogglesFactory
            .Create(panel.ControlGroup)
            .Setup(
                "Flip",
                WorkspaceAsset,
                get,
                now =>
                {
                    body ??= Node;
                    var (was, size) = (get(), body.Box.Size);
                    Tweens.Complete(body);
                    if (now.horizontal != was.horizontal)
                        body.PunchScale(new Vector2(FlipPunch / size.X, 0), 0.25f, 2, 0.5f);
                    if (now.vertical != was.vertical)
                        body.PunchScale(new Vector2(0, FlipPunch / size.Y), 0.25f, 2, 0.5f);
                    set(now);
                }
            );

    /// <summary>Adds the setting that shows or hides the frame of the player's picture.</summary>
    protected ConfigurableAssetPropertyControl Frame(ItemAttributesPanel panel) =>
        _toggleFactory
            .Create(panel.ControlGroup)
            .Setup(
                "Behaviour",
                WorkspaceAsset,
                ["Frame"],
                () => [OwnPicture!.config!.showFrame],
                on =>
                {
                    OwnPicture!.config!.showFrame = on[0];
                    _ = OwnPicture.ProcessConfig();
                }
            );

    /// <summary>Adds the setting that chooses and crops the player's picture.</summary>
    protected ConfigurableAssetPropertyControl Image(ItemAttributesPanel panel) =>
        _customImageFactory
            .Create(panel.ControlGroup)
            .Setup("Image", WorkspaceAsset, () => OwnPicture!.Info, chosen => _ = OwnPicture!.Setup(chosen.configJson));
}
