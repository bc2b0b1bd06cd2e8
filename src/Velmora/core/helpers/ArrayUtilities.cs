namespace Velmora;

public static class ArrayUtilities
{
    private static int seed;

    /// <summary>The value for a level. Levels above the end of the table use the last value.</summary>
    public static int BestIntValueInArray(int[]? arr, int i) => arr is { Length: > 0 } && i >= 0 ? arr[Math.Min(i, arr.Length - 1)] : 0;

    /// <summary>The value for a level. Levels above the end of the table use the last value.</summary>
    public static string BestStringValueInArray(string?[]? arr, int i) =>
        arr is { Length: > 0 } && i >= 0 ? arr[Math.Min(i, arr.Length - 1)]?.Trim() ?? "" : "";

    public static T RandomDifferent<T>(T[] array) => array[Random.Shared.Next(array.Length)];

    /// <summary>A random element that differs from <paramref name="notEqual"/>. Gives up after 100 draws.</summary>
    public static T RandomDifferent<T>(T[] array, T notEqual)
    {
        var drawn = RandomDifferent(array);
        if (notEqual is null)
            return drawn;
        for (var draws = 0; draws < 100 && EqualityComparer<T>.Default.Equals(drawn, notEqual); draws++)
            drawn = RandomDifferent(array);
        return drawn;
    }

    /// <summary>A shuffled copy.</summary>
    public static T[] Shuffle<T>(T[] t)
    {
        var shuffled = Reverse(t);
        seed = unchecked(seed + 12123);
        var random = new Random(unchecked(seed * (int)App.Clock.Time));
        for (var n = shuffled.Length; n > 1; n--)
        {
            var k = random.Next(n);
            (shuffled[n - 1], shuffled[k]) = (shuffled[k], shuffled[n - 1]);
        }
        return shuffled;
    }

    /// <summary>A copy in reverse order.</summary>
    public static T[] Reverse<T>(T[] arr)
    {
        var reversed = (T[])arr.Clone();
        Array.Reverse(reversed);
        return reversed;
    }

    /// <summary>The largest of the first <c>range</c> numbers, or -1 if all are lower.</summary>
    public static int GetMax(int[] arr, int range)
    {
        if (range == 0 || arr.Length < range)
        {
            throw new ArgumentException(
                $"range was zero or exceeded array length. array was length {arr.Length}, range requested was: {range}"
            );
        }

        var max = -1;
        for (var i = 0; i < range; i++)
            max = Math.Max(max, arr[i]);
        return max;
    }
}
