using System.Collections;

namespace Velmora;

/// <summary>The objects of a list as typed views. Each enumeration creates new ones. Skips other elements.</summary>
public sealed class RLEnumerable<T>(List<object?>? list, Func<RLData, T> creator) : IEnumerable<T>
{
    private readonly List<object?> m_list = list ?? [];

    public IEnumerator<T> GetEnumerator()
    {
        foreach (var item in m_list)
        {
            if (item is IDictionary<string, object?> map)
                yield return creator(new RLData(map));
        }
    }

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
