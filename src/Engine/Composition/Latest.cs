namespace Engine;

/// <summary>
/// Tells late answers from current ones. After each await of a load ask the token: it is stale when a newer load began,
/// or when the component was hidden or went back to its pool meanwhile.
/// </summary>
public sealed class Latest(Component owner) : IDisposable
{
    private int _version;
    private bool _tied;

    public readonly struct Token(Latest latest, int version)
    {
        public bool Stale => latest._version != version;
    }

    public Token Begin()
    {
        if (!_tied)
        {
            _tied = true;
            owner.UntilHidden.Add(this);
        }
        return new(this, ++_version);
    }

    /// <summary>Makes the present token stale.</summary>
    public void Dispose()
    {
        _version++;
        _tied = false;
    }
}
