using Newtonsoft.Json;

namespace Velmora;

public sealed partial class MG_DownhillSkiing
{
    /// <summary>What a thing on the slope does to the skier. None of the others means a fall.</summary>
    public enum StatusEffect
    {
        None,
        Slow,
        Boost,
        Points,
    }

    /// <summary>A whole slope: what stands on it, where it ends, who goes down and what it is worth.</summary>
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

        /// <summary>In the order in which they are drawn.</summary>
        public List<ConfigurableMinigameAssetInfo> levelAssets = [];

        public CarRacingBackground.CarRacingBackgroundConfig backgroundConfig = new() { spriteKey = "DHSkiing_BGTex_Tiled_Snow" };

        public string finishLineConfigJson = """{"autoPosition":true,"position":-30800.0,"horizontal":false}""";

        // Another skier does not wear the colours of this one.
        [JsonProperty(ObjectCreationHandling = ObjectCreationHandling.Replace)]
        public ConfigurableMinigameAssetInfo heroConfig = DownhillSkiingHero.Stock;

        /// <summary>What the editor places; in play checkpoints are things like all others.</summary>
        [JsonProperty(ObjectCreationHandling = ObjectCreationHandling.Replace)]
        public ConfigurableMinigameAssetInfo checkPointConfig = new()
        {
            key = DownhillSkiingTrackItem.CheckpointKey,
            configJson = """{"size":{"x":256.0,"y":301.0}}""",
        };

        public int totalLives = 3;
        public ModSound gameEndedModSound = new("LOTUS_FLUTE_Whistle_Down_01_mono");
        public ModSound gameCompletedModSound = new("MUSIC_EFFECT_Solo_Warm_Synth_Positive_15_stereo");

        /// <summary>A key like all others, not a path.</summary>
        public ModSound bonusPointsGivenModSound = new("Assets/Audio/Sound Effects/magicSpin.aiff");

        /// <summary>For each life that is left in the end.</summary>
        public int remainingLivesPoints = 1000;

        /// <summary>For a leg at top speed.</summary>
        public int pointsPerCheckpoint = 5000;

        public int straightSlideBonus = 1000;

        /// <summary>A leg that takes this many times as long as at top speed is worth least.</summary>
        public float checkpointTimeMultiplier = 3;

        /// <summary>So far straight ahead at top speed.</summary>
        public float superSlideDistance = 5690;

        public int checkPointLength = 10000;
        public string checkpointPromptText = "Checkpoint";
        public string straightSlidePromptText = "Super Slide";
        public string defaultTextPromptColor = "0DD8B7";
        public string bonusPointsTextPromptColor = "FFB600";

        public override void Clamp()
        {
            LevelLimits.Cut(levelAssets, LevelLimits.SlopeThings);
            // What moves looks out for all the others.
            var moving = 0;
            levelAssets.RemoveAll(thing => DownhillSkiingTrackItem.Moves(thing.key) && ++moving > MaxMoving);
            totalLives = Math.Clamp(totalLives, 1, MaxLives);
            checkPointLength = Math.Max(ShortestLeg, checkPointLength);
            // The editor places a hundred of them: flags that never lie over each other.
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

            // Another one would stand still sooner or later.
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
