// In a namespace of its own, because the streams of R3 have the same name.
namespace Velmora.Ambrel;

/// <summary>A value that tells its listeners about every assignment, also of the same value.</summary>
public sealed class Observable<T>(T inVal = default!)
{
    private T _value = inVal;

    /// <summary>Called in this order.</summary>
    public readonly List<Action<T>> OnChanged = [];

    public T Value
    {
        get => _value;
        set
        {
            _value = value;
            foreach (var listener in OnChanged.ToArray())
                listener(value);
        }
    }

    public override string ToString() => _value!.ToString()!;

    public static implicit operator T(Observable<T> observable) => observable.Value;
}
