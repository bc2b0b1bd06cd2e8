namespace Engine;

/// <summary>One playing sound. Pitch and volume may change while it plays; a negative pitch plays it backwards.</summary>
public sealed class Voice
{
    internal readonly Task<SoundClip?> Loading;
    internal double At = double.NaN;
    private double _from;
    internal bool Music;
    private volatile bool _ended;

    internal Voice(string key, Task<SoundClip?> loading) => (Key, Loading) = (key, loading);

    public string Key { get; }
    public float Pitch { get; set; } = 1;
    public float Volume { get; set; } = 1;
    public bool Loop { get; set; }
    public bool Playing => !_ended;

    internal SoundClip? Clip => Loading.IsCompletedSuccessfully ? Loading.Result : null;

    /// <summary>Seconds from the beginning.</summary>
    public double Position
    {
        get => Clip is { } clip && !double.IsNaN(At) ? At / clip.Rate : _from;
        set => (_from, At) = (value, double.NaN);
    }

    public void Stop() => _ended = true;

    /// <summary>Plays the present pass to its end.</summary>
    public void StopAfterPass() => Loop = false;

    /// <summary>False until the sound has been read.</summary>
    internal bool Ready()
    {
        if (_ended || Clip is not { } clip) return false;
        if (double.IsNaN(At)) At = Pitch < 0 ? clip.Frames - 1 : _from * clip.Rate % clip.Frames;
        return true;
    }

    /// <summary>Moves on by this many source frames; ends or begins again where the sound does.</summary>
    internal void Advance(double frames)
    {
        var length = Clip!.Frames;
        At += frames;
        if (At >= 0 && At < length) return;
        if (Loop && length > 0) At -= Math.Floor(At / length) * length;
        else _ended = true;
    }
}
