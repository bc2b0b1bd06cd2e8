/*
 * Checks how Json reads, fills, copies, writes and masks text, mostly with the Settings class,
 * whose members have telling initial values. Filling changes an existing object, so what the text
 * leaves out shows up as an unchanged initial value. Strict reading and the WhatFits methods
 * differ in how they treat values of the wrong type: the strict ones throw, the others skip the
 * value. The last tests cover Masked, which removes secrets from text that may itself be broken.
 */
using System.Numerics;
using Newtonsoft.Json;

namespace Engine.Tests;

public class JsonTests
{
    /// <summary>
    /// The order here differs from that in Settings, so that WriteOnly can show which of the two it
    /// follows.
    /// </summary>
    public interface IOptions
    {
        Gradient? Ground { get; set; }
        Rgba Tint { get; set; }
        int Count { get; set; }
    }

    public class Reward
    {
        public int Coins = 10,
            Gems = 2;
    }

    public class Settings : IOptions
    {
        public int Secret = 7;
        public int Count { get; set; } = 5;
        public Rgba Tint { get; set; }
        public Gradient? Ground { get; set; }
        public Reward Reward = new();
        public List<string> Bots = ["a"];
        public string[] Names = ["x", "y"];
        public Dictionary<string, int> Scores = new() { ["old"] = 1 };

        /// <summary>
        /// Include overrides the general rule that default values are left out, so a 0 is written
        /// too.
        /// </summary>
        [JsonProperty(DefaultValueHandling = DefaultValueHandling.Include)]
        public int Always;

        /// <summary>
        /// Replace makes the text's list take the place of this one. Without it, reading [3] would
        /// give [1, 2, 3], as lists are otherwise extended.
        /// </summary>
        [JsonProperty(ObjectCreationHandling = ObjectCreationHandling.Replace)]
        public List<int> Track = [1, 2];
        public Vector2 Place;
        public float Speed;
        public DayOfWeek Day;
        public Settings? Self;
    }

    [Fact]
    public void Filling_keeps_absent_members_and_merges_present_ones()
    {
        // The text covers each way of merging: names match regardless of case, nested objects are
        // filled in place, lists and dictionaries grow, arrays are replaced, and an unknown member
        // is ignored.
        var settings = new Settings();
        var reward = settings.Reward;
        Assert.True(
            Json.Fill(
                """
                {"count":0,"Reward":{"Gems":0},"Bots":["b"],"Names":["z"],"Scores":{"new":2},"Track":[3],"Place":{"y":2},"Day":"Friday","unknown":[1]}
                """,
                settings
            )
        );
        Assert.Equal(0, settings.Count);
        Assert.Same(reward, settings.Reward);
        Assert.Equal((10, 0), (reward.Coins, reward.Gems));
        Assert.Equal(["a", "b"], settings.Bots);
        Assert.Equal(["z"], settings.Names);
        Assert.Equal(2, settings.Scores.Count);
        Assert.Equal([3], settings.Track);
        Assert.Equal(new Vector2(0, 2), settings.Place);
        Assert.Equal(DayOfWeek.Friday, settings.Day);
        Assert.Equal(7, settings.Secret);
    }

    /// <summary>
    /// Broken syntax gives false instead of an exception. Filling works directly on the object, so
    /// a Count of 3 read before the break stays, while the last two texts break off before any
    /// value and leave the initial 5.
    /// </summary>
    [Theory]
    [InlineData("""{"Count":3,"Secret": *}""", 3)]
    [InlineData("""{"Count":3,"Bots":["b""", 3)]
    [InlineData("""{"Count":3""", 3)]
    [InlineData("{", 5)]
    [InlineData("", 5)]
    public void Malformed_text_gives_false_and_keeps_what_was_read(string text, int count)
    {
        var settings = new Settings();
        Assert.False(Json.Fill(text, settings));
        Assert.Equal(count, settings.Count);
    }

    [Fact]
    public void Lenient_reading_keeps_all_valid_values()
    {
        // Nearly every member has a fault, and the smallest faulty piece is dropped: one item of
        // Names or Track, one entry of Scores, or Coins without its neighbour Gems. A member
        // without any usable value keeps its initial one.
        const string text = """
            {"Count":"many","Bots":3,"Reward":{"Coins":{"a":[1]},"Gems":7},"Names":["z",{"no":1},"w"],"Scores":{"a":"x","b":2},"Day":"Someday",
             "Tint":[4],"Place":"here","Speed":null,"Self":[[1],2],"Ground":"#","Track":[3,"?",[],5],"Secret":9}
            """;
        var filled = new Settings();
        Assert.True(Json.FillWhatFits(text, filled));
        // Filling and reading must agree, so both results pass the same checks. In the list, the
        // 7, the null and the empty string are dropped too, which leaves the single object that
        // Single expects.
        foreach (var settings in new[] { filled, Json.ReadWhatFits<List<Settings>>($"[7,{text},null,\"\"]")!.Single() })
        {
            Assert.Equal((5, 9), (settings.Count, settings.Secret));
            Assert.Equal((10, 7), (settings.Reward.Coins, settings.Reward.Gems));
            Assert.Equal(["a"], settings.Bots);
            Assert.Equal(["z", "w"], settings.Names);
            Assert.Equal((1, 2), (settings.Scores["old"], settings.Scores["b"]));
            Assert.Equal([3, 5], settings.Track);
        }
        // NaN and infinity are rejected too, because they would spread through every calculation.
        filled = new() { Speed = 3, Place = Vector2.One };
        // 1e99 is too large for a float. The whole vector is then rejected, not just x, so Place
        // stays (1, 1) and the valid y of 2 is lost.
        Assert.True(Json.FillWhatFits("""{"Speed":"NaN","Place":{"x":1e99,"y":2},"Count":8}""", filled));
        Assert.Equal((3, Vector2.One, 8), (filled.Speed, filled.Place, filled.Count));

        Assert.False(Json.FillWhatFits("[1]", new Settings()));
        Assert.False(Json.FillWhatFits("{\"Count\":", new Settings()));
        // A root of the wrong kind gives null, but broken syntax throws. FillWhatFits answers
        // false in both cases.
        Assert.Null(Json.ReadWhatFits<Settings>("[1]"));
        Assert.ThrowsAny<JsonException>(() => Json.ReadWhatFits<Settings>("{\"Count\":"));
    }

    /// <summary>The last value has another kind of fault after 200 of the same kind, as in a damaged level.</summary>
    [Theory]
    [InlineData("\"Place\":{\"x\":\"far\"}")]
    [InlineData("\"Ground\":[\"#fff\",\"x\"]")]
    [InlineData("\"Count\":\"many\"")]
    public void Text_with_too_many_faults_is_rejected(string last)
    {
        // The text is valid JSON. Each [] stands where Track needs a number, which makes 200
        // faults, and the last member adds one more. The test shows that 201 are too many, not
        // where the limit lies.
        var text = $"{{\"Track\":[{string.Join(',', Enumerable.Repeat("[]", 200))}],{last}}}";
        Assert.False(Json.FillWhatFits(text, new Settings()));
        Assert.Null(Json.ReadWhatFits<Settings>(text));
    }

    /// <summary>
    /// Unlike broken syntax, for which Fill returns false, a value of the wrong type throws, so
    /// callers have to expect both.
    /// </summary>
    [Theory]
    [InlineData("""{"Count":"many"}""")]
    [InlineData("""{"Bots":3}""")]
    [InlineData("[1]")]
    public void A_value_of_the_wrong_type_throws(string text) => Assert.ThrowsAny<JsonException>(() => Json.Fill(text, new Settings()));

    [Fact]
    public void Filling_through_an_interface_changes_only_its_members()
    {
        var settings = new Settings();
        Assert.True(Json.Fill("""{"Secret":1,"Always":1,"Count":9}""", settings, typeof(IOptions)));
        Assert.Equal((7, 0, 9), (settings.Secret, settings.Always, settings.Count));
    }

    [Fact]
    public void Writing_leaves_out_nulls_defaults_and_loops()
    {
        // Count is missing from the result because 0 is the default of its type, although its
        // initial value is 5. Self is dropped as a loop, keys of Scores are sorted and keep their
        // zeros, and the colour is written without its alpha of 0.25.
        var settings = new Settings
        {
            Count = 0,
            Names = null!,
            Speed = 3,
            Day = DayOfWeek.Monday,
            Tint = new(1, 0.5f, 0, 0.25f),
            Reward = null!,
        };
        settings.Self = settings;
        settings.Scores = new() { ["b"] = 1, ["a"] = 0 };
        Assert.Equal(
            """{"Secret":7,"Bots":["a"],"Scores":{"a":0,"b":1},"Always":0,"Track":[1,2],"Speed":3.0,"Day":1,"Tint":"#FF8000"}""",
            Json.Write(settings)
        );
        // Filling a new Reward from this text would give 10 and 2 again, so leaving out defaults
        // loses zeros where the initial value is another.
        Assert.Equal("{}", Json.Write(new Reward { Coins = 0, Gems = 0 }));
    }

    [Fact]
    public void Writing_only_an_interface_follows_its_order()
    {
        var settings = new Settings { Tint = new(0, 0, 1), Ground = new("#F00", "#00F") };
        Assert.Equal("""{"Ground":["#FF0000",0.0,"#0000FF",1.0],"Tint":"#0000FF","Count":5}""", Json.WriteOnly<IOptions>(settings));
    }

    [Fact]
    public void Gradients_read_back_and_an_odd_item_is_dropped()
    {
        // Colours and positions come in pairs. The fifth item has no position and is dropped.
        Assert.Equal(new Gradient("#F00", "#00F"), Json.Read<Gradient>("""["#FF0000",0.0,"#0000FF",1.0,"#00FF00"]"""));
        Assert.Equal(new Gradient(), Json.Read<Settings>("""{"Ground":null}""")!.Ground);
    }

    [Fact]
    public void A_copy_is_equal_and_shares_nothing()
    {
        // Count is 0 on purpose: a copy made through the text of Write would get the initial 5
        // back.
        var settings = new Settings
        {
            Count = 0,
            Names = ["q"],
            Ground = new([new("#F00", 0.5f)], [new(0.5f, 0)]),
        };
        var copy = Json.Copy(settings);
        Assert.Equal(settings.Ground, copy.Ground);
        Assert.Equal(Rgba.Clear, copy.Tint);
        Assert.Equal(Json.WriteFull(settings), Json.WriteFull(copy));
        copy.Reward.Coins++;
        Assert.NotEqual(copy.Reward.Coins, settings.Reward.Coins);
    }

    [Fact]
    public void A_type_name_in_the_text_creates_no_object()
    {
        // With type names enabled, Json.NET would create the named class. Here the object must
        // stay plain data, and the date must stay a string, since parsing could change its offset.
        var read = Json.Read<Dictionary<string, object>>(
            """{"a":{"$type":"System.IO.FileInfo","fileName":"x"},"date":"2026-01-02T03:04:05+02:00"}"""
        )!;
        Assert.IsType<Newtonsoft.Json.Linq.JObject>(read["a"]);
        Assert.Equal("2026-01-02T03:04:05+02:00", read["date"]);
    }

    /// <summary>
    /// The secrets contain an escaped quote, follow a space before the colon, are cut off, or sit
    /// in JSON that is itself a string with escaped quotes.
    /// </summary>
    [Theory]
    [InlineData("""{"password":"p,\"q}","n":1}""")]
    [InlineData("""{"authToken" : "p,\"q}","n":1}""")]
    [InlineData("""{"refresh_token":"p,""")]
    [InlineData("""{"inner":"{\"password\":\"p,q}\",\"n\":1}" *""")]
    public void Broken_text_is_logged_without_its_secrets(string text)
    {
        Assert.DoesNotContain("p,", Json.Masked(text));
        // Each text contains an "n", in the third just within the key, so a mask that returned
        // nothing would fail.
        Assert.Equal(text.Contains("n"), Json.Masked(text).Contains("n"));
    }

    /// <summary>Players' levels can be this long, and a slow mask would delay the player.</summary>
    [Fact]
    public void A_long_text_is_masked_quickly()
    {
        // The value repeats a word that also occurs in secret keys, followed by a quote and
        // 400,000 spaces. A mask that scanned the rest anew from each of the 80,000 places would
        // need some 32 billion steps.
        var text = $$"""{"level":"{{string.Concat(Enumerable.Repeat("token", 80_000))}}\"{{new string(' ', 400_000)}}","password":"p,"}""";
        var watch = System.Diagnostics.Stopwatch.StartNew();
        Assert.DoesNotContain("p,", Json.Masked(text));
        Assert.InRange(watch.Elapsed.TotalSeconds, 0, 5);
    }
}
