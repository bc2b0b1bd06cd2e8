using System.Collections.Concurrent;
using NVorbis;

namespace Engine;

/// <summary>A sound ready to be mixed.</summary>
public sealed class SoundClip(short[] samples, int channels, int rate)
{
    private static readonly ConcurrentDictionary<string, Lazy<Task<SoundClip?>>> Known = new();

    internal short[] Samples => samples;
    internal int Channels => channels;
    internal int Rate => rate;
    internal int Frames => samples.Length / channels;

    /// <summary>Seconds at its own pitch.</summary>
    public double Length => (double)Frames / rate;

    /// <summary>Read once, on another thread; none when there is no such sound or it is broken.</summary>
    public static Task<SoundClip?> Load(string key)
    {
        var content = App.Content;
        return Known.GetOrAdd(key, _ => new(() => Task.Run(() => Read(content, key)))).Value;
    }

    private static SoundClip? Read(ContentStore content, string key)
    {
        if (content.Sound(key) is not { } file) return null;
        try
        {
            using var reader = new VorbisReader(file.Path);
            var samples = new short[reader.TotalSamples * reader.Channels];
            var part = new float[reader.SampleRate * reader.Channels / 4];
            int at = 0, count;
            while (at < samples.Length && (count = reader.ReadSamples(part, 0, part.Length)) > 0)
                for (var i = 0; i < count && at < samples.Length; i++)
                    samples[at++] = (short)(Math.Clamp(part[i], -1, 1) * short.MaxValue);
            if (at == 0) throw new InvalidDataException("It is empty");
            return new SoundClip(samples, reader.Channels, reader.SampleRate);
        }
        catch (Exception e)
        {
            Log.Error($"The sound '{key}' cannot be read", e);
            return null;
        }
    }
}
