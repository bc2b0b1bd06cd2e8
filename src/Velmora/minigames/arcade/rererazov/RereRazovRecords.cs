using System.Numerics;
using Newtonsoft.Json;

namespace Velmora;

public sealed class RereRazovHeroConfig : MinigameAssetConfig, IArtInfoContainer
{
    public const float Smallest = 50,
        Largest = 300;

    public ConfigurableMinigameAssetInfo? artAssetInfo = new() { key = SquidArt.Stock };
    public Vector2 size = new(100);

    public ConfigurableMinigameAssetInfo? ArtAssetInfo
    {
        get => artAssetInfo;
        set => artAssetInfo = value;
    }
}

public sealed partial class MG_RereRazov
{
    /// <summary>Parts of a level that are needed before play.</summary>
    public interface IDynamicConfig
    {
        List<ConfigurableMinigameAssetInfo> LevelAssets { get; }
    }

    /// <summary>Forces of the water, and the effect of a stroke.</summary>
    public sealed class RereRazovPhysics
    {
        /// <summary>Speed up to which the water pushes the squid. A stroke adds to it.</summary>
        public float MaxVelocity = 200;

        public float Gravity = 75;

        /// <summary>The squid floats up, and strokes move it down.</summary>
        public bool ReverseGravity;

        public float HorizontalDrag = 0.5f;

        /// <summary>
        /// X is the push of the water to the right, and the extra speed of a stroke. Y is the upward speed of a stroke.
        /// </summary>
        public Vector2 Thrust = new(75, 150);
    }

    /// <summary>Settings of a course.</summary>
    public sealed class RereRazovConfig : BaseGameConfig, IDynamicConfig
    {
        /// <summary>Maximum position of the finish.</summary>
        public const float Longest = 10000;

        private const float MinPush = 20,
            MinStroke = 50,
            Fastest = 1000,
            Heaviest = 1000,
            MaxDrag = 2;

        /// <summary>The first asset is drawn furthest back.</summary>
        public List<ConfigurableMinigameAssetInfo> LevelAssets { get; } = [];

        public RereRazovHeroConfig heroConfig = new();
        public float heroSize = 100;
        public string finishLineConfigJson = """{"autoPosition":true,"position":1000.0}""";

        /// <summary>Maximum difference in height between a gap that the round chooses and a gap 400 units before it.</summary>
        public float maxGapDifference = 300;

        [JsonProperty(ObjectCreationHandling = ObjectCreationHandling.Replace)]
        public Gradient? bgGradient { get; set; } = new([new("#0CCCAD", 0), new("#00548E", 1)]);

        public RereRazovPhysics physics = new();

        /// <summary>Sets another hero for the same course. It is stored in <see cref="heroConfig"/>.</summary>
        public ConfigurableMinigameAssetInfo heroVisual
        {
            set => heroConfig.artAssetInfo = value;
        }

        public override void Clamp()
        {
            LevelLimits.Cut(LevelAssets, LevelLimits.SeaThings);
            heroConfig.size = Vector2.Clamp(heroConfig.size, new(RereRazovHeroConfig.Smallest), new(RereRazovHeroConfig.Largest));
            // Limit these values, so that the squid can reach the finish.
            physics.MaxVelocity = Math.Clamp(physics.MaxVelocity, MinPush, Fastest);
            physics.Thrust = Vector2.Clamp(physics.Thrust, new(MinPush, MinStroke), new(Fastest));
            physics.Gravity = Math.Clamp(physics.Gravity, 0, Heaviest);
            physics.HorizontalDrag = Math.Clamp(physics.HorizontalDrag, 0, MaxDrag);
            var line = new FinishLineConfig();
            Json.FillWhatFits(finishLineConfigJson, line);
            (line.position, line.horizontal) = (Math.Clamp(line.position, 0, Longest), true);
            finishLineConfigJson = Json.Write(line);
        }
    }
}
