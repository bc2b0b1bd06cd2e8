namespace Velmora.Tests;

public sealed class SoundManagerTests : TestApp
{
    private readonly SignalBus _signals = new();
    private SoundManager? _manager;

    public SoundManagerTests()
    {
        _signals.Declare<PlayAdSignal>();
        _signals.Declare<AdFinishedSignal>();
        _signals.Declare<MiniGameEventSignal>();
    }

    public override void Dispose()
    {
        _manager?.Dispose();
        _signals.Dispose();
        base.Dispose();
    }

    private SoundManager Sounds => _manager ??= new(_signals);

    private void Load(params string[] keys)
    {
        var clips = keys.Select(SoundClip.Load).ToList();
        Assert.True(Host.StepWhileWaiting(() => clips.TrueForAll(clip => clip.IsCompleted)));
        Assert.All(clips, clip => Assert.NotNull(clip.Result));
    }

    [Fact]
    public void Rounds_and_advertisements_silence_the_music_and_the_switch_decides_how_loud_it_comes_back()
    {
        VelmoraPrefs.EnableMusic = VelmoraPrefs.EnableSoundFX = false;
        Assert.Equal(0, Sounds.CurrentMusic.Volume);
        Assert.Equal(0, Host.Sounds.EffectsVolume);

        VelmoraPrefs.EnableMusic = true;
        Sounds.RefreshSoundVolume();
        Host.StepFor(0.3);
        Assert.Equal(1, Sounds.CurrentMusic.Volume);
        Assert.Equal(0, Host.Sounds.EffectsVolume);

        _signals.Fire(new MiniGameEventSignal { eventType = MiniGameEventSignal.EventType.START });
        Host.StepFor(0.3);
        Assert.Equal(0, Sounds.CurrentMusic.Volume);
        _signals.Fire(new MiniGameEventSignal { eventType = MiniGameEventSignal.EventType.COMPLETE });
        Host.StepFor(0.3);
        Assert.Equal(1, Sounds.CurrentMusic.Volume);
        _signals.Fire<PlayAdSignal>();
        Host.StepFor(0.3);
        Assert.Equal(0, Sounds.CurrentMusic.Volume);
    }

    [Fact]
    public void A_second_cross_fade_leaves_one_track_and_silence_wins_over_it()
    {
        Load("musicMain", "musicGame", "levelUp");
        Sounds.CrossFade("musicGame", 2, false);
        Host.StepFor(1);
        Sounds.CrossFade("levelUp", 2, false);
        Host.StepFor(0.1);
        Assert.False(Host.Sounds.IsPlaying("musicMain"));
        Assert.True(Host.Sounds.IsPlaying("musicGame"));

        Sounds.FadeOut();
        Host.StepFor(2.5);
        Assert.False(Host.Sounds.IsPlaying("musicGame"));
        Assert.True(Host.Sounds.IsPlaying("levelUp"));
        Assert.Equal(0, Sounds.CurrentMusic.Volume);
    }

    [Fact]
    public void A_fade_goes_on_in_the_track_that_takes_over()
    {
        Load("musicMain", "musicGame");
        Sounds.FadeOut();
        Host.StepFor(0.1);
        Sounds.SetMusic("musicGame");
        Host.StepFor(0.3);
        Assert.Equal(0, Sounds.CurrentMusic.Volume);
    }

    [Fact]
    public void A_flagged_reset_ends_every_sound_and_starts_the_usual_music_from_its_beginning()
    {
        Load("musicMain", "musicGame", "levelUp");
        Sounds.SetMusic("musicGame");
        Sounds.PlayOneShot("levelUp");
        Host.StepFor(1);
        Sounds.SetAudioReset(true);
        Sounds.FadeIn(false);
        Host.Step();
        Assert.False(Host.Sounds.IsPlaying("levelUp") || Host.Sounds.IsPlaying("musicGame"));
        Assert.Equal("musicMain", Sounds.CurrentMusic.Key);
        Assert.InRange(Sounds.CurrentMusic.Position, 0, 0.1);
    }

    [Fact]
    public void Loops_of_minigames_stop_one_by_one_at_once_or_with_their_pass()
    {
        Load("bubble");
        var sound = new ModSound("bubble") { Loaded = true };
        var (first, second) = (Sounds.PlaySound(sound, loop: true)!, Sounds.PlaySound(sound, loop: true)!);
        Host.StepFor(1);
        Sounds.StopSound(sound, immediate: true);
        Assert.False(first.Playing);
        Assert.True(second.Playing);
        Sounds.StopSound(sound, immediate: false);
        Assert.True(second.Playing);
        Host.StepFor(0.4);
        Assert.False(second.Playing);

        Sounds.PlaySound(sound);
        Assert.True(Sounds.IsPlayingSound(sound));
        Sounds.PlaySound(MiniGameSoundId.NONE);
        Assert.False(Sounds.IsPlayingSound(sound));
    }

    [Fact]
    public void Every_sound_of_the_content_can_be_played()
    {
        var files = Directory.GetFiles(Path.Combine(AppContext.BaseDirectory, "content", "sounds"));
        var config = new GameAudioConfig();
        var keys = files.Select(file => Path.GetFileNameWithoutExtension(file)).ToList();
        Assert.All(Enum.GetValues<MiniGameSoundId>().SkipLast(1), id => Assert.Contains(config[id], keys));
        Load([.. keys]);
    }

    /// <summary>
    /// Clicks lie about 6 dB below the other effects and rewards 2 dB above them, music below all: what is far from that would be
    /// lost or startle.
    /// </summary>
    [Fact]
    public void Every_sound_of_the_content_fits_the_others()
    {
        const int moment = Mixer.Rate / 20;
        Assert.All(
            Directory.GetFiles(Path.Combine(AppContext.BaseDirectory, "content", "sounds"), "*.ogg", SearchOption.AllDirectories),
            file =>
            {
                var clip = SoundClip
                    .Load(Path.GetRelativePath(Path.Combine(AppContext.BaseDirectory, "content", "sounds"), file)[..^4])
                    .Result!;
                Assert.Equal(Mixer.Rate, clip.Rate);
                var wave = clip.Samples.Chunk(clip.Channels).Select(frame => frame[0] / (double)short.MaxValue).ToArray();
                var loudest = wave.Chunk(moment).Max(part => Math.Sqrt(part.Sum(sample => sample * sample) / moment));
                var music = Path.GetFileName(file).StartsWith("music");
                Assert.InRange(20 * Math.Log10(loudest), music ? -26 : -22, music ? -17 : -9);
                Assert.InRange(wave.Max(Math.Abs), 0, 0.75);
                // Whoever taps hears it at once, and the end is no crack.
                Assert.InRange(Array.FindIndex(wave, sample => Math.Abs(sample) > 0.02), 0, moment);
                Assert.InRange(Math.Abs(wave[^1] - wave[0]), 0, wave.Zip(wave.Skip(1), (one, next) => Math.Abs(next - one)).Max());
            }
        );
    }

    [Fact]
    public void A_tapped_button_clicks()
    {
        Load("click");
        using var scope = new Scope(null, bindings => bindings.Instance<ISoundManager>(Sounds));
        var button = new Node("Button");
        var reaction = button.Add<ClickReaction>();
        scope.Inject(button);
        reaction.OnPointerClick(null);
        Assert.True(Host.Sounds.IsPlaying("click"));
    }
}
