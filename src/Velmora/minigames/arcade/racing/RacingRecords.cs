using System.Numerics;
using Newtonsoft.Json;

namespace Velmora;

/// <summary>Settings for driving on one kind of surface.</summary>
public sealed record CarRacingSurface
{
    /// <summary>Units per second. The engine does not push beyond this speed.</summary>
    public float maxSpeed = 2000;

    /// <summary>Share of the sideways speed that is left after each step.</summary>
    public float skidMultiplier = 0.93f;

    /// <summary>Degrees per second.</summary>
    public float turnSpeed = 200;

    public float engineForce = 3000;

    /// <summary>Seconds to full throttle.</summary>
    public float accelerationTime = 2;

    /// <summary>Limits the values of another player's level, so that the car can drive and steer on every surface.</summary>
    public void Clamp()
    {
        maxSpeed = Math.Clamp(maxSpeed, 1000, 6000);
        skidMultiplier = Math.Clamp(skidMultiplier, 0, 1);
        turnSpeed = Math.Clamp(turnSpeed, 60, 720);
        engineForce = Math.Clamp(engineForce, 1500, 20_000);
        accelerationTime = Math.Clamp(accelerationTime, 0, 10);
    }
}

/// <summary>Surfaces of a race.</summary>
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

/// <summary>Colours and sounds of a car.</summary>
public sealed class CarRacingHeroConfig : MinigameAssetConfig
{
    public Rgba[] tintColors = [Rgba.White, Rgba.White];
    public ModSound engineSound = new("SFX_engine-running");
    public ModSound driftSound = new("SFX_Tire_Screeching");
    public ModSound crashSound = new("SFX_Impact_Punch_03");
    public ModSound oilSlickSound = new("SFX_Footsteps_Water_07");
    public ModSound boostSound = new("SFX_Spell_Air_Buff");
}

/// <summary>Collider of a car as shares of its side: for driving up or down the screen, and for driving across it.</summary>
public sealed record ColliderSize(
    Vector2 verticalColliderSize,
    Vector2 verticalColliderOffset,
    Vector2 horizontalColliderSize,
    Vector2 horizontalColliderOffset
);

public sealed partial class MG_CarRacing
{
    /// <summary>Options that players may change without the editor.</summary>
    public interface IModData : IGameOptions
    {
        int lapCount { get; set; }
        ConfigurableMinigameAssetInfo heroInfo { get; set; }
        Racetrack.RacetrackConfig trackConfig { get; set; }
        CarRacingBackground.CarRacingBackgroundConfig backgroundConfig { get; set; }
    }

    /// <summary>Settings of a race: the track, the items, the decorations and the car.</summary>
    public sealed class CarRacingConfig : BaseGameConfig, IModData
    {
        public const int MaxLaps = 5;

        /// <summary>Items and decorations in drawing order.</summary>
        public List<ConfigurableMinigameAssetInfo> levelAssets = [];

        public CarRacingPhysics physicsConfig = new();
        public ModSound greatLapSound = new("SFX_Echo_Musical_BonusPointsScale_01");
        public ModSound perfectLapSound = new("SFX_Echo_Musical_BonusPointsScale_02");
        public ModSound raceCompleteSound = new("SFX_Get_Coin_Musical");

        public Racetrack.RacetrackConfig trackConfig { get; set; } = new();

        // Replace the whole object: a stored car without settings would otherwise get the default colours.
        [JsonProperty(ObjectCreationHandling = ObjectCreationHandling.Replace)]
        public ConfigurableMinigameAssetInfo heroInfo { get; set; } = CarRacingHero.Stock;

        public CarRacingBackground.CarRacingBackgroundConfig backgroundConfig { get; set; } = new();

        /// <summary>Open tracks always have one lap.</summary>
        public int lapCount { get; set; } = 3;

        public override void Clamp()
        {
            LevelLimits.Cut(levelAssets, LevelLimits.RaceThings);
            LevelLimits.Cut(trackConfig.trackNodes, LevelLimits.RaceTrack);
            // Remove distant nodes. The road to them would take for ever to draw.
            trackConfig.trackNodes.RemoveAll(piece => !(piece.position.Length() <= LevelLimits.Farthest));
            trackConfig.CutAtGap();
            lapCount = Math.Clamp(lapCount, 1, MaxLaps);
            // Use the stock road if this version does not have the stored one.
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
