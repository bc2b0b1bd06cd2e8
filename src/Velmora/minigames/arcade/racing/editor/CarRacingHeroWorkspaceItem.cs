using System.Numerics;

namespace Velmora;

/// <summary>The car at the start: its colours and its temper can be changed, its place follows the track.</summary>
public sealed class CarRacingHeroWorkspaceItem : GameLabWorkspaceItem<CarRacingHeroConfig>
{
    private const float Closeness = 3;

    [Inject] private readonly ConfigurableAssetPropertyControl_SelectionSlider.Factory _selectionSliderFactory = null!;

    private CarRacingHero _hero = null!;

    /// <summary>How this car holds the road.</summary>
    public CarRacingPhysics Physics { get; private set; } = new();

    public override bool IsRemovable => false;
    public override bool IsMoveable => false;

    public CarRacingHeroWorkspaceItem Setup(CarRacingHero hero)
    {
        _hero = hero;
        return this;
    }

    public void SetPhysics(CarRacingPhysics physics) => Physics = physics;

    /// <summary>Brings the car close, above the drawer.</summary>
    public void Focus() => _workspace.FocusItem(this, new(0, _workspace.Drawer.TargetNormalizedHeight / 2), Closeness);

    public override List<ConfigurableAssetPropertyControl> BuildAttributesPanel(ItemAttributesPanel attributesPanel)
    {
        Focus();
        CarRacingPhysics[] profiles = [new(), Pro];
        return
        [
            .. base.BuildAttributesPanel(attributesPanel),
            _selectionSliderFactory.Create(attributesPanel.ControlGroup).Setup(
                "Car Feel",
                ["Casual", "Pro"],
                null,
                () => Math.Max(0, Array.FindIndex(profiles, profile => profile.defaultSurface == Physics.defaultSurface)),
                chosen => (Physics.defaultSurface, Physics.slickSurface, Physics.boostSurface) =
                    (profiles[chosen].defaultSurface, profiles[chosen].slickSurface, profiles[chosen].boostSurface)
            ),
        ];
    }

    /// <summary>Faster, and harder to hold.</summary>
    private static CarRacingPhysics Pro => new()
    {
        defaultSurface = new() { accelerationTime = 3 },
        slickSurface = new() { maxSpeed = 1500, skidMultiplier = 0.98f, accelerationTime = 3 },
        boostSurface = new() { maxSpeed = 3000, skidMultiplier = 0.9f, turnSpeed = 250, accelerationTime = 0.1f },
    };
}
