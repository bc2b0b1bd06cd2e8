/*
 * Builds a racing configuration from text, line by line. Lines with '=' change settings, and the
 * others go through Put, which asks RaceLine for a point and direction on the road, and on to Add,
 * which writes the asset. Items are placed as soon as they are read, so the "track" line must come
 * before them, and "lowtrees" before any scenery it should lower. Plant runs last, because the
 * trees must avoid the scenery already in levelAssets.
 */
using System.Globalization;
using System.Numerics;

namespace Velmora.Tests;

/// <summary>
/// A race as text. "track = 8 9 6" is the path from node to node, as on a number pad: 8 is up, 6 is right. Other lines add items: name,
/// position along the road (2 is the third node, 2.5 the border after it), distance to the right, and angle. "star 2..5 -120" adds a row
/// of them. "trees = round pine" fills the ground beside the road. With "lowtrees" the trees are below the road, so that a player may
/// draw over them.
/// </summary>
public static class RaceLevel
{
    /// <summary>
    /// Beyond is both the margin around the road's bounding box and the greatest distance of a tree
    /// from the road. RoadSide is measured from the middle line to the edge of the tree, not to its
    /// centre.
    /// </summary>
    private const float TreesApart = 640,
        Beyond = 1500,
        RoadSide = 300;

    private static readonly Dictionary<char, Vector2> Steps = new()
    {
        ['8'] = new(0, 1),
        ['9'] = new(1, 1),
        ['6'] = new(1, 0),
        ['3'] = new(1, -1),
        ['2'] = new(0, -1),
        ['1'] = new(-1, -1),
        ['4'] = new(-1, 0),
        ['7'] = new(-1, 1),
    };

    /// <summary>
    /// The first node is the origin, so three digits give four nodes. Characters without a
    /// direction, such as spaces, are skipped.
    /// </summary>
    public static List<TrackNode> Track(string steps)
    {
        var nodes = new List<TrackNode> { new(default) };
        foreach (var step in steps.Where(Steps.ContainsKey))
        {
            var place = nodes[^1].position + Steps[step] * Racetrack.Grid;
            // A place that the path has visited before gets layer 1, so that the second pass of a
            // crossing differs from the first.
            nodes.Add(new(place) { layer = nodes.Exists(node => node.position == place) ? 1 : 0 });
        }
        return nodes;
    }

    [DrawnLevel("racing")]
    public static MG_CarRacing.CarRacingConfig Read(string text)
    {
        var config = new MG_CarRacing.CarRacingConfig();
        string[] trees = [];
        var low = false;
        foreach (var line in text.Split('\n', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries))
        {
            // The pattern needs exactly one '='. A setting with an unknown name is skipped without
            // an error.
            if (line.Split('=', StringSplitOptions.TrimEntries) is [var name, var value])
            {
                switch (name)
                {
                    case "track":
                        config.trackConfig.trackNodes = Track(value);
                        break;
                    case "road":
                        config.trackConfig.trackType = value;
                        break;
                    case "ground":
                        config.backgroundConfig.spriteKey = value;
                        break;
                    case "car":
                        config.heroInfo = RacePresets.Heroes.First(preset => preset.name == value).Info;
                        break;
                    case "laps":
                        config.lapCount = int.Parse(value, CultureInfo.InvariantCulture);
                        break;
                    case "trees" or "lowtrees":
                        (trees, low) = (value.Split(' '), name == "lowtrees");
                        break;
                }
                continue;
            }
            var words = line.Split(' ', StringSplitOptions.RemoveEmptyEntries);
            var along = words[1].Split("..").Select(Number).ToArray();
            // A single position runs once, since first and last are the same entry. "2..5" gives
            // nine items, from 2 to about 4.72, and the 0.01 absorbs rounding in the repeated
            // additions.
            for (var at = along[0]; at <= along[^1] + 0.01f; at += 0.34f)
                Put(words[0], at, words.Length > 2 ? Number(words[2]) : 0, words.Length > 3 ? Number(words[3]) : 0);
        }
        if (trees.Length > 0)
            Plant();
        return config;

        static float Number(string word) => float.Parse(word, CultureInfo.InvariantCulture);

        void Put(string thing, float along, float right, float turn)
        {
            var (place, direction) = RaceLine.At(config.trackConfig.trackNodes, along);
            // Turning the direction clockwise gives the right-hand side: a road going up (0, 1)
            // yields (1, 0), so a negative distance lies to the left. The angle is 0 on a road
            // going up and -90 on one going right, plus the item's own turn.
            Add(
                thing,
                place + new Vector2(direction.Y, -direction.X) * right,
                MathF.Atan2(-direction.X, direction.Y) * 180 / MathF.PI + turn
            );
        }

        void Add(string thing, Vector2 place, float angle)
        {
            // Compares the first word of the preset's name, ignoring case. If several match,
            // hurdles win over treats, and treats over scenery. No match throws.
            var preset = RacePresets
                .Hurdles.Concat<ConfigurableMinigameAssetPreset>(RacePresets.Treats)
                .Concat(RacePresets.Scenery)
                .First(preset => preset.name.Split(' ')[0].Equals(thing, StringComparison.OrdinalIgnoreCase));
            place = new(MathF.Round(place.X), MathF.Round(place.Y));
            // Pickups stay upright in every direction of the road.
            angle = preset.key.StartsWith("CR_Points", StringComparison.Ordinal) ? 0 : MathF.Round(angle);
            // The presets are shared, so each item changes a copy.
            MinigameAssetConfig record = preset switch
            {
                ObstaclePreset { config: var item } => Placed(Json.Copy(item)),
                RaceSceneryPreset { config: var scenery } => Beside(Placed(Json.Copy(scenery))),
                _ => throw new ArgumentException(thing),
            };
            config.levelAssets.Add(new() { key = preset.key, configJson = Json.Write(record) });

            DecorationConfig Beside(DecorationConfig scenery)
            {
                if (low)
                    scenery.layer = 0;
                return scenery;
            }

            // Being generic, it returns the item in its own type, which Beside needs to reach the
            // layer.
            T Placed<T>(T item)
                where T : MinigameAssetConfig, ILocalPosition2DConfig, IRotation2DConfig
            {
                (item.localPosition, item.rotation) = (place, angle);
                return item;
            }
        }

        // Trees are the same each time. They never stand on the road or on each other.
        void Plant()
        {
            var nodes = config.trackConfig.trackNodes;
            // Eight points per node stand in for the road in the distance test. They run to 7/8
            // past the last node, which covers the closing stretch of a loop.
            var road = Enumerable.Range(0, nodes.Count * 8).Select(i => RaceLine.At(nodes, i / 8f).Place).ToList();
            // Holds centre and radius, taken as half the width. Obstacles and pickups are not in
            // it, so trees do not avoid them.
            var taken = config
                .levelAssets.Where(asset => asset.key == DecorationMinigameAsset.Key)
                .Select(asset => Json.Read<DecorationConfig>(asset.configJson!)!)
                .Select(thing => (thing.localPosition, thing.size.X / 2))
                .ToList();
            var random = new Random(5);
            var (min, max) = (road.Aggregate(Vector2.Min) - new Vector2(Beyond), road.Aggregate(Vector2.Max) + new Vector2(Beyond));
            for (var y = min.Y; y < max.Y; y += TreesApart)
            {
                for (var x = min.X; x < max.X; x += TreesApart)
                {
                    // Moves the tree up to 512 of the cell's 640 units on each axis, so the rows
                    // do not show. The random numbers are drawn before the place is tested, so a
                    // rejected tree does not shift the draws of later cells.
                    var place = new Vector2(x, y) + new Vector2(random.NextSingle(), random.NextSingle()) * TreesApart * 0.8f;
                    var tree = trees[random.Next(trees.Length)];
                    // A prefix is enough here, but Add compares the whole first word, so the text
                    // must give that word in full.
                    var kind = RacePresets.Scenery.First(preset => preset.name.StartsWith(tree, StringComparison.OrdinalIgnoreCase));
                    var radius = kind.config.size.X / 2;
                    // A tree 200 wide has radius 100, so its centre must be more than 400 and less
                    // than 1500 from the nearest road point.
                    var free =
                        road.Min(point => Vector2.Distance(point, place)) is var far
                        && far > RoadSide + radius
                        && far < Beyond
                        && taken.TrueForAll(other => Vector2.Distance(other.localPosition, place) > radius + other.Item2);
                    if (!free)
                        continue;
                    taken.Add((place, radius));
                    Add(tree, place, 0);
                }
            }
        }
    }
}

/// <summary>Approximate middle line of the road.</summary>
public static class RaceLine
{
    /// <param name="along">Whole numbers are nodes, and the borders lie halfway between them.</param>
    public static (Vector2 Place, Vector2 Way) At(IReadOnlyList<TrackNode> nodes, float along)
    {
        var count = nodes.Count;
        // Neighbouring nodes are at most about 1.41 grid steps apart, so a path that ends next to
        // its start closes by itself. The count keeps a simple bend such as "8 6", with three
        // nodes, open.
        var looped = Vector2.Distance(nodes[0].position, nodes[^1].position) < 1.5f * Racetrack.Grid && count > 3;
        // Each node owns the stretch from half a step before it to half a step after it. For 2.5,
        // i is 3 and share 0, the border between nodes 2 and 3; for 2, i is 2 and share 0.5, the
        // middle of node 2.
        var i = (int)MathF.Floor(along + 0.5f);
        var share = along + 0.5f - i;
        var (before, node, after) = (Place(i - 1), Place(i), Place(i + 1));
        var (from, to) = ((before + node) / 2, (node + after) / 2);
        // Blending twice gives a quadratic curve from border to border with the node as control
        // point. It cuts the corner at a bend instead of touching the node, and b - a is its
        // direction.
        var (a, b) = (Vector2.Lerp(from, node, share), Vector2.Lerp(node, to, share));
        return (Vector2.Lerp(a, b, share), Vector2.Normalize(b - a));

        Vector2 Place(int at)
        {
            // Adding count makes a negative remainder valid: with 8 nodes, -1 becomes 7.
            if (looped)
                return nodes[(at % count + count) % count].position;
            // An open road continues straight past both ends, which takes at least two nodes.
            if (at < 0)
                return nodes[0].position + (nodes[0].position - nodes[1].position) * -at;
            return at < count ? nodes[at].position : nodes[^1].position + (nodes[^1].position - nodes[^2].position) * (at - count + 1);
        }
    }
}
