/*
 * Connects the squid in the scene with its editor settings. The settings live in two places:
 * Physics holds gravity and thrust, while the config of _heroAsset holds the art and the size.
 * SetConfig has to supply both before the other methods are used. Changes to the look go into the
 * config first and are then shown by ProcessConfig, whereas changes to the physics are only
 * stored, since nothing moves in the editor.
 */
using System.Numerics;

namespace Velmora;

/// <summary>The squid in the editor, with settings for its size, its weight and its gravity.</summary>
public sealed class RereRazovHeroWorkspaceItem : HeroWorkspaceItem<RereRazovHeroConfig>
{
    /// <summary>
    /// Compared with a squared distance, so thrusts count as equal when they are less than 0.00001
    /// apart.
    /// </summary>
    private const float Same = 1e-10f;

    /// <summary>
    /// The thrust alone identifies a weight when the slider is shown, so no two rows may share it.
    /// Medium and Heavy differ only in its second number.
    /// </summary>
    private static readonly (string Title, Vector2 Thrust, float Gravity, float MaxVelocity, float HorizontalDrag)[] Weights =
    [
        ("Light", new(125, 350), 40, 150, 0.5f),
        ("Medium", new(150, 500), 75, 200, 0.5f),
        ("Heavy", new(150, 700), 200, 200, 0.5f),
    ];

    [Inject]
    private readonly ConfigurableAssetPropertyControl_SelectionSlider.Factory _selectionSliderFactory = null!;

    [Inject]
    private readonly ConfigurableAssetPropertyControl_RereRazovGravity.Factory _gravityFactory = null!;

    private RereRazovHeroMinigameAsset _heroAsset = null!;

    public MG_RereRazov.RereRazovPhysics Physics { get; private set; } = new();

    /// <summary>Settings with the current colours of the picture.</summary>
    public RereRazovHeroConfig HeroConfig
    {
        get
        {
            // Called for its effect on the config; the returned JSON is not needed. The result is
            // the live config, so later calls of Wear show in it.
            _heroAsset.GetConfigJson();
            return _heroAsset.config!;
        }
    }

    public ConfigurableMinigameAsset? Art => _heroAsset.Art;
    public override ConfigurableMinigameAsset WorkspaceAsset => _heroAsset;
    protected override float Closeness => 3;

    protected override void OnCreate()
    {
        // WorkspaceAsset returns this field, so set it before the base class can ask for it.
        _heroAsset = Node.Get<RereRazovHeroMinigameAsset>()!;
        base.OnCreate();
    }

    public Task SetConfig(MG_RereRazov.RereRazovPhysics physics, RereRazovHeroConfig heroConfig)
    {
        // Keeps the given object itself, so the property controls change the physics of the caller
        // directly.
        Physics = physics;
        return _heroAsset.Setup(heroConfig);
    }

    /// <summary>Shows another squid, or a picture of the player.</summary>
    public void Wear(ConfigurableMinigameAssetInfo art)
    {
        _heroAsset.config!.artAssetInfo = art;
        _ = _heroAsset.ProcessConfig();
    }

    /// <summary>
    /// Adds gravity and weight after the base controls. A thrust of (150, 500) matches row 1,
    /// Medium. A thrust that matches no row gives -1 and is shown as Light, but the physics stays
    /// as it is until the player moves the slider, which replaces all four numbers together.
    /// </summary>
    public override List<ConfigurableAssetPropertyControl> BuildAttributesPanel(ItemAttributesPanel attributesPanel) =>
        [
            .. base.BuildAttributesPanel(attributesPanel),
            _gravityFactory
                .Create(attributesPanel.ControlGroup)
                .Setup("Gravity", null, () => Physics.ReverseGravity, floats => Physics.ReverseGravity = floats),
            _selectionSliderFactory
                .Create(attributesPanel.ControlGroup)
                .Setup(
                    "Weight",
                    [.. Weights.Select(weight => weight.Title)],
                    null,
                    () => Math.Max(0, Array.FindIndex(Weights, weight => Vector2.DistanceSquared(weight.Thrust, Physics.Thrust) < Same)),
                    chosen => (_, Physics.Thrust, Physics.Gravity, Physics.MaxVelocity, Physics.HorizontalDrag) = Weights[chosen]
                ),
        ];

    public override void BuildGizmos(GameLabSelectionWidget selectionWidget)
    {
        base.BuildGizmos(selectionWidget);
        selectionWidget.AddSizeGizmo(true, false, null, (e, _) => ApplyScale(WayOf(e)));
    }

    private void ApplyScale(Vector2 drag)
    {
        var (width, height) = (Node.Box.Width, Node.Box.Height);
        // The axis with the shorter way decides, and dragging down enlarges. For a box of 200 by
        // 100, a drag of (30, -10) gives 10 * 200 / 100 = 20. Growth counts for both sides, so the
        // width becomes 240 before the limits apply.
        var growth = MathF.Abs(drag.X) < MathF.Abs(drag.Y) ? drag.X : -drag.Y * width / height;
        _heroAsset.config!.size = new(Math.Clamp(width + 2 * growth, RereRazovHeroConfig.Smallest, RereRazovHeroConfig.Largest));
        _ = _heroAsset.ProcessConfig();
    }
}
