namespace Velmora;

/// <summary>
/// Music under the screens: it steps back for rounds and advertisements. Lives as long as the main scene.
/// </summary>
public sealed class SoundManager : FrameworkSoundManager, ISoundManager, IDisposable
{
    private const string DefaultMusic = "musicMain";
    private const float MusicVolume = 0.5f, FadeTime = 0.2f;

    private readonly Bag _disposables = new();
    private Voice _currentMusic;
    private Tween? _musicVolumeTweener, _crossFade1, _crossFade2;
    private float _targetMusicVolume;
    private bool _resetAudioSettings;

    public SoundManager(SignalBus signalBus)
    {
        Output.EffectsVolume = VelmoraPrefs.EnableSoundFX ? 1 : 0;
        _currentMusic = StartMusic();
        signalBus.Subscribe<PlayAdSignal>(FadeOut).In(_disposables);
        signalBus.Subscribe<AdFinishedSignal>(() => FadeIn(false)).In(_disposables);
        signalBus.Subscribe<MiniGameEventSignal>(signal =>
        {
            if (signal.eventType == MiniGameEventSignal.EventType.START) FadeOut();
            else FadeIn(false);
        }).In(_disposables);
    }

    public void Dispose()
    {
        _disposables.Dispose();
        StopFades();
        _currentMusic.Stop();
    }

    private static float WantedVolume => VelmoraPrefs.EnableMusic ? MusicVolume : 0;

    private Voice StartMusic() => Output.PlayMusic(DefaultMusic, _targetMusicVolume = WantedVolume);

    public void PlayOneShot(string key) => PlaySound(key);

    public void RefreshSoundVolume()
    {
        Output.EffectsVolume = VelmoraPrefs.EnableSoundFX ? 1 : 0;
        FadeMusicTo(WantedVolume);
    }

    public void FadeMusicTo(float newVolume)
    {
        _targetMusicVolume = newVolume;
        _musicVolumeTweener?.Kill();
        _musicVolumeTweener = Fade(_currentMusic, newVolume, FadeTime);
    }

    private static Tween Fade(Voice voice, float volume, float seconds) =>
        TweenExtensions.Value(voice, () => voice.Volume, v => voice.Volume = v, volume, seconds).Ease(Ease.Linear).RealTime();

    public void FadeOut() => FadeMusicTo(0);

    public void FadeIn(bool reset)
    {
        if (!reset && !_resetAudioSettings)
        {
            FadeMusicTo(WantedVolume);
            return;
        }
        _resetAudioSettings = false;
        StopFades();
        Output.StopAll();
        RefreshSoundVolume();
        _currentMusic = StartMusic();
    }

    public void SetAudioReset(bool reset) => _resetAudioSettings = reset;

    public void SetMusic(string? toClip)
    {
        var volume = _currentMusic.Volume;
        _currentMusic.Stop();
        _currentMusic = Output.PlayMusic(toClip ?? DefaultMusic, volume);
    }

    public void CrossFade(string? toClip, float duration, bool syncTime)
    {
        _crossFade1?.Kill();
        _crossFade2?.Kill();
        var old = _currentMusic;
        _currentMusic = Output.PlayMusic(toClip ?? DefaultMusic, 0);
        if (syncTime) _currentMusic.Position = old.Position;
        _crossFade1 = Fade(old, 0, duration).OnEnd(old.Stop);
        _crossFade2 = Fade(_currentMusic, _targetMusicVolume, duration);
    }

    private void StopFades()
    {
        _musicVolumeTweener?.Kill();
        _crossFade1?.Kill();
        _crossFade2?.Kill();
    }
}
