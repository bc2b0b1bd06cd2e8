using System.Globalization;

namespace Velmora;

/// <summary>Draws the order of the sheep and how each number is written.</summary>
public static class CountingSheep
{
    public readonly record struct Sheep(int Number, string Text);

    /// <param name="forms">Random for the terms of sums and differences.</param>
    public static Sheep[] Make(int count, string equationOperators, ISeededRandom random, ISeededRandom forms)
    {
        var order = Enumerable.Range(1, count).ToArray();
        for (var i = 0; i < count; i++)
        {
            var other = (i + random.Range(1, count)) % count;
            (order[i], order[other]) = (order[other], order[i]);
        }
        return order
            .Select(number =>
            {
                var code = equationOperators[random.Range(0, equationOperators.Length)];
                var text = VelmoraMath.ToComplicatedForm(number, code, false, true, forms);
                return new Sheep(number, text == "" ? number.ToString(CultureInfo.InvariantCulture) : text);
            })
            .ToArray();
    }
}
