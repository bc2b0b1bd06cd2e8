/*
 * Plays clips through the app's mixer and remembers only the voices of loops, so that one can
 * later be stopped by its clip name.
 */
namespace Velmora;

/// <summary>Plays the sounds of all minigames.</summary>
public class FrameworkSoundManager : IMiniGameSoundManager
{
    // In the order of the ids.
    private static readonly string[] Clips =
    [
        "tutorial", "ready", "startTurn", "completedTurn", "correct", "mistake", "win", "defeat", "bubble", "shfff", "menuButton",
    ];

    private readonly List<Voice> _playingLoopedSounds = [];

    protected static Mixer Output => App.Host.Sounds;

    public void PlaySound(MiniGameSoundId soundId, float pitch = 1)
    {
        // Ids below NONE index Clips, so 0 plays "tutorial"; NONE or higher stops the one-shots
        // instead.
        if (soundId < MiniGameSoundId.NONE) PlaySound(Clips[(int)soundId], pitch);
        else Output.StopOneShots();
    }

    public void PlaySound(string? soundClip, float pitch = 1)
    {
        if (!string.IsNullOrEmpty(soundClip)) Output.Play(soundClip, pitch);
    }

    public Voice PlayLoop(string soundClip, float pitch = 1)
    {
        var voice = Output.Play(soundClip, pitch, loop: true);
        // Drops loops that have ended, since StopSound removes only those it stops itself.
        _playingLoopedSounds.RemoveAll(static playing => !playing.Playing);
        _playingLoopedSounds.Add(voice);
        return voice;
    }

    /// <summary>Ends the first loop of that sound: now, or with its present pass.</summary>
    public void StopSound(string? soundClip, bool immediate)
    {
        if (_playingLoopedSounds.Find(voice => voice.Key == soundClip && voice.Playing) is not { } found) return;
        // Forgotten even while its last pass plays, so a second call ends another loop of the same
        // clip.
        _playingLoopedSounds.Remove(found);
        if (immediate) found.Stop();
        else found.StopAfterPass();
    }

    public bool IsPlayingSound(string? soundClip) => soundClip != null && Output.IsPlaying(soundClip);
}
