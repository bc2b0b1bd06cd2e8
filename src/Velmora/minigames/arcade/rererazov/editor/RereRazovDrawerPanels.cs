/*
 * Fills the drawer tabs of the squid course editor. The item, saved and scenery tabs only hand
 * preset lists to their base classes. The squid and water tabs receive the current value through
 * Setup and report a choice through an event or a callback, so they never touch the scene
 * themselves. Setup and OnActivate may come in either order: whichever runs when both the value
 * and an open tab are there fills the list. Build has to run before either, because it creates the
 * lists.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Obstacles and treasures.</summary>
[DrawerTab(typeof(RereRazovGameLabPanel), 1, "Items", MaterialIconKind.ShapePlus)]
public sealed class DrawerPanel_RereRazovItems : DrawerPanel_SpawnablePresetList
{
    private static readonly IReadOnlyList<PresetCategory> Categories =
    [
        new("Walls", SquidPresets.Walls),
        new("Swimmers", SquidPresets.Swimmers),
        new("Treasures", SquidPresets.Treasures),
    ];

    protected override IReadOnlyList<PresetCategory> PresetCategories => Categories;
}

[DrawerTab(typeof(RereRazovGameLabPanel), 2, "Saved", MaterialIconKind.Star)]
public sealed class DrawerPanel_RereRazovFavorites : DrawerPanel_Favorites;

/// <summary>Squids to choose from, and the player's own picture.</summary>
[DrawerTab(typeof(RereRazovGameLabPanel), 3, "Squid", MaterialIconKind.Jellyfish)]
public sealed class DrawerPanel_RereRazovHero : DrawerPanel
{
    [Inject]
    private readonly DisplayManager _displayManager = null!;

    private AssetPresetList _heroAssetList = null!;
    private FirstCell _customHeroButton = null!;
    /// <summary>
    /// Null until Setup. The object itself is kept, not a copy, so a change made by the handler
    /// shows the next time the list is filled.
    /// </summary>
    private RereRazovHeroConfig? _heroConfig;

    /// <summary>
    /// Raised for a preset card and for an own picture alike, so the handler does not need to tell
    /// them apart.
    /// </summary>
    public event Action<ConfigurableMinigameAssetInfo>? OnHeroSelected;

    /// <param name="heroConfig">Squid of the level. The handler of OnHeroSelected changes it.</param>
    public void Setup(RereRazovHeroConfig heroConfig)
    {
        _heroConfig = heroConfig;
        // An open tab gets no further OnActivate of its own, so refill it here. A closed one is
        // filled when it opens.
        if (ActiveAndEnabled)
            OnActivate();
    }

    protected override void OnCreate() => _customHeroButton.Click.Clicked += OnClick_CustomHero;

    public override void InitializeToolPanel(GameLabWorkspace workspace)
    {
        SquidPresets.Heroes.ReadIcons();
        base.InitializeToolPanel(workspace);
    }

    protected override void OnActivate()
    {
        if (_heroConfig == null)
            return;
        // The card whose key equals that of the current art is marked. Without art the key is
        // compared with null, and no card is marked.
        _heroAssetList.Offer(
            SquidPresets.Heroes,
            preset => preset.key == _heroConfig.artAssetInfo?.key,
            preset => OnHeroSelected?.Invoke(preset.Info)
        );
        _customHeroButton.Show(_heroAssetList.Layout, true);
    }

    private void OnClick_CustomHero() =>
        _displayManager
            .OpenPopup<GameLabCustomHeroPopup>()
            .Setup(
                null,
                PictureShapes.Presets,
                picture =>
                {
                    // An own picture is none of the cards, so the card marked before must not stay
                    // marked.
                    _heroAssetList.ClearSelections();
                    OnHeroSelected?.Invoke(picture);
                }
            );

    protected internal override void Build()
    {
        _heroAssetList = Node.AddCards(8);
        // The button sits inside the node of the list, so the list has to be built first.
        _customHeroButton = FirstCell.In(_heroAssetList.Node, "Photo");
    }
}

/// <summary>Colours of the water.</summary>
[DrawerTab(typeof(RereRazovGameLabPanel), 4, "Water", MaterialIconKind.Water)]
public sealed class DrawerPanel_RereRazovWater : DrawerPanel
{
    private GradientList _bgGradientList = null!;
    /// <summary>
    /// Last known choice. It is null until Setup, and OnActivate then leaves the list alone.
    /// </summary>
    private Gradient? _water;
    private Action<Gradient>? _onWaterSelected;

    public void Setup(Gradient water, Action<Gradient> onWaterSelected)
    {
        (_water, _onWaterSelected) = (water, onWaterSelected);
        if (ActiveAndEnabled)
            OnActivate();
    }

    protected override void OnActivate()
    {
        if (_water == null)
            return;
        _bgGradientList.Init(
            _water,
            chosen =>
            {
                // Remember the choice, because OnActivate passes _water again when the tab
                // reopens. Otherwise the list would go back to the water given to Setup.
                _water = chosen;
                _onWaterSelected?.Invoke(chosen);
            },
            null
        );
    }

    protected internal override void Build()
    {
        var window = Node.Fill("Waters");
        _bgGradientList = GradientList.On(window, SquidPresets.Waters);
        _bgGradientList.FromBelow = true;
        ((InfiniteGridLayoutGroup)_bgGradientList.Layout).HeightOfFew = DrawerLists.HeightOfFew;
        window.Add<DrawerPull>();
    }
}

/// <summary>Plants for the sea bed, and the decorations of all games.</summary>
[DrawerTab(typeof(RereRazovGameLabPanel), 5, "Scenery", MaterialIconKind.Sprout)]
public sealed class DrawerPanel_RereRazovDecorations : DrawerPanel_Decorations
{
    private IReadOnlyList<PresetCategory>? _categories;

    // The front layer, because the sky would hide things in the back.
    protected override int Layer => 1;
    /// <summary>
    /// Joined on the first read and then kept, with the plants ahead of the shared decorations.
    /// Later changes to the base categories do not show here.
    /// </summary>
    protected override IReadOnlyList<PresetCategory> PresetCategories =>
        _categories ??= [new("Plants", SquidPresets.Plants), .. base.PresetCategories];
}
