/*
 * Decodes Vorbis files into 16-bit samples with interleaved channels and keeps them in memory for
 * the mixer. Load turns a key into a file path and hands out one shared task per path, which runs
 * Read on a pool thread. Callers get the task at once, and a voice is mixed only after its task
 * has completed.
 */
using System.Collections.Concurrent;
using NVorbis;

namespace Engine;

/// <summary>The samples of a sound, ready to be mixed.</summary>
public sealed class SoundClip(short[] samples, int channels, int rate)
{
    /// <summary>
    /// Racing threads may build several Lazy objects for a path, but only the stored one is asked
    /// for its value, so the file is decoded once. A failed read stays cached as null and is not
    /// retried.
    /// </summary>
    private static readonly ConcurrentDictionary<string, Lazy<Task<SoundClip?>>> Known = new();
    private static readonly Task<SoundClip?> None = Task.FromResult<SoundClip?>(null);

    /// <summary>Memory of all loaded sounds.</summary>
    internal static long Bytes =>
        Known.Values.Where(clip => clip.Value.IsCompleted).Sum(clip => (long)(clip.Value.Result?.Samples.Length ?? 0) * sizeof(short));

    internal short[] Samples => samples;
    internal int Channels => channels;
    internal int Rate => rate;
    internal int Frames => samples.Length / channels;

    /// <summary>Seconds at normal pitch.</summary>
    public double Length => (double)Frames / rate;

    /// <summary>Loads the sound once, on another thread. Null when it does not exist or cannot be read.</summary>
    public static Task<SoundClip?> Load(string key) =>
        App.Content.Sound(key) is { } file ? Known.GetOrAdd(file.Path, static path => new(() => Task.Run(() => Read(path)))).Value : None;

    private static SoundClip? Read(string path)
    {
        try
        {
            using var reader = new VorbisReader(path);
            // TotalSamples counts per channel. If the stream ends early, the rest of the array
            // stays zero, which is silence.
            var samples = new short[reader.TotalSamples * reader.Channels];
            var part = new float[reader.SampleRate * reader.Channels / 4];
            int at = 0,
                count;
            while (at < samples.Length && (count = reader.ReadSamples(part, 0, part.Length)) > 0)
            {
                // Decoded peaks can exceed 1 and would overflow a short without the clamp; 1
                // becomes 32767.
                for (var i = 0; i < count && at < samples.Length; i++)
                    samples[at++] = (short)(Math.Clamp(part[i], -1, 1) * short.MaxValue);
            }

            if (at == 0)
                throw new InvalidDataException("The file has no samples");
            return new SoundClip(samples, reader.Channels, reader.SampleRate);
        }
        catch (Exception e)
        {
            Log.Error($"The sound '{Path.GetFileNameWithoutExtension(path)}' cannot be read", e);
            return null;
        }
    }
}
