namespace Velmora;

/// <summary>The car at the start: its colours and its temper can be changed, its place follows the track.</summary>
public sealed class CarRacingHeroWorkspaceItem : HeroWorkspaceItem<CarRacingHeroConfig>
{
    [Inject]
    private readonly ConfigurableAssetPropertyControl_SelectionSlider.Factory _selectionSliderFactory = null!;

    protected override float Closeness => 3;

    /// <summary>How this car holds the road.</summary>
    public CarRacingPhysics Physics { get; private set; } = new();

    public void SetPhysics(CarRacingPhysics physics) => Physics = physics;

    public override List<ConfigurableAssetPropertyControl> BuildAttributesPanel(ItemAttributesPanel attributesPanel)
    {
        Focus();
        CarRacingPhysics[] profiles = [new(), Pro];
        return
        [
            .. base.BuildAttributesPanel(attributesPanel),
            _selectionSliderFactory
                .Create(attributesPanel.ControlGroup)
                .Setup(
                    "Car Feel",
                    ["Casual", "Pro"],
                    null,
                    () => Math.Max(0, Array.FindIndex(profiles, profile => profile.defaultSurface == Physics.defaultSurface)),
                    chosen =>
                        (Physics.defaultSurface, Physics.slickSurface, Physics.boostSurface) = (
                            profiles[chosen].defaultSurface,
                            profiles[chosen].slickSurface,
                            profiles[chosen].boostSurface
                        )
                ),
        ];
    }

    /// <summary>Faster, and harder to hold.</summary>
    private static CarRacingPhysics Pro =>
        new()
        {
            defaultSurface = new() { accelerationTime = 3 },
            slickSurface = new()
            {
                maxSpeed = 1500,
                skidMultiplier = 0.98f,
                accelerationTime = 3,
            },
            boostSurface = new()
            {
                maxSpeed = 3000,
                skidMultiplier = 0.9f,
                turnSpeed = 250,
                accelerationTime = 0.1f,
            },
        };
}
