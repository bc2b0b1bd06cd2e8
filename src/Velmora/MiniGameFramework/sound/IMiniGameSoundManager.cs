namespace Velmora;

public enum MiniGameSoundId
{
    Tutorial,
    Ready,
    StartTurn,
    CompleteTurn,
    CorrectAnswer,
    WrongAnswer,
    Win,
    Defeat,
    Bubble,
    Shfff,
    Menu,
    NONE,
}

/// <summary>Plays the sounds of all minigames.</summary>
public interface IMiniGameSoundManager
{
    /// <summary>Plays a sound once. NONE stops the current sound.</summary>
    void PlaySound(MiniGameSoundId soundId, float pitch = 1);

    /// <summary>Plays a built-in sound. Null plays nothing.</summary>
    /// <returns>The voice of the sound. Use it to change the pitch and volume of a loop.</returns>
    Voice? PlaySound(string? soundClip, float pitch = 1, bool loop = false);

    /// <summary>Plays a sound that a player has chosen. It must be loaded.</summary>
    Voice? PlaySound(ModSound? modSound, float pitch = 1, bool loop = false);

    /// <summary>Stops the first loop of this sound, either at once or at the end of the current repetition.</summary>
    void StopSound(string? soundClip, bool immediate);
    void StopSound(ModSound? modSound, bool immediate);

    /// <summary>This was the last sound that was played once, and it is still audible.</summary>
    bool IsPlayingSound(ModSound? modSound);
}
