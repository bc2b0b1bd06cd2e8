namespace Velmora;

/// <summary>
/// Picks from a list that may change, but never the same index twice in a row. It does not use the random numbers of the round.
/// </summary>
public sealed class WeightedRandom<T>
{
    private readonly List<T> _elements;
    private readonly List<float> _weights;
    private readonly float _adjustPercent,
        _initialWeight;
    private int _lastIndex;

    /// <param name="adjustPercent">Percentage of its weight that an item keeps after it was picked.</param>
    public WeightedRandom(List<T> elements, float adjustPercent, float initialWeight)
    {
        (_elements, _adjustPercent, _initialWeight) = (elements, adjustPercent, initialWeight);
        _weights = [.. elements.Select(_ => initialWeight)];
    }

    public T? GetRandom()
    {
        if (_elements.Count < 2)
            return _elements.FirstOrDefault();
        while (_weights.Count < _elements.Count)
            _weights.Add(_initialWeight);
        while (true)
        {
            var index = Draw();
            if (index < 0)
                return _elements[Random.Shared.Next(_elements.Count)];
            if (index == _lastIndex)
                continue;
            _lastIndex = index;
            AdjustWeight(index);
            return _elements[index];
        }
    }

    private int Draw()
    {
        var left = Random.Shared.NextSingle() * _weights.Sum();
        for (var i = 0; i < _elements.Count; i++)
        {
            if ((left -= _weights[i]) <= 0)
                return i;
        }

        return -1;
    }

    private void AdjustWeight(int index)
    {
        for (var i = 0; i < _weights.Count; i++)
            _weights[i] = i == index ? _weights[i] * _adjustPercent / 100 : _initialWeight;
    }
}
