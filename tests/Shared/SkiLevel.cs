/*
 * Turns the text of a ski slope into the game's config. Read handles the lines in order: settings
 * change local values or the config, and items are placed along the path of turns. After the last
 * line it sets the finish and the flags, lets Plant add scenery and obstacles where Free allows
 * them, and writes everything as assets. The local functions share the path, the flags and the
 * list of things, so the order of these steps matters. Heights are negative and fall towards the
 * finish.
 */
using System.Globalization;
using System.Numerics;

namespace Velmora.Tests;

/// <summary>
/// A slope as text. "turns = -900 800 -300" is the skier's path: the points of its turns, left and right of the middle. "clear" is the
/// distance of obstacles from the path, and "calm" the length of the start without obstacles. Other lines add items: name, position along
/// the path (2.5 is halfway between the second and the third turn) and distance from it. "Points_Star 2.2..2.8" adds a row of them.
/// </summary>
public static class SkiLevel
{
    /// <summary>
    /// Steep is the drop for each unit sideways, which makes every leg of the path run 30 degrees
    /// from straight down.
    /// </summary>
    private const float Start = -2050,
        Steep = 1.7320508f,
        Foot = -130,
        Legs = 10000,
        Beyond = 8200,
        Row = 350,
        Half = 1875;

    /// <summary>Height of an item's base, from its middle.</summary>
    private static readonly Dictionary<string, float> Feet = new()
    {
        ["Obstacle_Cabin"] = -270,
        ["Obstacle_Stall"] = -250,
        ["Obstacle_Igloo"] = -150,
        ["Yeti_Hungry"] = -200,
        ["Yeti_Dancer"] = -200,
        ["Obstacle_RockBig"] = -128,
        ["Obstacle_RockSmall"] = -128,
        ["Obstacle_Snowman"] = -128,
        ["Obstacle_Stump"] = -96,
        ["Obstacle_GateCoral"] = -81,
        ["Obstacle_GateSky"] = -81,
        ["Obstacle_Fence"] = -86,
    };

    /// <summary>
    /// Names without "Obstacle_", because Add puts it in front.
    /// </summary>
    private static readonly string[] Rocks = ["RockBig", "RockSmall", "Stump", "Snowman", "TreeBare", "GateCoral", "GateSky"];

    /// <summary>
    /// The "turns" line must come before the items, because At looks up their places at once.
    /// Values such as "clear", "trees" and "seed" may stand anywhere, since Plant reads them after
    /// the last line.
    /// </summary>
    [DrawnLevel("skiing")]
    public static MG_DownhillSkiing.DownhillSkiingConfig Read(string text)
    {
        var config = new MG_DownhillSkiing.DownhillSkiingConfig();
        var path = new List<Vector2> { new(0, Start) };
        var things = new List<(string Key, Vector2 Place, bool Flip)>();
        var (trees, clear, between, calm, seed) = (new[] { "TreePine" }, 420f, 900f, 2500f, 1);
        Rgba[] skier = ["#9C74E8", "#9C74E8"];
        foreach (var line in text.Split('\n', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries))
        {
            if (line.Split('=', StringSplitOptions.TrimEntries) is [var name, var value])
            {
                switch (name)
                {
                    case "turns":
                        // Each turn's height follows from the one before it: from 0 at -2050, a
                        // turn at -900 lies 900 * 1.732 = 1559 lower, at about -3609.
                        foreach (var x in value.Split(' ').Select(Number))
                            path.Add(new(x, path[^1].Y - MathF.Abs(x - path[^1].X) * Steep));
                        break;
                    case "speed":
                        // One number sets the whole hero: 1000 gives top speeds of 800 to 1000,
                        // accelerations of 800 to 1250 and a brake factor of 1000.
                        var top = Number(value);
                        config.heroConfig = new()
                        {
                            key = DownhillSkiingHero.StockKey,
                            configJson = Json.Write(
                                new DownhillSkiingHeroConfig
                                {
                                    minTopSpeed = 0.8f * top,
                                    maxTopSpeed = top,
                                    minAcceleration = 0.8f * top,
                                    maxAcceleration = 1.25f * top,
                                    brakeFactor = top,
                                    tintColors = skier,
                                }
                            ),
                        };
                        break;
                    // This line must come before the speed, which uses the colours.
                    case "skier":
                        skier = [.. value.Split(' ').Select(color => (Rgba)color)];
                        break;
                    case "lives":
                        config.totalLives = (int)Number(value);
                        break;
                    case "ground":
                        config.backgroundConfig.spriteKey = "DHSkiing_BGTex_Tiled_" + value;
                        break;
                    case "slide":
                        config.superSlideDistance = Number(value);
                        break;
                    case "trees":
                        trees = value.Split(' ');
                        break;
                    case "clear":
                        clear = Number(value);
                        break;
                    case "calm":
                        calm = Number(value);
                        break;
                    case "between":
                        between = Number(value);
                        break;
                    case "seed":
                        seed = (int)Number(value);
                        break;
                    default:
                        throw new FormatException(line);
                }
                continue;
            }
            var words = line.Split(' ', StringSplitOptions.RemoveEmptyEntries);
            // A single position gives an array of one, so the first and last element are the same
            // and from equals to.
            var along = words[1].Split("..").Select(Number).ToArray();
            var aside = words.Length > 2 ? Number(words[2]) : 0;
            var (from, to) = (At(along[0]), At(along[^1]));
            // Keeps neighbours in a row at least 270 apart: 1000 units give 4 items with gaps of
            // 333. A row shorter than 270 becomes one item at its start.
            var count = along.Length == 1 ? 1 : (int)(Vector2.Distance(from, to) / 270) + 1;
            for (var i = 0; i < count; i++)
            {
                var place = Vector2.Lerp(from, to, count == 1 ? 0 : (float)i / (count - 1)) + new Vector2(aside, 0);
                // A ramp lies in a turn and sends the skier in the new direction.
                var flip = words[0] == "Ramp" ? At(along[0] + 0.5f).X < place.X : aside > 0;
                things.Add((words[0], place, flip));
            }
        }

        // The finish lies 700 below the last turn.
        var end = path[^1].Y - 700;
        config.finishLineConfigJson = Json.Write(new FinishLineConfig { position = MathF.Round(end), horizontal = false });
        var flags = new List<Vector2>();
        // Sets a flag every 10000 units, but none within the last 10000 before the finish: an end
        // at -35000 gives flags at -10000 and -20000. A flag stands on the path if that is less
        // than 500 from the middle, otherwise in the middle.
        for (var y = -Legs; y >= end + Legs; y -= Legs)
            flags.Add(new(MathF.Abs(XAt(y)) < 500 ? XAt(y) : 0, y));
        // Needs the finished flags, because Free keeps the area around them empty.
        Plant();
        // Remove stars that would hide a flag.
        things.RemoveAll(thing =>
            thing.Key.StartsWith("Points_", StringComparison.Ordinal) && flags.Exists(flag => Vector2.Distance(thing.Place, flag) < 125)
        );
        // Things are sorted by the height of their base, from the top of the slope down.
        // Subtracting the negative foot lifts the middle: a cabin with its base at -1000 gets its
        // middle at -730.
        config.levelAssets =
        [
            .. flags.Select(flag => Asset("Obstacle_Checkpoint_001", flag, false)),
            .. things
                .OrderByDescending(thing => thing.Place.Y)
                .Select(thing => Asset(thing.Key, thing.Place - new Vector2(0, FootOf(thing.Key)), thing.Flip)),
        ];
        return config;

        static float Number(string word) => float.Parse(word, CultureInfo.InvariantCulture);

        // Trees share one value. For a key without a value the place is used as the middle.
        static float FootOf(string key) =>
            Feet.TryGetValue(key, out var foot) ? foot
            : key.StartsWith("Obstacle_Tree", StringComparison.Ordinal) ? -184
            : 0;

        static ConfigurableMinigameAssetInfo Asset(string key, Vector2 place, bool flip) =>
            new()
            {
                key = "DHSkiing_" + key,
                configJson = Json.Write(
                    new DownhillSkiingTrackItem.SkiingItemConfig
                    {
                        localPosition = new(MathF.Round(place.X), MathF.Round(place.Y)),
                        flipX = flip,
                    }
                ),
            };

        // Position of the skier's feet.
        Vector2 At(float along)
        {
            // The limit lets a position equal the index of the last turn: with 4 points, 3 means
            // the end of leg 2. Larger positions continue that leg in a straight line.
            var i = Math.Min((int)along, path.Count - 2);
            return Vector2.Lerp(path[i], path[i + 1], along - i) + new Vector2(0, Foot);
        }

        float XAt(float y)
        {
            // Heights only fall along the path, so the first point below y ends the leg that
            // contains y.
            var i = path.FindIndex(point => point.Y < y);
            return i <= 0 ? path[^1].X : float.Lerp(path[i - 1].X, path[i].X, (y - path[i - 1].Y) / (path[i].Y - path[i - 1].Y));
        }

        float Distance(Vector2 place)
        {
            var shortest = float.MaxValue;
            for (var i = 1; i < path.Count; i++)
            {
                var (a, b) = (path[i - 1] + new Vector2(0, Foot), path[i] + new Vector2(0, Foot));
                // The clamp keeps the nearest point on the leg. Beyond its ends, the distance to
                // the end point counts.
                var share = Math.Clamp(Vector2.Dot(place - a, b - a) / (b - a).LengthSquared(), 0, 1);
                shortest = MathF.Min(shortest, Vector2.Distance(place, Vector2.Lerp(a, b, share)));
            }
            return shortest;
        }

        // Besides the path and the flags, this protects the finish: from 800 above it to 3600
        // below it, only places more than 1450 from the middle are free.
        bool Free(Vector2 place, float room) =>
            Distance(place) > room
            // Keep the area below a flag free, because a skier who falls restarts there.
            && !flags.Exists(flag => place.Y < flag.Y + 500 && place.Y > flag.Y - 1700 && MathF.Abs(place.X - flag.X) < 800)
            && (place.Y > end + 800 || place.Y < end - 3600 || MathF.Abs(place.X) > 1450);

        // Uses a seed, so that the trees are the same each time.
        void Plant()
        {
            // The same seed gives the same slope only while the draws keep their number and order.
            // An extra draw, or an obstacle refused by Add, shifts all later ones.
            var random = new Random(seed);
            // Comes before the "none" check, so an empty slope has these things too, and before
            // solid is filled, so that plants keep away from them.
            Festival();
            // "none" leaves a slope for the player to fill.
            if (trees is ["none"])
                return;
            var solid = things.Select(thing => thing.Place).ToList();
            // Lines both sides with trees, in rows that go on past the finish.
            for (var y = -300f; y > end - Beyond; y -= Row)
            {
                for (var side = -1; side <= 1; side += 2)
                {
                    // The edge of the wood waves between 1215 and 1675 from the middle. Adding
                    // side to the angle keeps left and right from mirroring each other.
                    var edge = Half - 430 - 230 * MathF.Sin(y / 900 + side);
                    for (var x = edge; x < Half + 110; x += 390)
                    {
                        var place = new Vector2(side * (x + random.Next(-80, 80)), y + random.Next(-110, 110));
                        // The first four letters are cut off and "Tree" is put back, so each name
                        // in "trees" needs at least four letters.
                        Add("Tree" + trees[random.Next(trees.Length)][4..], place, clear, 250);
                    }
                }
            }
            // This is the number of tries, not of obstacles, as Add refuses many places: an end at
            // -30000 with 900 between gives 134.
            for (var i = 0; i < -end / between * 4; i++)
            {
                // Heights run from the end of the calm start, -4550 by default, to 1000 above the
                // finish.
                var place = new Vector2(random.Next(-1350, 1350), Start - calm + random.NextSingle() * (end - Start + calm + 1000));
                Add(random.Next(3) == 0 ? trees[random.Next(trees.Length)] : Rocks[random.Next(Rocks.Length)], place, clear, between);
            }

            void Add(string key, Vector2 place, float room, float apart)
            {
                // A refused place is dropped without a second try. Accepted ones join solid, so
                // later plants keep their distance from them.
                if (!Free(place, room) || solid.Exists(other => Vector2.Distance(other, place) < apart))
                    return;
                solid.Add(place);
                things.Add(("Obstacle_" + key, place, random.Next(2) == 0));
            }
        }

        void Festival()
        {
            foreach (
                var (key, x, y) in new[]
                {
                    ("Obstacle_Stall", -1320f, -700f),
                    ("Obstacle_Cabin", 1380, -660),
                    ("Obstacle_Snowman", -820, -900),
                    ("Obstacle_TreeLights", 860, -950),
                    ("Obstacle_TreeLights", -1500, -2300),
                    ("Obstacle_Snowman", 1250, -2500),
                }
            )
            {
                // Heights count from the finish. These places are fixed and skip the check by
                // Free.
                things.Add((key, new(x, end + y), false));
            }
        }
    }
}
