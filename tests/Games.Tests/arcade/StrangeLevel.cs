/*
 * Builds the JSON of a random but repeatable level for one game. The constructor starts from a
 * stock level, takes out its list of items, adds crowds of items, replaces values in the items and
 * in the other members at separate rates, and puts the list back, cut to the game's limit. Each
 * choice is drawn from the one seeded generator, so the order of the draws is part of the result:
 * a new or moved draw gives other levels for the same seeds.
 */
using System.Numerics;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Games.Tests;

/// <summary>
/// A level that the editor would never save, but the server accepts: hundreds of items in one place, items of other games, and any value
/// in any member. The same seed always creates the same level.
/// </summary>
internal sealed class StrangeLevel
{
    /// <summary>
    /// Mixes wrong types, numbers beyond the range of float such as 1e300, and a text of 300,000
    /// characters. The tokens are shared by all levels, so they are cloned before use.
    /// </summary>
    private static readonly JToken[] Values =
    [
        .. new[] { 0, -1, 1, 0.5, 1e-30, 7, 360, 199_999, -199_999, 1e9, 1e38, -1e38, 1e300, int.MaxValue, int.MinValue }.Select(
            number => new JValue(number)
        ),
        "NaN",
        "",
        "x",
        string.Concat(Enumerable.Repeat("Wa ", 100_000)),
        true,
        JValue.CreateNull(),
        new JArray(),
        new JObject(),
    ];

    private readonly string _game;
    private readonly Random _random;
    /// <summary>
    /// Sorted, because a key is picked by its index and the same seed must find the same key in
    /// each run.
    /// </summary>
    private readonly string[] _keys =
    [
        .. Templates.Keys.Where(key => !key.Contains('/') && Templates.Sample<ConfigurableMinigameAsset>(key) != null).Order(),
    ];

    public StrangeLevel(string game, int seed)
    {
        (_game, _random) = (game, new(seed));
        var level = JObject.Parse(StockGames.Level(One([.. StockGames.PlayedBy(game)])));
        var list = game == "rererazov" ? "LevelAssets" : "levelAssets";
        var things = level[list] as JArray ?? [];
        // Taken out before the other members are changed, so the list has its own rate and cannot
        // itself be replaced by a number or a text.
        level.Remove(list);
        for (var crowds = _random.Next(3); crowds > 0; crowds--)
            Crowd(things);
        // The exponent lies between -4 and -1, so from one in ten thousand up to one in ten
        // members of the items change.
        var changed = (JArray)Changed(things, Math.Pow(10, -1 - 3 * _random.NextDouble()));
        // Half of the levels get rate 0 here and keep their other members. For the rest the rate
        // lies between 0.01 and about 0.32.
        level = (JObject)Changed(level, _random.Next(2) * Math.Pow(10, -0.5 - 1.5 * _random.NextDouble()));
        level[list] = new JArray(changed.Take(LevelLimits.ThingsOf(game)));
        Json = level.ToString(Formatting.None);
    }

    public string Json { get; }

    private T One<T>(IReadOnlyList<T> of) => of[_random.Next(of.Count)];

    /// <summary>Adds many items of one kind around an existing one. The kind is mostly one of the game's own.</summary>
    private void Crowd(JArray things)
    {
        // Three times out of four the key of an existing item is taken; an empty list leaves only
        // the keys of all templates.
        var key = things.Count > 0 && _random.Next(4) > 0 ? (string?)One([.. things])["key"] : One(_keys);
        var (size, spread, at) = (One([10f, 100, 3000]), One([0f, 100, 5000]), things.Count > 0 ? PlaceOf(One([.. things])) : default);
        for (var count = One([5, 100, 1500]); count > 0; count--)
        {
            // The offset reaches half the spread to each side: with 100 an item lies within 50 of
            // the centre, with 0 all lie on one point.
            var place = at + new Vector2(_random.NextSingle() - 0.5f, _random.NextSingle() - 0.5f) * spread;
            // Place and size are written under several names, so that items of different kinds
            // find the one they read.
            var config = new JObject
            {
                ["localPosition"] = Pair(place.X, place.Y),
                ["xPos"] = place.X,
                ["size"] = Pair(size, size),
                ["sizeDelta"] = Pair(size, size),
                ["rotation"] = _random.Next(2) * _random.Next(360),
            };
            // Inserted anywhere, not appended, so the later cut to the limit removes old and new
            // items alike.
            things.Insert(_random.Next(things.Count + 1), new JObject { ["key"] = key, ["configJson"] = config.ToString(Formatting.None) });
        }

        static JObject Pair(float x, float y) => new() { ["x"] = x, ["y"] = y };
    }

    private static Vector2 PlaceOf(JToken thing)
    {
        var config = JObject.Parse((string?)thing["configJson"] ?? "{}");
        return new((float?)config["xPos"] ?? (float?)config["localPosition"]?["x"] ?? 0, (float?)config["localPosition"]?["y"] ?? 0);
    }

    /// <param name="rate">Share of the members that get another value. The type of the top level stays.</param>
    private JToken Changed(JToken token, double rate)
    {
        switch (token)
        {
            case JArray list:
                return new JArray(list.Select(Next));
            case JObject record:
                return new JObject(record.Properties().Select(member => new JProperty(member.Name, Next(member.Value))));
            // Items contain their configurations as text.
            case JValue { Value: string and ['{', ..] text }:
                // The text is parsed, changed inside and written as text again, so it stays
                // readable JSON while its members become strange.
                return Changed(JObject.Parse(text), rate).ToString(Formatting.None);
            default:
                return token.DeepClone();
        }

        JToken Next(JToken value)
        {
            // A value that is kept is still searched for members to change. With rate 0 this is
            // true for each value, so nothing changes.
            if (_random.NextDouble() >= rate)
                return Changed(value, rate);
            // Half of the chosen numbers are only scaled, which gives plausible but wrong values.
            // The rest, and all other types, are replaced.
            return value.Type is JTokenType.Integer or JTokenType.Float && _random.Next(2) == 0
                ? (double)value * One([-1, 0.1, 2, 10])
                : One(Values).DeepClone();
        }
    }
}
