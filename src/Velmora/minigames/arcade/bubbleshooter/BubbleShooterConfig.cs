using Newtonsoft.Json;

namespace Velmora;

public sealed partial class MG_BubbleShooter
{
    /// <summary>Options that players may change.</summary>
    public interface IModData : IGameOptions
    {
        ConfigurableMinigameAssetInfo lineAssetInfo { get; set; }
        BubbleShooterShooterConfig shooterConfig { get; set; }
        string bubbleStyle { get; set; }
        CeilingConfig ceilingConfig { get; set; }
        Rgba[] bubbleColors { get; set; }
        BubbleShooterBackground.BubbleShooterBackgroundConfig backgroundConfig { get; set; }
    }

    public sealed class BubbleStyleConfig : MinigameAssetConfig
    {
        public string style = BubbleArt.Stock;
    }

    public sealed class ColorPaletteConfig : MinigameAssetConfig
    {
        public Rgba[] colors = [];
    }

    /// <summary>Settings of a game and its level.</summary>
    public sealed class BubbleShooterConfig : BaseGameConfig, IModData
    {
        public const string KeepColors = "none";

        // Limits for levels of other players. Larger values would make a round load or last for ever, or overflow its score.
        internal const int MaxShots = 300,
            MaxPoints = 10_000,
            MaxColors = 12;

        /// <summary>Bubbles and decorations in the order in which they were placed.</summary>
        public List<ConfigurableMinigameAssetInfo> levelAssets = [];

        public int shotCount = 20;
        public float bubbleWidth = BubbleGrid.Stock.Width;

        /// <summary>Distance between two rows.</summary>
        public float bubbleHeight = BubbleGrid.Stock.Height;

        /// <summary>Row that holds the wall.</summary>
        public int topRow = BubbleGrid.defaultTopRow;

        /// <summary>Percentage of plain bubbles that become powers at the start. Always stored, because 0 turns them off.</summary>
        [JsonProperty(DefaultValueHandling = DefaultValueHandling.Include)]
        public float randomPowerPercent = 15;

        /// <summary>Divides the chance after a power. The same share returns with each miss.</summary>
        public float streakReturnAdjust = 2;

        /// <summary>Palette that colours the wall again in every round.</summary>
        public string colorControl = KeepColors;

        /// <summary>Two or more colours replace the palette.</summary>
        public Rgba[] bubbleColors { get; set; } = [Rgba.White];

        // Replace the stock look as a whole. Otherwise the stored one would be mixed with it.
        [JsonProperty(ObjectCreationHandling = ObjectCreationHandling.Replace)]
        public BubbleShooterBackground.BubbleShooterBackgroundConfig backgroundConfig { get; set; } = new();

        [JsonProperty(ObjectCreationHandling = ObjectCreationHandling.Replace)]
        public ConfigurableMinigameAssetInfo lineAssetInfo { get; set; } = new() { key = BubbleShooterLineAsset.Stock };
        public string bubbleStyle { get; set; } = BubbleArt.Stock;

        public int perBubblePointValue = 10;
        public int perFloatingBubblePointValue = 50;
        public int perFloatingPowerBubblePointValue = 100;

        /// <summary>For each shot that is left at the end.</summary>
        public int perRemainingBubblePointValue = 500;
        public int perPowerPointValue = 250;

        /// <summary>Each group that pops directly after another one earns this much more per bubble.</summary>
        public int pointsComboIncreaser = 10;

        /// <summary>Stored with the level, but not used.</summary>
        public string levelSize = "medium";

        [JsonProperty(ObjectCreationHandling = ObjectCreationHandling.Replace)]
        public BubbleShooterShooterConfig shooterConfig { get; set; } = new();

        [JsonProperty(ObjectCreationHandling = ObjectCreationHandling.Replace)]
        public CeilingConfig ceilingConfig { get; set; } = new();

        public ModSound bubbleShootSound = new("SFX_BubbleShoot");
        public ModSound bubbleHitSound = new("SFX_BubbleHit");
        public ModSound bubbleFallSound = new("SFX_BubbleFall");
        public ModSound bubblePowerCollectSound = new("SFX_BubblePowerCollect");
        public ModSound bubbleBombSound = new("SFX_BubbleBomb");
        public ModSound bubbleNegativeSound = new("SFX_BubbleNegative");
        public ModSound bubbleBurnSound = new("SFX_BubbleBurn");
        public ModSound gameCompleteSound = new("SFX_CompleteLevel_Positive_01");

        [JsonIgnore]
        internal ModSound[] Sounds =>
            [
                bubbleShootSound,
                bubbleHitSound,
                bubbleFallSound,
                bubblePowerCollectSound,
                bubbleBombSound,
                bubbleNegativeSound,
                bubbleBurnSound,
                gameCompleteSound,
            ];

        public override void Clamp()
        {
            shotCount = Math.Clamp(shotCount, 1, MaxShots);
            perBubblePointValue = Math.Clamp(perBubblePointValue, 0, MaxPoints);
            perFloatingBubblePointValue = Math.Clamp(perFloatingBubblePointValue, 0, MaxPoints);
            perFloatingPowerBubblePointValue = Math.Clamp(perFloatingPowerBubblePointValue, 0, MaxPoints);
            perRemainingBubblePointValue = Math.Clamp(perRemainingBubblePointValue, 0, MaxPoints);
            perPowerPointValue = Math.Clamp(perPowerPointValue, 0, MaxPoints);
            pointsComboIncreaser = Math.Clamp(pointsComboIncreaser, 0, MaxPoints);
            // With other sizes, ten bubbles would not fill the width of the screen.
            if (!(bubbleWidth is >= 60 and <= 80))
                bubbleWidth = BubbleGrid.Stock.Width;
            if (!(bubbleHeight is >= 50 and <= 80))
                bubbleHeight = BubbleGrid.Stock.Height;
            topRow = Math.Clamp(topRow, -1000, 1000);
            randomPowerPercent = float.IsNaN(randomPowerPercent) ? 0 : Math.Clamp(randomPowerPercent, 0, 100);
            if (!(streakReturnAdjust >= 1))
                streakReturnAdjust = 1;
            // Limit the colours, because the colouring tries them all for each bubble.
            bubbleColors = [.. (bubbleColors ?? []).Take(MaxColors).Distinct()];
            bubbleStyle ??= BubbleArt.Stock;
            colorControl ??= KeepColors;
            levelAssets ??= [];
            LevelLimits.Cut(levelAssets, LevelLimits.Bubbles);
            backgroundConfig ??= new();
            lineAssetInfo ??= new() { key = BubbleShooterLineAsset.Stock };
            shooterConfig ??= new();
            ceilingConfig ??= new();
        }
    }
}
