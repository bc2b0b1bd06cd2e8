namespace Engine;

/// <summary>
/// Detects outdated answers. After each await of a load, check the token: it is stale when a newer load began, or when the
/// component was hidden or returned to its pool in the meantime.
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

    /// <summary>Makes the current token stale.</summary>
    public void Dispose()
    {
        _version++;
        _tied = false;
    }
}
