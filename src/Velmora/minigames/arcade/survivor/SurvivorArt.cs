/*
 * Supplies the looks of hero, hazards, points and sky. The preset lists hold keys, and each key
 * must match the name of a template method, which builds the node for it. Small components then
 * fit the built art to its surroundings: they look for a Body or an ArcadeSurvivorHero among the
 * parents, or switch between sprites. A background preset also names the trail that goes with it.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Keeps art upright while its body turns, and mirrors it in the direction of flight.</summary>
public sealed class ArcadeSurvivorSpriteController : Component
{
    /// <summary>
    /// Stays null if no parent has a Body. The art is then neither turned nor mirrored.
    /// </summary>
    private Body? _drivingRigidBody;

    protected override void OnStart() => _drivingRigidBody = Node.FindParent<Body>();

    protected override void OnLate()
    {
        if (Node.Parent is not { } parent || _drivingRigidBody == null)
            return;
        // Cancels the turn of the body: at 30 degrees the art gets -30 and so stands at 0,
        // provided that no node between them is turned.
        Node.Angle = -_drivingRigidBody.Node.Angle;
        var speed = _drivingRigidBody.Velocity.X;
        // The product is negative when speed and scale have opposite signs. A speed of 120 with a
        // scale of -1 flips the scale to 1, while a speed of 0 keeps the last direction.
        if (speed * Node.Scale.X < 0)
            Node.Scale = new(-Node.Scale.X, Node.Scale.Y);
    }
}

/// <summary>Shows the reticle only when the hero wears the art.</summary>
public sealed class ArcadeSurvivorCustomAssetAdjuster : Component
{
    /// <summary>
    /// Must be set before OnStart, as Rocket does.
    /// </summary>
    internal Node _reticle = null!;

    /// <summary>
    /// Decided once at the start, so art that is moved to another parent later keeps its state.
    /// </summary>
    protected override void OnStart() => _reticle.On = Node.FindParent<ArcadeSurvivorHero>() != null;
}

/// <summary>Art with several looks.</summary>
public sealed class SpriteChoice : Component
{
    /// <summary>
    /// Full sprite keys, including the folder. Choose needs at least one.
    /// </summary>
    internal string[] Looks { get; set; } = [];

    /// <summary>
    /// The remainder lets callers simply count on: with five looks, number 7 gives look 2. The
    /// number must not be negative, since the index would be too.
    /// </summary>
    public void Choose(int number) => Node.Get<SpritePicture>()!.Key = Looks[number % Looks.Length];

    // Load all looks now, so that none is read during play.
    protected override void OnCreate() => _ = Sprites.Warm(Looks);
}

/// <summary>The trail behind the hero.</summary>
public sealed class AdvancedTrailFx : ConfigurableMinigameAsset
{
    private Trail[] _trailRenderers = [];

    /// <summary>
    /// The width is read when the trail is shown, so a box that was resized before then gives a
    /// wider or narrower trail.
    /// </summary>
    protected override void OnShow()
    {
        foreach (var trail in _trailRenderers)
            trail.StartWidth = Node.Box.Height;
    }

    /// <summary>
    /// The names of the three trail templates are repeated as plain text in Backgrounds, so both
    /// places must change together.
    /// </summary>
    [Template("Trail_CyanPurple_Fade")]
    private static Node BuildCyan() => Build(Look.Sky, "#8DA8FF", "#B08CF5", Look.Violet);

    [Template("Trail_GoldCoral_Fade")]
    private static Node BuildGold() => Build(Look.Gold, "#FF9F45", Look.Coral, "#FF9AC8");

    [Template("Trail_MintSky_Fade")]
    private static Node BuildMint() => Build("#8EE05A", Look.Mint, Look.Sky, "#8DA8FF");

    /// <summary>
    /// The band fades from the first colour to the last, while the stars use the whole list. At
    /// least one colour is needed.
    /// </summary>
    private static Node Build(params Rgba[] colors)
    {
        var node = new Node("Trail");
        node.Box.Size = new(40);
        var fx = node.Add<AdvancedTrailFx>();
        var band = node.Add<Trail>();
        (band.Life, band.StartColor, band.EndColor) = (0.45f, colors[0].WithAlpha(0.4f), colors[^1].WithAlpha(0));
        fx._trailRenderers = [band];
        // The rate is a fraction of a star per unit: 1 / 26 means one star in 26 units.
        var stars = new Node("Stars", node).Add<Emitter>();
        (stars.PerUnit, stars.Life, stars.Size, stars.Growth) = (1 / 26f, new(0.5f, 0.9f), new(22, 40), 0.3f);
        (stars.Spread, stars.Colors, stars.Sprite) = (16, colors, Sprites.Get("survivor/trail-star"));
        return node;
    }
}

/// <summary>Looks that come with the game.</summary>
internal static class SurvivorArt
{
    /// <summary>
    /// Each suffix completes the name of a template below: "_Coral" gives "AS_Hero_SpaceCat_Coral".
    /// A new colour needs both a suffix here and a template.
    /// </summary>
    public static readonly IReadOnlyList<ArcadeSurvivorHeroPreset> Heroes =
    [
        .. new[] { "", "_Coral", "_Mint", "_Sky", "_Violet", "_Pink" }.Select(color =>
            Preset<ArcadeSurvivorHeroPreset>("AS_Hero_SpaceCat" + color)
        ),
    ];

    public static readonly IReadOnlyList<ArcadeSurvivorHazardPreset> Hazards =
    [
        .. new[] { "UFO", "Ghost", "Cup", "Parade" }.Select(name => Preset<ArcadeSurvivorHazardPreset>("AS_Hazard_" + name)),
    ];

    public static readonly IReadOnlyList<ArcadeSurvivorPointsPickupPreset> Points =
    [
        .. new[] { "LightningBolt", "Star", "Ticket" }.Select(name => Preset<ArcadeSurvivorPointsPickupPreset>("AS_Points_" + name)),
    ];

    public static readonly IReadOnlyList<ArcadeSurvivorBackgroundPreset> Backgrounds =
    [
        Ground("AS_Background_BlueStars_1", "Trail_CyanPurple_Fade"),
        Ground("AS_Background_RoseStars_1", "Trail_GoldCoral_Fade"),
        Ground("AS_Background_GreenStars_1", "Trail_MintSky_Fade"),
        Ground("AS_Background_Candy", "Trail_GoldCoral_Fade"),
    ];

    /// <summary>The player's own picture as the sky, cut to the shape of the screen.</summary>
    public static ConfigurableMinigameAssetInfo OwnSky =>
        new()
        {
            key = OwnSkyKey,
            configJson = ConfigurableMinigameAssetManager.GetConfigJson(
                new AdvancedPlayerImageConfig { overrideAspectRatio = true, aspectRatio = Look.Width / Look.Height }
            ),
        };

    /// <summary>
    /// A constant, because the template attribute below accepts nothing else. OwnSky uses the same
    /// key, which ties the two together.
    /// </summary>
    private const string OwnSkyKey = "AS_Background_Photo";

    /// <summary>
    /// The art key equals the preset's key. The options panel relies on the art key to find the
    /// preset in use.
    /// </summary>
    private static T Preset<T>(string key)
        where T : ConfigurableMinigameAssetPreset, IArtInfoContainer, new() =>
        new()
        {
            name = key,
            key = key,
            ArtAssetInfo = new() { key = key },
        };

    /// <summary>
    /// Makes a preset, unlike the overload with one parameter, which builds the node. The trail is
    /// stored in the background's config, so choosing a sky chooses its trail as well.
    /// </summary>
    private static ArcadeSurvivorBackgroundPreset Ground(string key, string trail)
    {
        var preset = Preset<ArcadeSurvivorBackgroundPreset>(key);
        preset.config._advancedTrailFxInfo = new() { key = trail };
        return preset;
    }

    // ---- templates

    [Template("AS_Hero_SpaceCat")]
    private static Node BuildSpaceCat() => Rocket(Look.Gold);

    [Template("AS_Hero_SpaceCat_Coral")]
    private static Node BuildCoralCat() => Rocket(Look.Coral);

    [Template("AS_Hero_SpaceCat_Mint")]
    private static Node BuildMintCat() => Rocket(Look.Mint);

    [Template("AS_Hero_SpaceCat_Sky")]
    private static Node BuildSkyCat() => Rocket(Look.Sky);

    [Template("AS_Hero_SpaceCat_Violet")]
    private static Node BuildVioletCat() => Rocket("#9C8CFF");

    [Template("AS_Hero_SpaceCat_Pink")]
    private static Node BuildPinkCat() => Rocket("#FF9AC8");

    [Template("AS_Hazard_UFO")]
    private static Node BuildUfo() => Hazard("saucer-coral", "saucer-violet", "saucer-gold", "saucer-mint", "saucer-night");

    [Template("AS_Hazard_Ghost")]
    private static Node BuildGhost() => Hazard("ghost-cream", "ghost-mint");

    [Template("AS_Hazard_Cup")]
    private static Node BuildCup() => Hazard("cup-sky", "cup-pink");

    /// <summary>
    /// Kinds alternate as cup, ghost, saucer, so hazards with consecutive numbers differ in kind
    /// and not just in colour.
    /// </summary>
    [Template("AS_Hazard_Parade")]
    private static Node BuildParade() => Hazard("cup-pink", "ghost-mint", "saucer-coral", "cup-sky", "ghost-cream", "saucer-violet");

    [Template("AS_Points_LightningBolt")]
    private static Node BuildBolt() => PictureAsset.New("survivor/points-bolt");

    [Template("AS_Points_Star")]
    private static Node BuildStar() => PictureAsset.New("survivor/points-star");

    [Template("AS_Points_Ticket")]
    private static Node BuildTicket() => PictureAsset.New("survivor/points-ticket");

    [Template("AS_Background_BlueStars_1")]
    private static Node BuildBlue() => Ground("survivor/blue-stars");

    [Template("AS_Background_RoseStars_1")]
    private static Node BuildRose() => Ground("survivor/rose-stars");

    [Template("AS_Background_GreenStars_1")]
    private static Node BuildGreen() => Ground("survivor/green-stars");

    [Template("AS_Background_Candy")]
    private static Node BuildCandy() => Ground("backgrounds/candy");

    /// <summary>
    /// The outline is the full rectangle, so no corner of the picture is cut off. The proportions
    /// come from the config that OwnSky supplies.
    /// </summary>
    [Template(OwnSkyKey)]
    private static Node BuildOwnSky() =>
        AdvancedPlayerImageMinigameAsset.Build(
            static (width, height) =>
            {
                // Detach hands the path over, so it outlives the builder that is disposed here.
                using var all = new SkiaSharp.SKPathBuilder();
                all.AddRect(new(0, 0, width, height));
                return all.Detach();
            },
            null
        );

    /// <summary>
    /// The first look is shown until Choose is called, so at least one name is required.
    /// </summary>
    private static Node Hazard(params string[] looks)
    {
        var node = PictureAsset.New("survivor/" + looks[0]);
        node.Add<SpriteChoice>().Looks = [.. looks.Select(look => "survivor/" + look)];
        return node;
    }

    private static Node Ground(string sprite)
    {
        var node = PictureAsset.New(sprite);
        node.Get<PictureAsset>()!.Picture.Cover = true;
        return node;
    }

    /// <summary>
    /// The six hero templates share this method and differ in the tint alone, so a change to the
    /// layout here reaches all of them.
    /// </summary>
    private static Node Rocket(Rgba color)
    {
        var node = PictureAsset.New("survivor/hero-body", "survivor/hero");
        node.Get<PictureAsset>()!.Picture.Color = color;
        // The art faces right, so its rear is near the left edge. On art 200 units wide and high,
        // this strip is 12 wide and 36 high. Index 0 makes it the first child.
        var rear = new Node("Rear", node) { Index = 0 };
        (rear.Box.AnchorMin, rear.Box.AnchorMax) = (new(0.04f, 0.41f), new(0.1f, 0.59f));
        rear.Box.InsetMin = rear.Box.InsetMax = Vector2.Zero;
        rear.Add<TrailLocator>();
        // In front of the hero, where hazards are aimed at first.
        var reticle = new Node("Reticle", node) { On = false };
        (reticle.Box.AnchorMin, reticle.Box.AnchorMax) = (new(1.14f, 0.36f), new(1.42f, 0.64f));
        // Anchors above 1 lie beyond the right edge. On art 200 units wide, the reticle reaches
        // from 28 to 84 units ahead of it.
        reticle.Box.InsetMin = reticle.Box.InsetMax = Vector2.Zero;
        (reticle.Add<SpritePicture>().Key, reticle.Get<SpritePicture>()!.Hits) = ("survivor/reticle", false);
        // The reticle is built switched off, and the adjuster turns it on at the start if a hero
        // is among the parents.
        node.Add<ArcadeSurvivorCustomAssetAdjuster>()._reticle = reticle;
        return node;
    }
}
