using System.Numerics;
using Newtonsoft.Json;

namespace Velmora;

/// <summary>How the car drives on one kind of ground.</summary>
public sealed record CarRacingSurface
{
    /// <summary>Units a second from which the engine no longer pushes.</summary>
    public float maxSpeed = 2000;

    /// <summary>Share of the sideways speed that is left after each step.</summary>
    public float skidMultiplier = 0.93f;

    /// <summary>Degrees a second.</summary>
    public float turnSpeed = 200;

    public float engineForce = 3000;

    /// <summary>Seconds to full throttle.</summary>
    public float accelerationTime = 2;

    /// <summary>Levels come from other players: on every ground the car gets on and can be steered.</summary>
    public void Clamp()
    {
        maxSpeed = Math.Clamp(maxSpeed, 1000, 6000);
        skidMultiplier = Math.Clamp(skidMultiplier, 0, 1);
        turnSpeed = Math.Clamp(turnSpeed, 60, 720);
        engineForce = Math.Clamp(engineForce, 1500, 20_000);
        accelerationTime = Math.Clamp(accelerationTime, 0, 10);
    }
}

/// <summary>The grounds that the car meets.</summary>
public sealed class CarRacingPhysics
{
    public CarRacingSurface defaultSurface = new()
    {
        maxSpeed = 1500,
        turnSpeed = 180,
        engineForce = 2100,
        accelerationTime = 3,
    };
    public CarRacingSurface slickSurface = new()
    {
        maxSpeed = 1125,
        skidMultiplier = 0.98f,
        engineForce = 1500,
        accelerationTime = 3,
    };
    public CarRacingSurface boostSurface = new()
    {
        maxSpeed = 2500,
        skidMultiplier = 0.92f,
        turnSpeed = 220,
        accelerationTime = 0.1f,
    };
}

/// <summary>How a car looks and sounds.</summary>
public sealed class CarRacingHeroConfig : MinigameAssetConfig
{
    public Rgba[] tintColors = [Rgba.White, Rgba.White];
    public ModSound engineSound = new("SFX_engine-running");
    public ModSound driftSound = new("SFX_Tire_Screeching");
    public ModSound crashSound = new("SFX_Impact_Punch_03");
    public ModSound oilSlickSound = new("SFX_Footsteps_Water_07");
    public ModSound boostSound = new("SFX_Spell_Air_Buff");
}

/// <summary>The hull of a car in shares of its side, for when it drives up or down the screen and for when it drives across.</summary>
public sealed record ColliderSize(
    Vector2 verticalColliderSize,
    Vector2 verticalColliderOffset,
    Vector2 horizontalColliderSize,
    Vector2 horizontalColliderOffset
);

public sealed partial class MG_CarRacing
{
    /// <summary>What players may change without the editor.</summary>
    public interface IModData : IGameOptions
    {
        int lapCount { get; set; }
        ConfigurableMinigameAssetInfo heroInfo { get; set; }
        Racetrack.RacetrackConfig trackConfig { get; set; }
        CarRacingBackground.CarRacingBackgroundConfig backgroundConfig { get; set; }
    }

    /// <summary>A whole race: the track, what lies on it and beside it, and the car.</summary>
    public sealed class CarRacingConfig : BaseGameConfig, IModData
    {
        public const int MaxLaps = 5;

        /// <summary>In the order in which they are drawn.</summary>
        public List<ConfigurableMinigameAssetInfo> levelAssets = [];

        public CarRacingPhysics physicsConfig = new();
        public ModSound greatLapSound = new("SFX_Echo_Musical_BonusPointsScale_01");
        public ModSound perfectLapSound = new("SFX_Echo_Musical_BonusPointsScale_02");
        public ModSound raceCompleteSound = new("SFX_Get_Coin_Musical");

        public Racetrack.RacetrackConfig trackConfig { get; set; } = new();

        // Another car does not wear the colours of this one.
        [JsonProperty(ObjectCreationHandling = ObjectCreationHandling.Replace)]
        public ConfigurableMinigameAssetInfo heroInfo { get; set; } = CarRacingHero.Stock;

        public CarRacingBackground.CarRacingBackgroundConfig backgroundConfig { get; set; } = new();

        /// <summary>Only loops are driven more than once.</summary>
        public int lapCount { get; set; } = 3;

        public override void Clamp()
        {
            LevelLimits.Cut(levelAssets, LevelLimits.RaceThings);
            LevelLimits.Cut(trackConfig.trackNodes, LevelLimits.RaceTrack);
            // The road to a piece beyond the end of the world would never be drawn to its end.
            trackConfig.trackNodes.RemoveAll(piece => !(piece.position.Length() <= LevelLimits.Farthest));
            trackConfig.CutAtGap();
            lapCount = Math.Clamp(lapCount, 1, MaxLaps);
            // A road that this build does not know would leave nothing to play.
            if (!Templates.Has(RacetrackTile.VisualKey(trackConfig.trackType, RacetrackTile.TileType.Straight)))
                trackConfig.trackType = Racetrack.StockType;
            physicsConfig.defaultSurface.Clamp();
            physicsConfig.slickSurface.Clamp();
            physicsConfig.boostSurface.Clamp();
        }
    }
}

public sealed class CarRacingBackgroundPreset : ConfigurableMinigameAssetPreset<CarRacingBackground.CarRacingBackgroundConfig>;

public sealed class CarRacingTrackPreset : ConfigurableMinigameAssetPreset<Racetrack.RacetrackConfig>;

public sealed class HeroPreset : ConfigurableMinigameAssetPreset<CarRacingHeroConfig>;

public sealed class ObstaclePreset : ConfigurableMinigameAssetPreset<TrackItem.TrackItemConfig>;
