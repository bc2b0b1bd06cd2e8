/*
 * Checks small value types on their own, without a host: colours, gradients, curves, the slot map
 * and noise. Each test builds its input, calls the type and compares exact results or ranges, so
 * no state is shared and the order of tests does not matter.
 */
namespace Engine.Tests;

public sealed class ValuesTests
{
    /// <summary>
    /// A three-digit form doubles its digits, the hash is optional, case does not matter, and ToHex
    /// leaves out the alpha of an eight-digit form.
    /// </summary>
    [Theory]
    [InlineData("#F80", "#FF8800")]
    [InlineData("0ccCAD", "#0CCCAD")]
    [InlineData("#11223344", "#112233")]
    [InlineData("Lime", "#00FF00")]
    public void Colours_are_read_in_all_forms(string text, string hex) => Assert.Equal(hex, Rgba.Parse(text).ToHex());

    [Theory]
    [InlineData("")]
    [InlineData(null)]
    [InlineData("#12")]
    [InlineData("#GGGGGG")]
    [InlineData("##FFF")]
    [InlineData("+12345")]
    public void Invalid_colours_give_the_fallback(string? text)
    {
        Assert.Equal(default, Rgba.Parse(text));
        Assert.Equal(Rgba.Grey, Rgba.Parse(text, Rgba.Grey));
    }

    [Fact]
    public void Gradients_keep_colour_and_alpha_apart()
    {
        // At 0.25 the colour is halfway between its first two keys, while alpha runs over its own
        // two keys and is 0.25. Beyond 1 the last keys hold.
        var gradient = new Gradient([new("#000", 0), new("#F00", 0.5f), new("#FFF", 1)], [new(0, 0), new(1, 1)]);
        Assert.Equal(new Rgba(0.5f, 0, 0, 0.25f), gradient.At(0.25f));
        Assert.Equal(new Rgba(1, 1, 1, 1), gradient.At(2));
        Assert.Equal(gradient, new Gradient(gradient.Colours.Reverse(), gradient.Alphas));
    }

    [Fact]
    public void A_curve_passes_its_keys_and_is_constant_outside()
    {
        var curve = Curve.Through((0, 0), (0.5f, 1), (1, 0));
        Assert.Equal([0, 0, 1, 0, 0], new[] { -1f, 0, 0.5f, 1, 2 }.Select(curve.At));
        Assert.InRange(curve.At(0.25f), 0.5f, 1);
    }

    [Fact]
    public void A_slot_map_fills_the_slot_freed_last()
    {
        var map = new SlotMap<string, int>
        {
            ["a"] = 1,
            ["b"] = 2,
            ["c"] = 3,
            ["d"] = 4,
        };
        // The slots of a and c are now free. The key e takes c's, freed last, f takes a's, and g
        // finds none and goes to the end.
        map.Remove("a");
        map.Remove("c");
        map["e"] = 5;
        map["b"] = 20;
        Assert.Equal(["b", "e", "d"], map.Select(entry => entry.Key));
        map["f"] = 6;
        map["g"] = 7;
        Assert.Equal(["f", "b", "e", "d", "g"], map.Select(entry => entry.Key));
        Assert.Equal((5, 20), (map.Count, map["b"]));
    }

    [Fact]
    public void Noise_is_smooth_and_fills_its_range()
    {
        // Neighbouring samples lie about 0.01 apart, and the line begins at negative coordinates.
        var line = Enumerable.Range(0, 20000).Select(i => Noise.At(i * 0.01f - 100, i * 0.003f)).ToArray();
        Assert.All(line, value => Assert.InRange(value, 0, 1));
        Assert.All(line.Zip(line.Skip(1)), pair => Assert.InRange(MathF.Abs(pair.First - pair.Second), 0, 0.03f));
        Assert.True(line.Min() < 0.2f && line.Max() > 0.8f, $"{line.Min()} to {line.Max()}");
    }
}
