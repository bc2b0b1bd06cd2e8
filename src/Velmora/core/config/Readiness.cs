namespace Velmora;

/// <summary>Who waits for something to be ready hears of it once, also when another's callback fails.</summary>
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

    /// <param name="who">For the log.</param>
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
