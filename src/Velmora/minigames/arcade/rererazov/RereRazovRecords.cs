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
    /// <summary>What play needs to know of a level before it begins.</summary>
    public interface IDynamicConfig
    {
        List<ConfigurableMinigameAssetInfo> LevelAssets { get; }
    }

    /// <summary>How the water carries the squid and what a stroke does.</summary>
    public sealed class RereRazovPhysics
    {
        /// <summary>The water pushes up to this speed; a stroke adds to it.</summary>
        public float MaxVelocity = 200;

        public float Gravity = 75;

        /// <summary>The squid floats up, and a stroke takes it down.</summary>
        public bool ReverseGravity;

        public float HorizontalDrag = 0.5f;

        /// <summary>To the right: the push of the water, and the extra speed of a stroke. Up: the speed of a stroke.</summary>
        public Vector2 Thrust = new(75, 150);
    }

    /// <summary>A whole course.</summary>
    public sealed class RereRazovConfig : BaseGameConfig, IDynamicConfig
    {
        /// <summary>Where the finish may stand.</summary>
        public const float Longest = 10000;

        private const float MinPush = 20,
            MinStroke = 50,
            Fastest = 1000,
            Heaviest = 1000,
            MaxDrag = 2;

        /// <summary>The first one is drawn furthest back.</summary>
        public List<ConfigurableMinigameAssetInfo> LevelAssets { get; } = [];

        public RereRazovHeroConfig heroConfig = new();
        public float heroSize = 100;
        public string finishLineConfigJson = """{"autoPosition":true,"position":1000.0}""";

        /// <summary>How much higher or lower than its neighbour 400 units before a gap may be that the round chooses.</summary>
        public float maxGapDifference = 300;

        [JsonProperty(ObjectCreationHandling = ObjectCreationHandling.Replace)]
        public Gradient? bgGradient { get; set; } = new([new("#0CCCAD", 0), new("#00548E", 1)]);

        public RereRazovPhysics physics = new();

        /// <summary>Another hero for the same course; it is kept in <see cref="heroConfig"/>.</summary>
        public ConfigurableMinigameAssetInfo heroVisual
        {
            set => heroConfig.artAssetInfo = value;
        }

        public override void Clamp()
        {
            LevelLimits.Cut(LevelAssets, LevelLimits.SeaThings);
            heroConfig.size = Vector2.Clamp(heroConfig.size, new(RereRazovHeroConfig.Smallest), new(RereRazovHeroConfig.Largest));
            // Otherwise nobody would ever arrive.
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
