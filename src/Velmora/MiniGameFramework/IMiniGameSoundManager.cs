namespace Velmora;

public enum MiniGameSoundId
{
    Tutorial, Ready, StartTurn, CompleteTurn, CorrectAnswer, WrongAnswer, Win, Defeat, Bubble, Shfff, Menu, NONE,
}

/// <summary>Plays the sounds of all minigames.</summary>
public interface IMiniGameSoundManager
{
    /// <summary>Plays a sound once; NONE stops what is playing.</summary>
    void PlaySound(MiniGameSoundId soundId, float pitch = 1);

    /// <summary>Plays a sound of the content once; none plays nothing.</summary>
    void PlaySound(string? soundClip, float pitch = 1);
}
