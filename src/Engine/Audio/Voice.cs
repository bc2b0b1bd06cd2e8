namespace Engine;

/// <summary>One playing sound. Pitch and volume may change while it plays; a negative pitch plays it backwards.</summary>
public sealed class Voice
{
    internal readonly Task<SoundClip?> Loading;
    internal bool Music;

    /// <summary>Raw clock time at which the sound was requested.</summary>
    internal double Asked;

    /// <summary>
    /// Gain at the end of the last part; null before the first. The next part starts with it, because a jump would be heard as
    /// a crack.
    /// </summary>
    internal float? Gain;

    // Requested position in seconds, NaN for none. Set on the main thread, read by the thread that mixes.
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

    /// <summary>Index of the next source frame.</summary>
    internal double At => _at;

    /// <summary>Whether the voice has ended and can be removed.</summary>
    internal bool Over => _over;

    /// <summary>Seconds from the beginning.</summary>
    public double Position
    {
        get => Volatile.Read(ref _seek) is var asked && !double.IsNaN(asked) ? asked : _at / Clip!.Rate;
        set => Volatile.Write(ref _seek, Math.Max(0, value));
    }

    public void Stop() => _stopped = true;

    /// <summary>Plays the current loop to its end, then stops.</summary>
    public void StopAfterPass() => Loop = false;

    internal void End() => _over = true;

    /// <summary>False until the sound has loaded.</summary>
    internal bool Ready()
    {
        if (_over || Clip is not { } clip)
            return false;
        var asked = Interlocked.Exchange(ref _seek, double.NaN);
        if (!double.IsNaN(asked))
            _at = asked == 0 && Pitch < 0 ? clip.Frames - 1 : asked * clip.Rate % clip.Frames;
        return true;
    }

    /// <summary>Advances by this many source frames. At the end the voice stops, or starts again when it loops.</summary>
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
        // Rounding can give the very end, where there is no sample.
        if (_at >= length)
            _at = 0;
    }
}
