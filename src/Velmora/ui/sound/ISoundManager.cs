namespace Velmora;

/// <summary>The app's sound service: short sounds, and the music with its fades.</summary>
public interface ISoundManager
{
    /// <summary>Plays a sound of the content once, at its own pitch.</summary>
    void PlayOneShot(string key);

    /// <summary>Moves the music to another track (the usual one when none is given).</summary>
    /// <param name="syncTime">The new track goes on where the old one stands.</param>
    void CrossFade(string? toClip, float duration, bool syncTime);
    void SetMusic(string? toClip);
    void FadeMusicTo(float newVolume);

    /// <summary>Brings the music back to the volume the player wants.</summary>
    void FadeIn(bool reset);

    /// <summary>The next <see cref="FadeIn"/> starts the sound output anew.</summary>
    void SetAudioReset(bool reset);
    void FadeOut();

    /// <summary>Applies the player's sound and music switches now.</summary>
    void RefreshSoundVolume();
}
