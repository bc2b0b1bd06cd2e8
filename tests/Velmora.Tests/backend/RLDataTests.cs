/*
 * Pins down how RLObject and RLRequestData parse, convert and write JSON. The parser is lenient
 * inside an object but returns null if there is no complete object, and the number getters return
 * null where a value doesn't fit and never wrap or throw in these cases. Key order is kept, so
 * results are compared as text.
 */
namespace Velmora.Tests;

public class RLDataTests
{
    [Theory]
    [InlineData("2.5", 2)]
    [InlineData("3.5", 4)]
    [InlineData("-2.5", -2)]
    [InlineData("7", 7)]
    [InlineData("3e9", null)]
    [InlineData("-Infinity", null)]
    [InlineData("\"12\"", null)]
    [InlineData("true", null)]
    [InlineData("null", null)]
    public void A_32_bit_integer_is_rounded_to_even_or_null(string json, int? expected)
    {
        var record = RLObject.FromJson($"{{\"n\":{json}}}")!;
        Assert.True(record.ContainsKey("n"));
        Assert.Equal(expected, record.GetInt("n"));
        // In a list, elements that don't convert are dropped and not kept as null: 2.5 with "x"
        // gives [2], and 3e9 with "x" gives an empty list.
        Assert.Equal(expected is { } n ? [n] : [], RLObject.FromJson($"{{\"n\":[{json},\"x\"]}}")!.GetIntList("n")!);
    }

    [Fact]
    public void A_64_bit_integer_keeps_all_its_bits_and_does_not_overflow()
    {
        // A double holds whole numbers exactly only up to 2^53, about 9e15, so this value would
        // change if it passed through one.
        var record = new RLRequestData().AddNumber("ms", 1_799_999_999_999_999_999);
        Assert.Equal(1_799_999_999_999_999_999, record.GetLong("ms"));
        Assert.Null(record.GetInt("ms"));
        Assert.Equal("{\"ms\":1799999999999999999}", record.JSON);
        // One more than long.MaxValue gives null; long.MinValue in the next line still fits.
        Assert.Null(RLObject.FromJson("{\"n\":9223372036854775808}")!.GetNumber("n"));
        Assert.Equal(long.MinValue, RLObject.FromJson("{\"n\":-9223372036854775808}")!.GetNumber("n"));
    }

    [Theory]
    [InlineData("")]
    [InlineData("[1]")]
    [InlineData("[{},what]")]
    [InlineData("{\"a\" 1}")]
    [InlineData("{\"a\":1")]
    [InlineData("{\"a\":}")]
    [InlineData("{a:1}")]
    [InlineData("{\"a\":\"\\u12x4\"}")]
    [InlineData("{\"a\":\"\\u12")]
    public void Text_without_a_JSON_object_gives_null(string json) => Assert.Null(RLObject.FromJson(json));

    /// <summary>
    /// A repeated key keeps its first place and takes the last value. Empty list elements, text
    /// after the object and the unknown escape \q are dropped, and an unknown word becomes null.
    /// </summary>
    [Theory]
    [InlineData("{\"a\":1,\"b\":2,\"a\":3}", "{\"a\":3,\"b\":2}")]
    [InlineData(" { \"a\" : [ 1 , , null , { \"b\" : [] } ] } tail", "{\"a\":[1,null,{\"b\":[]}]}")]
    [InlineData("{\"b\":what,\"c\":1.5e3}", "{\"b\":null,\"c\":1500}")]
    [InlineData("{\"a\":\"\\u00e9\\t\\\"\\/\\q\"}", "{\"a\":\"\\u00e9\\t\\\"/\"}")]
    [InlineData("{\"a\":true,\"b\":-0.25}", "{\"a\":true,\"b\":-0.25}")]
    public void Parsed_text_is_written_in_the_same_form(string json, string expected) =>
        Assert.Equal(expected, RLObject.FromJson(json)!.JSON);

    /// <summary>
    /// A stack overflow can't be caught in .NET and would end the whole test process, so the parser
    /// has to give up on such depth by itself.
    /// </summary>
    [Fact]
    public void Very_deep_nesting_gives_null_and_does_not_crash() => Assert.Null(RLObject.FromJson("{\"a\":" + new string('[', 1_000_000)));

    [Fact]
    public void Written_JSON_is_valid()
    {
        // NaN has no form in JSON and is written as null. The second "a" replaces the first value
        // but stays in front.
        var record = new RLRequestData()
            .AddString("a", "é\t\"")
            .Add("b", double.NaN)
            .Add("c", DayOfWeek.Monday)
            .Add("d", 'x')
            .AddStringList("e", ["1", "2"])
            .AddObject("f", new RLRequestData().AddBoolean("g", false))
            .AddString("h", null)
            .Add("a", 1.5f);
        Assert.Equal("{\"a\":1.5,\"b\":null,\"c\":\"Monday\",\"d\":\"x\",\"e\":[\"1\",\"2\"],\"f\":{\"g\":false},\"h\":null}", record.JSON);
        Assert.Equal("\"\\u00e9\\t\\\"\"", RLJson.To("é\t\""));
    }

    [Fact]
    public void Nested_objects_are_shared_and_lists_of_objects_are_copied()
    {
        var record = RLObject.FromJson("{\"one\":{\"n\":1},\"many\":[{\"n\":1},2,{\"n\":3}]}")!;
        Assert.Same(record.GetObject("one"), record.GetRLData("one"));
        var many = record.GetRLDataList("many")!;
        Assert.Equal([1, 3], many.Select(r => r.GetInt("n")!.Value));
        // Each call builds new objects for the list, so a change to one is not seen in the next
        // call's list. The nested object above is one shared instance.
        Assert.NotSame(many[0], record.GetRLDataList("many")![0]);
        Assert.Equal(2, new RLEnumerable<RLData>(record.GetObjectList("many"), r => r).Count());
        Assert.Empty(new RLEnumerable<RLData>(null, r => r));
    }
}
