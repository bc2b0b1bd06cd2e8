using Newtonsoft.Json;

namespace Velmora;

public sealed partial class MG_brickBreaker
{
    /// <summary>Settings of a game and its level.</summary>
    public sealed class BrickBreakerConfig : BaseGameConfig
    {
        private const int MaxLives = 10;

        /// <summary>Bricks and decorations in drawing order.</summary>
        public List<ConfigurableMinigameAssetInfo> levelAssets = [];

        /// <summary>Force that launches a ball.</summary>
        public float ballSpeed = 70000;
        public int totalLives = 3;

        /// <summary>Percentage of plain bricks that drop a power. Always stored, because 0 turns them off.</summary>
        [JsonProperty(DefaultValueHandling = DefaultValueHandling.Include)]
        public float randomPowerPercent = 30;

        /// <summary>Divides the chance after a drop. The same share returns with each miss.</summary>
        public float streakReturnAdjust = 2;

        public BrickBreakerPaddleConfig paddleConfig = new();
        public BrickBreakerBallConfig ballConfig = new();
        public BrickBreakerBackground.BrickBreakerBackgroundConfig backgroundConfig = new();
        public ModSound lifeLostSound = new("SFX_LoseBall_01");
        public ModSound levelCompletedSound = new("SFX_CompleteLevel_Positive_01");
        public ModSound outOfLivesSound = new("SFX_CompleteLevel_Positive_01");
        public ModSound directionalMovementSound = new("SFX_DirectionalMovement_01");

        /// <summary>Converts the settings of older games, which stored option numbers instead of values.</summary>
        public void ConvertOldValues()
        {
            ballSpeed = ballSpeed switch
            {
                0.5f => 50000,
                1 => 70000,
                2 => 100000,
                var speed => speed,
            };
            randomPowerPercent = randomPowerPercent switch
            {
                50 => 30,
                25 => 15,
                var percent => percent,
            };
        }

        /// <summary>Limits the values of another player's level, so that it can be won and lost.</summary>
        public override void Clamp()
        {
            ConvertOldValues();
            LevelLimits.Cut(levelAssets, LevelLimits.Bricks);
            // Replace a large ball config, because each ball multiplier stores and reads a copy of it.
            if (Json.Write(ballConfig).Length > LevelLimits.Text / 2)
                ballConfig = new();
            ballSpeed = Within(ballSpeed, 20_000, 200_000, 70_000);
            totalLives = Math.Clamp(totalLives, 1, MaxLives);
            randomPowerPercent = Within(randomPowerPercent, 0, 100, 0);
            streakReturnAdjust = Within(streakReturnAdjust, 1, 100, 2);
            paddleConfig.paddleWidth = Within(paddleConfig.paddleWidth, 0, 400, 110);
            paddleConfig.paddleHeight = Within(paddleConfig.paddleHeight, 20, 80, 44);
        }

        private static float Within(float value, float min, float max, float otherwise) =>
            float.IsNaN(value) ? otherwise : Math.Clamp(value, min, max);
    }
}

public sealed class BrickBreakerPaddleConfig : MinigameAssetConfig, IArtInfoContainer
{
    public ConfigurableMinigameAssetInfo? artAssetInfo = new() { key = "BB_Paddle_Flat" };

    /// <summary>Width of the middle part, which stretches. The ends are added to it.</summary>
    public float paddleWidth = 50;
    public float paddleHeight = 44;
    public ModSound laserSound = new("SFX_LaserShoot_01");

    [JsonIgnore]
    public ConfigurableMinigameAssetInfo? ArtAssetInfo
    {
        get => artAssetInfo;
        set => artAssetInfo = value;
    }
}

public sealed class BrickBreakerBallConfig : MinigameAssetConfig, IArtInfoContainer
{
    public ConfigurableMinigameAssetInfo? artAssetInfo = new() { key = "BB_Ball_Flat", configJson = """{"tintColors":["#76ECD5"]}""" };
    public bool flipX;
    public bool flipY;

    [JsonIgnore]
    public ConfigurableMinigameAssetInfo? ArtAssetInfo
    {
        get => artAssetInfo;
        set => artAssetInfo = value;
    }
}

public sealed class BrickPreset : ConfigurableMinigameAssetPreset<BrickObjectConfig>
{
    /// <summary>Favourite bricks also come with games of other players.</summary>
    public override void SetAssetConfigJson(string configJson)
    {
        base.SetAssetConfigJson(configJson);
        config.KeepToCells();
    }
}

public sealed class BrickBreakerPaddlePreset : ConfigurableMinigameAssetPreset<BrickBreakerPaddleConfig>;

public sealed class BrickBreakerBallPreset : ConfigurableMinigameAssetPreset<BrickBreakerBallConfig>;

public sealed class BrickBreakerBackgroundPreset : ConfigurableMinigameAssetPreset<BrickBreakerBackground.BrickBreakerBackgroundConfig>;
