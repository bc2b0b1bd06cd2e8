using Newtonsoft.Json;

namespace Velmora;

public sealed partial class MG_BubbleShooter
{
    /// <summary>What players may change.</summary>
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

    /// <summary>A whole game: its settings and its level.</summary>
    public sealed class BubbleShooterConfig : BaseGameConfig, IModData
    {
        public const string KeepColors = "none";

        // Levels come from other players. Beyond these a round would take for ever to load or to end, or its score would overflow.
        internal const int MaxShots = 300,
            MaxPoints = 10_000,
            MaxColors = 12;

        /// <summary>Bubbles and scenery in the order in which they were placed.</summary>
        public List<ConfigurableMinigameAssetInfo> levelAssets = [];

        public int shotCount = 20;
        public float bubbleWidth = BubbleGrid.Stock.Width;

        /// <summary>From row to row.</summary>
        public float bubbleHeight = BubbleGrid.Stock.Height;

        /// <summary>The row that holds the wall.</summary>
        public int topRow = BubbleGrid.defaultTopRow;

        /// <summary>
        /// The chance that a plain bubble becomes a power when the level begins. 0 is worth keeping: it switches them off.
        /// </summary>
        [JsonProperty(DefaultValueHandling = DefaultValueHandling.Include)]
        public float randomPowerPercent = 15;

        /// <summary>How strongly the chance falls after a power.</summary>
        public float streakReturnAdjust = 2;

        /// <summary>The palette in which the wall is coloured anew for every round.</summary>
        public string colorControl = KeepColors;

        /// <summary>Two or more take the place of the palette.</summary>
        public Rgba[] bubbleColors { get; set; } = [Rgba.White];

        // A choice takes the place of the stock look as a whole.
        [JsonProperty(ObjectCreationHandling = ObjectCreationHandling.Replace)]
        public BubbleShooterBackground.BubbleShooterBackgroundConfig backgroundConfig { get; set; } = new();

        [JsonProperty(ObjectCreationHandling = ObjectCreationHandling.Replace)]
        public ConfigurableMinigameAssetInfo lineAssetInfo { get; set; } = new() { key = BubbleShooterLineAsset.Stock };
        public string bubbleStyle { get; set; } = BubbleArt.Stock;

        public int perBubblePointValue = 10;
        public int perFloatingBubblePointValue = 50;
        public int perFloatingPowerBubblePointValue = 100;

        /// <summary>For each shot left at the end.</summary>
        public int perRemainingBubblePointValue = 500;
        public int perPowerPointValue = 250;

        /// <summary>Each group that pops right after another one is worth that much more a bubble.</summary>
        public int pointsComboIncreaser = 10;

        /// <summary>For the editor.</summary>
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
            // Ten bubbles of any other size would not fill the screen.
            if (!(bubbleWidth is >= 60 and <= 80))
                bubbleWidth = BubbleGrid.Stock.Width;
            if (!(bubbleHeight is >= 50 and <= 80))
                bubbleHeight = BubbleGrid.Stock.Height;
            topRow = Math.Clamp(topRow, -1000, 1000);
            randomPowerPercent = float.IsNaN(randomPowerPercent) ? 0 : Math.Clamp(randomPowerPercent, 0, 100);
            if (!(streakReturnAdjust >= 1))
                streakReturnAdjust = 1;
            // Each bubble tries them one after another.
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
