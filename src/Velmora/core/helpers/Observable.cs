// Has its own namespace, because R3 also has a class named Observable.
namespace Velmora.Ambrel;

/// <summary>A value that calls its listeners after every assignment, even of the same value.</summary>
public sealed class Observable<T>(T inVal = default!)
{
    private T _value = inVal;

    /// <summary>Listeners, called in this order.</summary>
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
