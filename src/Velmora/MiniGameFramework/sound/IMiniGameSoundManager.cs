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
    /// <summary>Plays a sound once; NONE stops what is playing.</summary>
    void PlaySound(MiniGameSoundId soundId, float pitch = 1);

    /// <summary>Plays a sound of the content; none plays nothing.</summary>
    /// <returns>The voice of a loop, whose pitch and volume may be changed while it plays.</returns>
    Voice? PlaySound(string? soundClip, float pitch = 1, bool loop = false);

    /// <summary>Plays a sound that a player chose. It must have been loaded.</summary>
    Voice? PlaySound(ModSound? modSound, float pitch = 1, bool loop = false);

    /// <summary>Ends the first loop of that sound: now, or with its present pass.</summary>
    void StopSound(string? soundClip, bool immediate);
    void StopSound(ModSound? modSound, bool immediate);

    /// <summary>It was the last one played once, and can still be heard.</summary>
    bool IsPlayingSound(ModSound? modSound);
}
