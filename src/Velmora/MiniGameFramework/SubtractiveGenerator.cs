/*
 * Produces repeatable integers and fractions from a table of 55 numbers. The constructor fills and
 * mixes the table from the seed. Draw then subtracts one entry from another, stores the result
 * back and returns it, and both Sample and Next build on it. Each draw changes the table and both
 * positions, so a result depends on how many draws came before.
 */
namespace Velmora;

/// <summary>A subtractive pseudo-random generator. Each seed always gives the same sequence.</summary>
internal sealed class SubtractiveGenerator
{
    private const int Modulus = int.MaxValue;
    private const double ToUnit = 4.656612875245797e-10;

    private readonly int[] _table = new int[56];
    private int _first;
    private int _second = 21;

    public SubtractiveGenerator(int seed)
    {
        unchecked
        {
            // Math.Abs throws for int.MinValue, so that seed is mapped to int.MaxValue. Seeds 5
            // and -5 give the same sequence.
            var value = 161803398 - (seed == int.MinValue ? int.MaxValue : Math.Abs(seed));
            _table[55] = value;
            var next = 1;
            for (var i = 1; i < 55; i++)
            {
                // 21 and 55 share no factor, so i from 1 to 54 reaches each slot from 1 to 54
                // once: 21, 42, 8 and so on.
                var slot = 21 * i % 55;
                _table[slot] = next;
                next = value - next;
                if (next < 0)
                    next += Modulus;
                value = _table[slot];
            }
            for (var round = 0; round < 4; round++)
            {
                for (var i = 1; i < 56; i++)
                {
                    _table[i] -= _table[1 + (i + 30) % 55];
                    if (_table[i] < 0)
                        _table[i] += Modulus;
                }
            }
        }
    }

    /// <summary>A number from 0 to below 1.</summary>
    public double Sample() => Draw() * ToUnit;

    /// <summary>
    /// The result is below max, but equal bounds return min and still use up a draw.
    /// </summary>
    public int Next(int min, int max)
    {
        if (min > max)
            throw new ArgumentOutOfRangeException(nameof(min), $"{min} is above {max}");
        var range = (long)max - min;
        if (range <= int.MaxValue)
            return (int)(Sample() * range) + min;

        // One draw has too few values for such a large range, so a second one decides the sign.
        var wide = Draw();
        if (Draw() % 2 == 0)
            wide = -wide;
        // Shifts wide from ±(Modulus - 1) to 0 up to 2 * Modulus - 2, so the quotient stays below
        // 1.
        return (int)((long)((wide + (Modulus - 1.0)) / (2.0 * Modulus - 1) * range) + min);
    }

    private int Draw()
    {
        if (++_first == 56)
            _first = 1;
        if (++_second == 56)
            _second = 1;
        var result = unchecked(_table[_first] - _table[_second]);
        // Keeps the result below Modulus, so that Sample stays below 1.
        if (result == Modulus)
            result--;
        if (result < 0)
            result += Modulus;
        return _table[_first] = result;
    }
}
