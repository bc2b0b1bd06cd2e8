namespace Velmora;

public sealed class FrameworkSoundManager : IMiniGameSoundManager
{
    // In the order of the ids.
    private static readonly string[] Clips =
    [
        "tutorial", "ready", "startTurn", "completedTurn", "correct", "mistake", "win", "defeat", "bubble", "shfff", "menuButton",
    ];

    [Inject(Optional = true)] private readonly ISoundManager? _sounds = null;

    public void PlaySound(MiniGameSoundId soundId, float pitch = 1)
    {
        if (soundId < MiniGameSoundId.NONE) PlaySound(Clips[(int)soundId], pitch);
    }

    public void PlaySound(string? soundClip, float pitch = 1)
    {
        if (!string.IsNullOrEmpty(soundClip)) _sounds?.PlayOneShot(soundClip);
    }
}
