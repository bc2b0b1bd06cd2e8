namespace Velmora;

/// <summary>Calls each waiting callback once when something is ready, even if another callback fails.</summary>
internal sealed class Readiness
{
    private List<Action<bool>> _waiting = [];

    public bool Reached { get; private set; }

    public void Notify(Action<bool>? callback)
    {
        if (callback == null)
            return;
        if (Reached)
            callback(true);
        else
            _waiting.Add(callback);
    }

    /// <param name="who">Name for the log.</param>
    public void Reach(string who)
    {
        Reached = true;
        var waiting = _waiting;
        _waiting = [];
        foreach (var callback in waiting)
        {
            try
            {
                callback(true);
            }
            catch (Exception e)
            {
                Log.Error($"A callback that waited for {who} failed", e);
            }
        }
    }

    public void Lose() => Reached = false;

    public void Forget() => _waiting.Clear();
}
