namespace Velmora;

/// <summary>The app's sound service: short sounds, and music with fades.</summary>
public interface ISoundManager
{
    /// <summary>Plays a sound of the content once, at its normal pitch.</summary>
    void PlayOneShot(string key);

    /// <summary>Fades from the current music to another track; null for the default track.</summary>
    /// <param name="syncTime">Starts the new track at the position of the old one.</param>
    void CrossFade(string? toClip, float duration, bool syncTime);
    void SetMusic(string? toClip);
    void FadeMusicTo(float newVolume);

    /// <summary>Fades the music in to the player's volume.</summary>
    void FadeIn(bool reset);

    /// <summary>With true, the next <see cref="FadeIn"/> restarts the sound output.</summary>
    void SetAudioReset(bool reset);
    void FadeOut();

    /// <summary>Applies the player's sound and music settings.</summary>
    void RefreshSoundVolume();
}
