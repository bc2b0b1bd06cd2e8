/*
 * Opens the default output as a stereo float stream and feeds it from a thread of its own. Feed
 * asks the mixer for short parts and queues them until enough sound lies ahead. Without an output
 * no thread starts, HasDevice stays false, and the mixer advances its sounds by frames instead.
 */
using SDL;
using static SDL.SDL3;

namespace Engine;

/// <summary>Sends the mix to the system's sound output, about 40 ms ahead of what is heard.</summary>
internal sealed unsafe class SoundDevice : IDisposable
{
    /// <summary>
    /// In frames: 44100 / 100 = 441, or 10 ms, and four such parts are kept queued.
    /// </summary>
    private const int Part = Mixer.Rate / 100,
        Ahead = 4;

    private readonly Mixer _mixer;
    private readonly SDL_AudioStream* _stream;
    private readonly Thread? _thread;
    private volatile bool _open = true;

    public SoundDevice(Mixer mixer)
    {
        _mixer = mixer;
        var format = new SDL_AudioSpec
        {
            format = SDL_AUDIO_F32,
            channels = 2,
            freq = Mixer.Rate,
        };
        if (SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO))
            _stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &format, null, 0);
        if (_stream == null)
        {
            Log.Warn($"No sound output was found ({SDL_GetError()}); the game continues without sound");
            return;
        }
        // Set before the thread starts, so that Run and Mix do not both advance the voices.
        mixer.HasDevice = true;
        SDL_ResumeAudioStreamDevice(_stream);
        _thread = new Thread(Feed)
        {
            Name = "Sound",
            IsBackground = true,
            Priority = ThreadPriority.AboveNormal,
        };
        _thread.Start();
    }

    private void Feed()
    {
        var part = new float[Part * 2];
        var bytes = part.Length * sizeof(float);
        while (_open)
        {
            while (SDL_GetAudioStreamQueued(_stream) < bytes * Ahead)
            {
                _mixer.Mix(part);
                fixed (float* samples = part)
                    SDL_PutAudioStreamData(_stream, (nint)samples, bytes);
            }
            // Shorter than one 10 ms part, so the queue is refilled well before it runs dry.
            Thread.Sleep(4);
        }
    }

    public void Dispose()
    {
        _open = false;
        // Feed uses the stream until it returns, so the thread must end before the stream is
        // destroyed.
        _thread?.Join();
        _mixer.HasDevice = false;
        if (_stream != null)
            SDL_DestroyAudioStream(_stream);
    }
}
