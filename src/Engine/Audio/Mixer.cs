namespace Engine;

/// <summary>
/// Mixes any number of sounds. A device pulls the mix from its own thread; without one the frames move the sounds on in silence.
/// </summary>
public sealed class Mixer(Clock clock)
{
    public const int Rate = 44100;

    // A short sound that was not there in time would come as a surprise.
    private const double LatestStart = 0.3;

    private readonly Lock _lock = new();
    private readonly List<Voice> _voices = [];

    /// <summary>Volume of everything but the music.</summary>
    public float EffectsVolume { get; set; } = 1;

    /// <summary>The app is in the background: nothing sounds and nothing moves on.</summary>
    public bool Silent { get; set; }

    /// <summary>Somebody pulls the mix.</summary>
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

    internal Voice Start(Voice voice)
    {
        var asked = clock.RawTime;
        voice.Loading.ContinueWith(
            loaded =>
            {
                if (loaded.Result == null || (!voice.Loop && clock.RawTime - asked > LatestStart))
                    voice.End();
            },
            TaskContinuationOptions.ExecuteSynchronously
        );
        lock (_lock)
            _voices.Add(voice);
        return voice;
    }

    /// <summary>Reads sounds before they are needed, so that the first one is heard as promptly as the others.</summary>
    public static void Warm(params IEnumerable<string> keys)
    {
        foreach (var key in keys)
            _ = SoundClip.Load(key);
    }

    /// <summary>Ends all short sounds at once; loops and music go on.</summary>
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

    /// <summary>The frame's part when no device pulls.</summary>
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

    /// <summary>Adds the next stretch of sound: left and right in turn.</summary>
    internal void Mix(Span<float> output)
    {
        output.Clear();
        if (Silent)
            return;
        lock (_lock)
        {
            foreach (var voice in _voices)
            {
                if (voice.Ready())
                    Add(voice, output);
                // A stopped one fades out within its last stretch.
                if (!voice.Playing && voice.Gain is not > 0)
                    voice.End();
            }
            _voices.RemoveAll(static voice => voice.Over);
        }
        // Many sounds at once are pressed together softly instead of cracking.
        foreach (ref var sample in output)
        {
            if (MathF.Abs(sample) > 0.8f)
                sample = MathF.Sign(sample) * (0.8f + 0.2f * MathF.Tanh((MathF.Abs(sample) - 0.8f) / 0.2f));
        }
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
