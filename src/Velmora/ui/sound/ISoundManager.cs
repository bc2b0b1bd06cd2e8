namespace Velmora;

/// <summary>The app's sound service: effects, and the music with its fades.</summary>
public interface ISoundManager
{
    /// <summary>Plays a sound of the content once, at its own pitch.</summary>
    void PlayOneShot(string key);

    /// <summary>Applies the player's sound and music switches now.</summary>
    void RefreshSoundVolume();
}
