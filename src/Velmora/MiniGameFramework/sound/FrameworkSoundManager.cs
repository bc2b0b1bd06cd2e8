/*
 * Plays minigame sounds through the shared mixer and remembers the voices it may need later. The
 * overloads for ids and mod sounds end in the one that takes a clip key. That one splits sounds in
 * two: a loop goes into a list, where StopSound finds it by key, while a sound played once only
 * replaces the current clip, which IsPlayingSound checks.
 */
namespace Velmora;

public class FrameworkSoundManager : IMiniGameSoundManager
{
    private readonly GameAudioConfig _soundConfig = new();
    private readonly List<Voice> _playingLoopedSounds = [];
    private Voice? _currentClip;

    /// <summary>
    /// Ids without a key, such as NONE, give null, and OfType drops them.
    /// </summary>
    public FrameworkSoundManager() => Mixer.Warm(Enum.GetValues<MiniGameSoundId>().Select(id => _soundConfig[id]).OfType<string>());

    protected static Mixer Output => App.Host.Sounds;

    public void PlaySound(MiniGameSoundId soundId, float pitch = 1)
    {
        if (_soundConfig[soundId] is { } clip)
            PlaySound(clip, pitch);
        else
            Output.StopOneShots();
    }

    public Voice? PlaySound(string? soundClip, float pitch = 1, bool loop = false)
    {
        if (string.IsNullOrEmpty(soundClip))
            return null;
        var voice = Output.Play(soundClip, pitch, loop: loop);
        if (!loop)
        {
            _currentClip = voice;
            // Only loops hand out their voice.
            return null;
        }
        // Forgets loops that have ended, so that the list doesn't keep growing.
        _playingLoopedSounds.RemoveAll(static playing => !playing.Playing);
        _playingLoopedSounds.Add(voice);
        return voice;
    }

    public Voice? PlaySound(ModSound? modSound, float pitch = 1, bool loop = false)
    {
        if (modSound is null or { fileName: "" })
            return null;
        if (modSound.Loaded)
            return PlaySound(modSound.fileName, pitch, loop);
        Log.Error($"Can't play mod Sound. Hasn't been loaded! {modSound.fileName}");
        return null;
    }

    public void StopSound(string? soundClip, bool immediate)
    {
        // Takes the oldest match, so a loop started twice needs two stops.
        if (_playingLoopedSounds.Find(voice => voice.Key == soundClip && voice.Playing) is not { } found)
            return;
        // Removed even if the last pass is still playing, so a second call can't find this voice
        // again.
        _playingLoopedSounds.Remove(found);
        if (immediate)
            found.Stop();
        else
            found.StopAfterPass();
    }

    public void StopSound(ModSound? modSound, bool immediate)
    {
        if (modSound == null)
            return;
        if (modSound.Loaded)
            StopSound(modSound.fileName, immediate);
        else
            Log.Error($"Can't stop mod Sound. Hasn't been loaded! {modSound.fileName}");
    }

    public bool IsPlayingSound(ModSound? modSound) => _currentClip is { Playing: true } clip && clip.Key == modSound?.fileName;
}
