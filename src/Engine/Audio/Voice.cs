namespace Engine;

/// <summary>One playing sound. Pitch and volume may change while it plays; a negative pitch plays it backwards.</summary>
public sealed class Voice
{
    internal readonly Task<SoundClip?> Loading;
    internal bool Music;

    /// <summary>When it was asked for, in the clock's raw time.</summary>
    internal double Asked;

    /// <summary>How loud the last stretch ended; the next one starts there, so that no change is heard as a crack.</summary>
    internal float? Gain;

    // Asked for on the main thread, taken by the thread that mixes.
    private double _seek;
    private double _at;
    private volatile bool _stopped,
        _over;

    internal Voice(string key, Task<SoundClip?> loading) => (Key, Loading) = (key, loading);

    public string Key { get; }
    public float Pitch { get; set; } = 1;
    public float Volume { get; set; } = 1;
    public bool Loop { get; set; }
    public bool Playing => !_stopped && !_over;

    internal SoundClip? Clip => Loading.IsCompletedSuccessfully ? Loading.Result : null;

    /// <summary>The source frame that comes next.</summary>
    internal double At => _at;

    /// <summary>Nothing of it will be heard any more.</summary>
    internal bool Over => _over;

    /// <summary>Seconds from the beginning.</summary>
    public double Position
    {
        get => Volatile.Read(ref _seek) is var asked && !double.IsNaN(asked) ? asked : _at / Clip!.Rate;
        set => Volatile.Write(ref _seek, Math.Max(0, value));
    }

    public void Stop() => _stopped = true;

    /// <summary>Plays the present pass to its end.</summary>
    public void StopAfterPass() => Loop = false;

    internal void End() => _over = true;

    /// <summary>False until the sound has been read.</summary>
    internal bool Ready()
    {
        if (_over || Clip is not { } clip)
            return false;
        var asked = Interlocked.Exchange(ref _seek, double.NaN);
        if (!double.IsNaN(asked))
            _at = asked == 0 && Pitch < 0 ? clip.Frames - 1 : asked * clip.Rate % clip.Frames;
        return true;
    }

    /// <summary>Moves on by this many source frames; ends or begins again where the sound does.</summary>
    internal void Advance(double frames)
    {
        var length = Clip!.Frames;
        _at += frames;
        if (_at >= 0 && _at < length)
            return;
        if (!Loop || !double.IsFinite(_at))
        {
            _at = 0;
            _over = true;
            return;
        }
        _at -= Math.Floor(_at / length) * length;
        // Just before the beginning rounds to the very end, where there is no sample.
        if (_at >= length)
            _at = 0;
    }
}
