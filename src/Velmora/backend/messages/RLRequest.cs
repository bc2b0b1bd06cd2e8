namespace Velmora;

/// <summary>The record of one request, and its way to the game server.</summary>
public class RLRequest : RLObject
{
    Action<RLObject>? _onSuccess;
    Action<RLObject>? _onError;

    public RLRequest(string type) : base("." + type) { }

    public RLRequest(IDictionary<string, object?> map) : base(map) { }

    public new RLRequest AddString(string key, string? value) => With(key, value);
    public new RLRequest AddNumber(string key, long value) => With(key, value);
    public new RLRequest AddBoolean(string key, bool value) => With(key, value);
    public new RLRequest AddObject(string key, RLData value) => With(key, value.BaseData);
    public new RLRequest AddStringList(string key, IList<string> value) => With(key, value);

    public RLRequest DeepCopy() => new(_data) { _onSuccess = _onSuccess, _onError = _onError };

    RLRequest With(string key, object? value)
    {
        Add(key, value);
        return this;
    }
}
