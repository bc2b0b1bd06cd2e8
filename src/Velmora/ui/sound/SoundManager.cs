/*
 * Keeps a music voice playing and moves its volume towards a target, and plays short sounds.
 * Signals for advertisements and rounds call FadeOut and FadeIn, which normally set the target and
 * let Approach run the fade. CrossFade keeps the old voice beside the new one until its own fade
 * ends. Dispose drops the subscriptions and then stops the music.
 */
namespace Velmora;

/// <summary>Background music. It fades out for rounds and advertisements. Lives as long as the main scene.</summary>
[Service(typeof(ISoundManager), InMainScene = true)]
public sealed class SoundManager : FrameworkSoundManager, ISoundManager, IDisposable
{
    private const string DefaultMusic = "musicMain";
    private const float MusicVolume = 1,
        FadeTime = 0.2f;

    private readonly Subscriptions _disposables = new();
    private Voice _currentMusic;
    private Voice? _leavingMusic;
    private Tween? _musicVolumeTweener,
        _leavingTweener;
    /// <summary>
    /// The volume that the music fade heads for, not the one heard now. CrossFade reuses it, so a
    /// track changed after FadeOut stays silent, with target 0.
    /// </summary>
    private float _targetMusicVolume;
    private bool _resetAudioSettings;

    public SoundManager(SignalBus signalBus)
    {
        Mixer.Warm("click");
        Output.EffectsVolume = VelmoraPrefs.EnableSoundFX ? 1 : 0;
        _currentMusic = StartMusic();
        signalBus.Subscribe<PlayAdSignal>(FadeOut).In(_disposables);
        signalBus.Subscribe<AdFinishedSignal>(() => FadeIn(false)).In(_disposables);
        signalBus
            .Subscribe<MiniGameEventSignal>(signal =>
            {
                if (signal.eventType == MiniGameEventSignal.EventType.START)
                    FadeOut();
                else
                    FadeIn(false);
            })
            .In(_disposables);
    }

    public void Dispose()
    {
        _disposables.Dispose();
        StopMusic();
    }

    internal Voice CurrentMusic => _currentMusic;

    private static float WantedVolume => VelmoraPrefs.EnableMusic ? MusicVolume : 0;

    private Voice StartMusic() => Output.PlayMusic(DefaultMusic, _targetMusicVolume = WantedVolume);

    private void StopMusic()
    {
        _musicVolumeTweener?.Kill();
        _currentMusic.Stop();
        StopLeavingMusic();
    }

    private void StopLeavingMusic()
    {
        _leavingTweener?.Kill();
        _leavingMusic?.Stop();
    }

    public void PlayOneShot(string key) => PlaySound(key);

    public void RefreshSoundVolume()
    {
        Output.EffectsVolume = VelmoraPrefs.EnableSoundFX ? 1 : 0;
        FadeMusicTo(WantedVolume);
    }

    public void FadeMusicTo(float newVolume)
    {
        _targetMusicVolume = newVolume;
        Approach(FadeTime);
    }

    /// <summary>Replaces a running fade, so that only one changes the volume.</summary>
    private void Approach(float seconds)
    {
        _musicVolumeTweener?.Kill();
        // Both lambdas read the field on each call, so after SetMusic a running fade continues on
        // the new voice.
        _musicVolumeTweener = TweenExtensions
            .Value(this, () => _currentMusic.Volume, volume => _currentMusic.Volume = volume, _targetMusicVolume, seconds)
            .Ease(Ease.Linear)
            .RealTime();
    }

    public void FadeOut() => FadeMusicTo(0);

    public void FadeIn(bool reset)
    {
        if (!reset && !_resetAudioSettings)
        {
            FadeMusicTo(WantedVolume);
            return;
        }
        _resetAudioSettings = false;
        // Kills the fades before the new voice starts; a fade-out left running would pull that
        // voice down to 0.
        StopMusic();
        Output.StopAll();
        Output.EffectsVolume = VelmoraPrefs.EnableSoundFX ? 1 : 0;
        _currentMusic = StartMusic();
    }

    public void SetAudioReset(bool reset) => _resetAudioSettings = reset;

    public void SetMusic(string? toClip)
    {
        // The new track takes over the present volume, even halfway through a fade, such as 0.4.
        var volume = _currentMusic.Volume;
        _currentMusic.Stop();
        _currentMusic = Output.PlayMusic(toClip ?? DefaultMusic, volume);
    }

    public void CrossFade(string? toClip, float duration, bool syncTime)
    {
        // Only one voice can be leaving: a second cross-fade cuts the first one's old track short.
        StopLeavingMusic();
        // The local keeps this voice for the lambdas below, as a later CrossFade puts another one
        // in the field.
        var leaving = _leavingMusic = _currentMusic;
        _currentMusic = Output.PlayMusic(toClip ?? DefaultMusic, 0);
        if (syncTime)
            _currentMusic.Position = leaving.Position;
        _leavingTweener = TweenExtensions
            .Value(this, () => leaving.Volume, volume => leaving.Volume = volume, 0, duration)
            .Ease(Ease.Linear)
            .RealTime()
            .OnEnd(leaving.Stop);
        Approach(duration);
    }
}
