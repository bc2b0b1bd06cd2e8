using Newtonsoft.Json;

namespace Velmora;

public sealed partial class MG_DownhillSkiing
{
    /// <summary>Effect of an item on the skier. With None the skier crashes.</summary>
    public enum StatusEffect
    {
        None,
        Slow,
        Boost,
        Points,
    }

    /// <summary>Settings of a slope: its items, its finish, its skier and its points.</summary>
    public sealed class DownhillSkiingConfig : BaseGameConfig
    {
        public const int MaxMoving = 100;
        public const float Longest = 200_000;

        private const int MaxLives = 5,
            ShortestLeg = 2000;
        private const float Shortest = 3000,
            SlowestTop = 600,
            FastestTop = 6000,
            SlowestTurn = 100,
            ShortestSlide = 1000;

        /// <summary>Items in drawing order.</summary>
        public List<ConfigurableMinigameAssetInfo> levelAssets = [];

        public CarRacingBackground.CarRacingBackgroundConfig backgroundConfig = new() { spriteKey = "DHSkiing_BGTex_Tiled_Snow" };

        public string finishLineConfigJson = """{"autoPosition":true,"position":-30800.0,"horizontal":false}""";

        // Replace the whole object: a stored skier without settings would otherwise get the default colours.
        [JsonProperty(ObjectCreationHandling = ObjectCreationHandling.Replace)]
        public ConfigurableMinigameAssetInfo heroConfig = DownhillSkiingHero.Stock;

        /// <summary>Checkpoint that the editor places. In play, checkpoints are part of the level assets.</summary>
        [JsonProperty(ObjectCreationHandling = ObjectCreationHandling.Replace)]
        public ConfigurableMinigameAssetInfo checkPointConfig = new()
        {
            key = DownhillSkiingTrackItem.CheckpointKey,
            configJson = """{"size":{"x":256.0,"y":301.0}}""",
        };

        public int totalLives = 3;
        public ModSound gameEndedModSound = new("LOTUS_FLUTE_Whistle_Down_01_mono");
        public ModSound gameCompletedModSound = new("MUSIC_EFFECT_Solo_Warm_Synth_Positive_15_stereo");

        /// <summary>A sound key like the others, not a path.</summary>
        public ModSound bonusPointsGivenModSound = new("Assets/Audio/Sound Effects/magicSpin.aiff");

        /// <summary>Points for each life that is left at the end.</summary>
        public int remainingLivesPoints = 1000;

        /// <summary>Points for a leg at top speed.</summary>
        public int pointsPerCheckpoint = 5000;

        public int straightSlideBonus = 1000;

        /// <summary>A leg earns the fewest points when it takes this many times as long as at top speed.</summary>
        public float checkpointTimeMultiplier = 3;

        /// <summary>Distance straight ahead at top speed that earns the bonus.</summary>
        public float superSlideDistance = 5690;

        public int checkPointLength = 10000;
        public string checkpointPromptText = "Checkpoint";
        public string straightSlidePromptText = "Super Slide";
        public string defaultTextPromptColor = "0DD8B7";
        public string bonusPointsTextPromptColor = "FFB600";

        public override void Clamp()
        {
            LevelLimits.Cut(levelAssets, LevelLimits.SlopeThings);
            // Each moving item checks all others, so their number is limited.
            var moving = 0;
            levelAssets.RemoveAll(thing => DownhillSkiingTrackItem.Moves(thing.key) && ++moving > MaxMoving);
            totalLives = Math.Clamp(totalLives, 1, MaxLives);
            checkPointLength = Math.Max(ShortestLeg, checkPointLength);
            // The editor places up to 100 of these, so only checkpoints that do not overlap are allowed.
            if (
                checkPointConfig.key != DownhillSkiingTrackItem.CheckpointKey
                || !(
                    ConfigurableMinigameAssetManager
                        .ReadConfigJson<DownhillSkiingTrackItem.SkiingItemConfig>(checkPointConfig.configJson)
                        ?.size.Length() <= ShortestLeg
                )
            )
            {
                checkPointConfig = new DownhillSkiingConfig().checkPointConfig;
            }
            superSlideDistance = MathF.Max(ShortestSlide, superSlideDistance);
            remainingLivesPoints = Math.Clamp(remainingLivesPoints, 0, LevelLimits.Points);
            pointsPerCheckpoint = Math.Clamp(pointsPerCheckpoint, 0, LevelLimits.Points);
            straightSlideBonus = Math.Clamp(straightSlideBonus, 0, LevelLimits.Points);
            if (
                ConfigurableMinigameAssetManager.ReadConfigJson<FinishLineConfig>(finishLineConfigJson) is not { horizontal: false } line
                || !(line.position is <= -Shortest and >= -Longest)
            )
            {
                finishLineConfigJson = new DownhillSkiingConfig().finishLineConfigJson;
            }

            // A skier with other values could come to a stop.
            if (
                ConfigurableMinigameAssetManager.ReadConfigJson<DownhillSkiingHeroConfig>(heroConfig.configJson)
                is not {
                    maxTopSpeed: >= SlowestTop and <= FastestTop,
                    minTopSpeed: >= SlowestTurn,
                    minAcceleration: >= SlowestTop,
                    maxAcceleration: >= SlowestTop,
                    brakeFactor: >= 0,
                }
            )
            {
                heroConfig = DownhillSkiingHero.Stock;
            }
        }
    }
}
