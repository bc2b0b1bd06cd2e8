namespace Engine;

/// <summary>
/// Mixes all playing sounds. A sound device pulls the mix from its own thread; without a device, sounds advance silently with
/// the frames.
/// </summary>
public sealed class Mixer(Clock clock)
{
    public const int Rate = 44100;

    // Seconds. A short sound that loads later than this is dropped: it would no longer match what the player sees.
    private const double MaxStartDelay = 0.3;

    // Equal sounds within this many seconds play as one, and at most three play at a time. Otherwise they would add up to a
    // bang.
    private const double SameSoundGap = 0.045;
    private const int MaxEqual = 3;

    private const float MaxPeak = 0.8f,
        PressTime = 0.001f,
        EaseTime = 0.4f,
        FadeTime = 0.1f;

    private readonly Lock _lock = new();
    private readonly List<Voice> _voices = [];

    /// <summary>
    /// Gains of the whole mix. <c>_press</c> falls while many sounds are loud together, <c>_fade</c> while the app is in the
    /// background.
    /// </summary>
    private float _press = 1,
        _fade = 1;

    /// <summary>Volume of all sounds except music.</summary>
    public float EffectsVolume { get; set; } = 1;

    /// <summary>Set while the app is in the background. Sounds are muted and do not advance.</summary>
    public bool Silent { get; set; }

    /// <summary>Set while a sound device pulls the mix.</summary>
    internal bool HasDevice { get; set; }

    public Voice Play(string key, float pitch = 1, float volume = 1, bool loop = false) =>
        Start(
            new Voice(key, SoundClip.Load(key))
            {
                Pitch = pitch,
                Volume = volume,
                Loop = loop,
            }
        );

    public Voice PlayMusic(string key, float volume) =>
        Start(
            new Voice(key, SoundClip.Load(key))
            {
                Volume = volume,
                Loop = true,
                Music = true,
            }
        );

    /// <returns>The voice, or an equal one that started just before and stands for both.</returns>
    internal Voice Start(Voice voice)
    {
        var asked = voice.Asked = clock.RawTime;
        lock (_lock)
        {
            if (!voice.Loop)
            {
                var equal = _voices.FindAll(other => other.Playing && !other.Loop && other.Key == voice.Key);
                if (equal.Count > 0 && asked - equal[^1].Asked < SameSoundGap)
                    return equal[^1];
                if (equal.Count >= MaxEqual)
                    equal[0].Stop();
            }
            _voices.Add(voice);
        }
        voice.Loading.ContinueWith(
            loaded =>
            {
                if (loaded.Result == null || (!voice.Loop && clock.RawTime - asked > MaxStartDelay))
                    voice.End();
            },
            TaskContinuationOptions.ExecuteSynchronously
        );
        return voice;
    }

    /// <summary>Loads sounds in advance, so that the first play has no delay.</summary>
    public static void Warm(params IEnumerable<string> keys)
    {
        foreach (var key in keys)
            _ = SoundClip.Load(key);
    }

    /// <summary>Stops all short sounds at once. Loops and music continue.</summary>
    public void StopOneShots()
    {
        lock (_lock)
        {
            foreach (var voice in _voices)
            {
                if (!voice.Loop)
                    voice.Stop();
            }
        }
    }

    public void StopAll()
    {
        lock (_lock)
        {
            foreach (var voice in _voices)
                voice.Stop();
        }
    }

    public bool IsPlaying(string key)
    {
        lock (_lock)
            return _voices.Exists(voice => voice.Playing && voice.Key == key);
    }

    /// <summary>Runs once a frame. Advances the sounds while there is no device.</summary>
    internal void Run()
    {
        if (HasDevice || _voices.Count == 0)
            return;
        lock (_lock)
        {
            foreach (var voice in _voices)
            {
                if (voice.Playing && voice.Ready())
                    voice.Advance(clock.RawDelta * voice.Clip!.Rate * voice.Pitch);
            }

            _voices.RemoveAll(static voice => !voice.Playing);
        }
    }

    /// <summary>Writes the next part of the mix, with left and right samples in turn.</summary>
    internal void Mix(Span<float> output)
    {
        output.Clear();
        if (Silent && _fade == 0)
            return;
        lock (_lock)
        {
            foreach (var voice in _voices)
            {
                if (voice.Ready())
                    Add(voice, output);
                // A stopped voice fades out within one last part.
                if (!voice.Playing && voice.Gain is not > 0)
                    voice.End();
            }
            _voices.RemoveAll(static voice => voice.Over);
        }
        Press(output);
        var change = output.Length / 2f / (FadeTime * Rate);
        Scale(output, ref _fade, Silent ? MathF.Max(_fade - change, 0) : MathF.Min(_fade + change, 1), output.Length / 2);
    }

    /// <summary>
    /// Limiter: lowers the volume quickly while the mix is too loud, then raises it slowly. Cut-off waves would crackle.
    /// </summary>
    private void Press(Span<float> output)
    {
        var peak = MaxPeak;
        foreach (var sample in output)
            peak = MathF.Max(peak, MathF.Abs(sample));
        var (goal, frames) = (MaxPeak / peak, output.Length / 2);
        if (goal < _press)
            Scale(output, ref _press, goal, (int)(PressTime * Rate));
        else
            Scale(output, ref _press, MathF.Min(goal, _press + frames / (EaseTime * Rate)), frames);
        // Samples from before the gain had fallen are bent softly below the limit.
        foreach (ref var sample in output)
        {
            if (MathF.Abs(sample) > MaxPeak)
                sample = MathF.Sign(sample) * (MaxPeak + (1 - MaxPeak) * MathF.Tanh((MathF.Abs(sample) - MaxPeak) / (1 - MaxPeak)));
        }
    }

    /// <summary>Multiplies the samples by a gain that reaches its goal within this many frames.</summary>
    private static void Scale(Span<float> output, ref float gain, float goal, int frames)
    {
        if (gain == 1 && goal == 1)
            return;
        var (from, rise) = (gain, (goal - gain) / frames);
        for (var i = 0; i < output.Length; i++)
            output[i] *= i / 2 < frames ? from + rise * (i / 2 + 1) : goal;
        gain = goal;
    }

    private void Add(Voice voice, Span<float> output)
    {
        var clip = voice.Clip!;
        var samples = clip.Samples;
        var right = clip.Channels > 1 ? 1 : 0;
        var goal = voice.Playing ? voice.Volume * (voice.Music ? 1 : EffectsVolume) / short.MaxValue : 0;
        var gain = voice.Gain ?? goal;
        var rise = (goal - gain) / (output.Length / 2);
        var step = (double)clip.Rate / Rate * voice.Pitch;
        for (var i = 0; i < output.Length && !voice.Over; i += 2)
        {
            var frame = (int)voice.At;
            var next =
                frame + 1 < clip.Frames ? frame + 1
                : voice.Loop ? 0
                : frame;
            var share = (float)(voice.At - frame);
            int a = frame * clip.Channels,
                b = next * clip.Channels;
            gain += rise;
            output[i] += (samples[a] + (samples[b] - samples[a]) * share) * gain;
            output[i + 1] += (samples[a + right] + (samples[b + right] - samples[a + right]) * share) * gain;
            voice.Advance(step);
        }
        voice.Gain = goal;
    }
}
