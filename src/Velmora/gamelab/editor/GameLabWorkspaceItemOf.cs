using System.Numerics;

namespace Velmora;

/// <summary>An item whose asset has this configuration, with the settings that things of many games share.</summary>
public class GameLabWorkspaceItem<T> : GameLabWorkspaceItem
    where T : MinigameAssetConfig, new()
{
    private const float FlipPunch = 25;

    /// <summary>No thing shows more. One from a stranger's level may bring a hundred thousand, and each would get a tab.</summary>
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

    /// <summary>A picture of the player's own that the thing wears.</summary>
    protected AdvancedPlayerImageMinigameAsset? OwnPicture => Node.FindChild<AdvancedPlayerImageMinigameAsset>(true);

    private IMultiTintable? Tinted => Node.FindChild<IMultiTintable>(true);

    /// <summary>The colours of the thing, however many it has.</summary>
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
                                // The thing may have gone while its settings still slide away.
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

    /// <summary>Mirrors the thing. It gives a little along the way that it turned.</summary>
    /// <param name="body">Of the thing, when that is only a part of its node.</param>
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

    /// <summary>Whether the player's picture has its frame.</summary>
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

    /// <summary>Which of the player's pictures it is, and how it is cut.</summary>
    protected ConfigurableAssetPropertyControl Image(ItemAttributesPanel panel) =>
        _customImageFactory
            .Create(panel.ControlGroup)
            .Setup("Image", WorkspaceAsset, () => OwnPicture!.Info, chosen => _ = OwnPicture!.Setup(chosen.configJson));
}
