/*
 * Shows a tilted car on three tiles of road over a tiled ground. Build creates the nodes and hands
 * the background, the car slot and the road pictures to the component, so it must run before
 * ProcessConfig. ProcessConfig then loads the three parts side by side. ShowHero and ShowTrack
 * remember their last request, so that a change of one option does not reload the others.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Preview of the options: a car on a piece of road.</summary>
public sealed class ModPreview_CarRacing : ConfigurableMinigameAsset<ModPreview_CarRacing.Config>
{
    public sealed class Config : MinigameAssetConfig, MG_CarRacing.IModData
    {
        public int lapCount { get; set; }
        public ConfigurableMinigameAssetInfo heroInfo { get; set; } = null!;
        public Racetrack.RacetrackConfig trackConfig { get; set; } = null!;
        public CarRacingBackground.CarRacingBackgroundConfig backgroundConfig { get; set; } = null!;
    }

    private const float Width = 700,
        Height = 560,
        GroundTile = 270,
        Tilt = -24;

    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    private CarRacingBackground _background = null!;
    private AssetSlot _heroParent = null!;
    private SpritePicture[] _trackTileSprites = [];
    private ConfigurableMinigameAssetInfo? _currentHeroInfo;
    private string? _currentTrackType;

    public override Node LiveIconTexture => Node;

    /// <summary>
    /// Missing parts are allowed. Without a hero or track type the present picture stays, and
    /// without a background config a default one is used. The base method runs after all three
    /// parts have finished.
    /// </summary>
    public override async Task ProcessConfig()
    {
        await Task.WhenAll(
            ShowHero(config!.heroInfo),
            ShowTrack(config.trackConfig?.trackType),
            _background.Setup(config.backgroundConfig ?? new())
        );
        await base.ProcessConfig();
    }

    private async Task ShowHero(ConfigurableMinigameAssetInfo? info)
    {
        if (info == null || info.EqualsKeyAndInfo(_currentHeroInfo))
            return;
        // Stored before the load, so that a second call with the same car does not create it again
        // while the first is still waiting.
        _currentHeroInfo = info;
        await _heroParent.Show(place =>
            _assetManager
                .Create(info, place)
                .StretchToFillParent()
                .OnPreSetup(static car => car.assetContext = AssetContext.Workspace)
                .Submit()
        );
    }

    private async Task ShowTrack(string? type)
    {
        if (type == null || type == _currentTrackType)
            return;
        // Stored before the load, because the check after it compares with this field. If "Lights"
        // is chosen while "Boards" loads, the call for "Boards" finds "Lights" here and leaves the
        // tiles alone.
        _currentTrackType = type;
        var sprite = await _assetManager.LoadSprite("CR_Track_" + type);
        // Another road may have been chosen while this one loaded.
        if (sprite == null || type != _currentTrackType)
            return;
        foreach (var tile in _trackTileSprites)
            tile.Sprite = sprite;
    }

    [Template("ModPreview_CarRacing")]
    private static Node Build()
    {
        var node = new Node("Preview");
        node.Box.Size = new(Width, Height);
        var preview = node.Add<ModPreview_CarRacing>();
        node.Add<Mask>();
        var ground = CarRacingBackground.Build();
        ground.SetParent(node, Keep.Local);
        ground.Box.Stretch();
        ground.Get<TiledPicture>()!.Tile = GroundTile;
        preview._background = ground.Get<CarRacingBackground>()!;
        preview._background.assetContext = AssetContext.Workspace;
        preview._trackTileSprites = [Tile(1), Tile(0), Tile(-1)];
        var hero = Part("Hero", new(0.5f, 0.5f), new(0.4f, 0.5f));
        hero.Angle = Tilt;
        preview._heroParent = hero.Add<AssetSlot>();
        return node;

        SpritePicture Tile(int i)
        {
            var (sin, cos) = MathF.SinCos(Tilt * MathF.PI / 180);
            // Use relative sizes, because the preview may have any size.
            const float length = 0.8f,
                across = length * Height / Width;
            // Moves the tile along the tilted road by its own length, so that the ends meet. At
            // 700 by 560, tile 1 lies about 182 to the right and 409 down from the middle, which
            // is a distance of 448, or 0.8 of the height. The factor across turns that length into
            // a share of the width: 0.8 * 560 / 700 = 0.64.
            var tile = Part("Road", new(0.5f - sin * i * across, 0.5f + cos * i * length), new(0.64f * across, length));
            tile.Angle = Tilt;
            var picture = tile.Add<SpritePicture>();
            picture.Hits = false;
            return picture;
        }

        Node Part(string name, Vector2 middle, Vector2 size)
        {
            var part = node.Fill(name);
            (part.Box.AnchorMin, part.Box.AnchorMax) = (middle - size / 2, middle + size / 2);
            // With no insets, the anchors alone give the rectangle, so the part scales with the
            // preview.
            part.Box.InsetMin = part.Box.InsetMax = Vector2.Zero;
            return part;
        }
    }
}
