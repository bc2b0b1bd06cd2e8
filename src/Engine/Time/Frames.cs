namespace Engine;

/// <summary>
/// Runs actions in a later phase. Each call returns a handle that cancels the action. An action that is added during its own
/// phase runs in the next frame.
/// </summary>
public static class Frames
{
    /// <summary>Runs after the regular updates of the next frame.</summary>
    public static IDisposable Next(Action action) => App.Host.OneShots.Add(action, App.Clock.Frame + 1);

    /// <summary>Continues in the next frame. Await it between the steps of long work, so that no frame takes too long.</summary>
    public static Task Pass()
    {
        var passed = new TaskCompletionSource();
        Next(passed.SetResult);
        return passed.Task;
    }

    /// <summary>Runs once with the next late updates.</summary>
    public static IDisposable NextLate(Action action) => App.Host.LateShots.Add(action);

    /// <summary>Runs in this frame, after the layout.</summary>
    public static IDisposable AfterLayout(Action action) => App.Host.LaidOutShots.Add(action);

    /// <summary>Runs in this frame, after drawing.</summary>
    public static IDisposable End(Action action) => App.Host.EndShots.Add(action);

    public static IDisposable EndOfNext(Action action) => App.Host.EndShots.Add(action, App.Clock.Frame + 1);
}

/// <summary>The single actions of one phase.</summary>
internal sealed class ShotList
{
    private sealed class Shot(Action action, long frame) : IDisposable
    {
        public Action? Action = action;
        public readonly long Frame = frame;

        public void Dispose() => Action = null;
    }

    private readonly List<Shot> _shots = [];
    private readonly List<Shot> _due = [];

    public IDisposable Add(Action action, long notBefore = 0)
    {
        var shot = new Shot(action, notBefore);
        _shots.Add(shot);
        return shot;
    }

    public void Run(long frame)
    {
        if (_shots.Count == 0)
            return;
        for (var i = 0; i < _shots.Count; i++)
        {
            if (_shots[i].Frame <= frame)
                _due.Add(_shots[i]);
        }

        _shots.RemoveAll(_due.Contains);
        foreach (var shot in _due)
        {
            try
            {
                shot.Action?.Invoke();
            }
            catch (Exception e)
            {
                Log.Error("A delayed action failed", e);
            }
        }

        _due.Clear();
    }
}
