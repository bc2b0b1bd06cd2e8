/*
 * Lets the player tune the selected car in the editor, and holds the driving physics that belong
 * to it. The panel hands the physics over with SetPhysics after each spawn and reads them back
 * when it replaces the car or stores the level. In between, the "Car Feel" slider changes them.
 */
namespace Velmora;

/// <summary>The car in the editor. Its colours and its handling can be changed. Its position follows the track.</summary>
public sealed class CarRacingHeroWorkspaceItem : HeroWorkspaceItem<CarRacingHeroConfig>
{
    [Inject]
    private readonly ConfigurableAssetPropertyControl_SelectionSlider.Factory _selectionSliderFactory = null!;

    protected override float Closeness => 3;

    /// <summary>Handling of the car on each surface.</summary>
    public CarRacingPhysics Physics { get; private set; } = new();

    /// <summary>
    /// Keeps the given instance itself. The slider writes into it, so other holders of the same
    /// object see the change.
    /// </summary>
    public void SetPhysics(CarRacingPhysics physics) => Physics = physics;

    public override List<ConfigurableAssetPropertyControl> BuildAttributesPanel(ItemAttributesPanel attributesPanel)
    {
        Focus();
        // The order must match the labels below: index 0 is Casual, with the default values, and 1
        // is Pro. Only the default surface is compared to find the current one. If neither
        // matches, FindIndex gives -1 and Max turns it into Casual, but the physics stay unchanged
        // until the player chooses.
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

    /// <summary>Faster and harder to control.</summary>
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
