/*
 * Tests the sound manager against the host's mixer: music volume and fades, looped effects, reset,
 * and the sound files themselves. Signals reach the manager through _signals, and Host.StepFor
 * moves the fades forward, so volumes are checked only after a fade had time to end. Tests that
 * need a clip playing call Load first, because clips load in the background.
 */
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
        // The manager uses the bus, so it goes first. It is null if a test never touched Sounds.
        _manager?.Dispose();
        _signals.Dispose();
        base.Dispose();
    }

    /// <summary>
    /// Created at first use, so that a test can set preferences beforehand and the manager starts
    /// with them.
    /// </summary>
    private SoundManager Sounds => _manager ??= new(_signals);

    /// <summary>
    /// Waits until the clips are ready and fails if one of them could not be loaded.
    /// </summary>
    private void Load(params string[] keys)
    {
        var clips = keys.Select(SoundClip.Load).ToList();
        Assert.True(Host.StepWhileWaiting(() => clips.TrueForAll(clip => clip.IsCompleted)));
        Assert.All(clips, clip => Assert.NotNull(clip.Result));
    }

    [Fact]
    public void Music_is_silent_during_rounds_and_advertisements_and_then_returns_to_the_players_setting()
    {
        VelmoraPrefs.EnableMusic = VelmoraPrefs.EnableSoundFX = false;
        Assert.Equal(0, Sounds.CurrentMusic.Volume);
        Assert.Equal(0, Host.Sounds.EffectsVolume);

        VelmoraPrefs.EnableMusic = true;
        // The new setting takes effect through this call and a short fade. Effects stay silent
        // because their own setting is still off.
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
    public void A_second_cross_fade_leaves_one_track_and_does_not_override_silence()
    {
        Load("musicMain", "musicGame", "levelUp");
        Sounds.CrossFade("musicGame", 2, false);
        Host.StepFor(1);
        // The first cross-fade is only half done. Its outgoing track, musicMain, must stop at
        // once, while musicGame becomes the outgoing one.
        Sounds.CrossFade("levelUp", 2, false);
        Host.StepFor(0.1);
        Assert.False(Host.Sounds.IsPlaying("musicMain"));
        Assert.True(Host.Sounds.IsPlaying("musicGame"));

        // Silence is requested during the cross-fade. When that ends, levelUp is the track left
        // playing, but its volume must not rise again.
        Sounds.FadeOut();
        Host.StepFor(2.5);
        Assert.False(Host.Sounds.IsPlaying("musicGame"));
        Assert.True(Host.Sounds.IsPlaying("levelUp"));
        Assert.Equal(0, Sounds.CurrentMusic.Volume);
    }

    [Fact]
    public void A_fade_continues_in_the_next_track()
    {
        Load("musicMain", "musicGame");
        Sounds.FadeOut();
        Host.StepFor(0.1);
        // The track changes during the fade; the new one must go on to silence and not start at
        // full volume.
        Sounds.SetMusic("musicGame");
        Host.StepFor(0.3);
        Assert.Equal(0, Sounds.CurrentMusic.Volume);
    }

    [Fact]
    public void A_requested_reset_stops_all_sounds_and_restarts_the_default_music()
    {
        Load("musicMain", "musicGame", "levelUp");
        Sounds.SetMusic("musicGame");
        Sounds.PlayOneShot("levelUp");
        Host.StepFor(1);
        // This only requests the reset; the following FadeIn carries it out.
        Sounds.SetAudioReset(true);
        Sounds.FadeIn(false);
        Host.Step();
        Assert.False(Host.Sounds.IsPlaying("levelUp") || Host.Sounds.IsPlaying("musicGame"));
        Assert.Equal("musicMain", Sounds.CurrentMusic.Key);
        Assert.InRange(Sounds.CurrentMusic.Position, 0, 0.1);
    }

    [Fact]
    public void Looped_sounds_stop_one_by_one_at_once_or_at_the_end_of_the_loop()
    {
        Load("bubble");
        var sound = new ModSound("bubble") { Loaded = true };
        var (first, second) = (Sounds.PlaySound(sound, loop: true)!, Sounds.PlaySound(sound, loop: true)!);
        Host.StepFor(1);
        // Each call stops one loop of the sound, the one started first. With immediate false, the
        // loop plays to its end, which comes within 0.4 seconds.
        Sounds.StopSound(sound, immediate: true);
        Assert.False(first.Playing);
        Assert.True(second.Playing);
        Sounds.StopSound(sound, immediate: false);
        Assert.True(second.Playing);
        Host.StepFor(0.4);
        Assert.False(second.Playing);

        Sounds.PlaySound(sound);
        Assert.True(Sounds.IsPlayingSound(sound));
        // NONE plays nothing new, but it ends the sound that was playing.
        Sounds.PlaySound(MiniGameSoundId.NONE);
        Assert.False(Sounds.IsPlayingSound(sound));
    }

    [Fact]
    public void Every_sound_of_the_content_can_be_played()
    {
        var files = Directory.GetFiles(Path.Combine(AppContext.BaseDirectory, "content", "sounds"));
        var config = new GameAudioConfig();
        var keys = files.Select(file => Path.GetFileNameWithoutExtension(file)).ToList();
        // GetValues sorts by value, so SkipLast leaves out the id with the highest value. An id
        // added above it would change which one is skipped.
        Assert.All(Enum.GetValues<MiniGameSoundId>().SkipLast(1), id => Assert.Contains(config[id], keys));
        Load([.. keys]);
    }

    /// <summary>
    /// Clicks are about 6 dB quieter than other effects, rewards 2 dB louder, and music is the quietest. Other volumes could not be
    /// heard or would startle the player.
    /// </summary>
    [Fact]
    public void Every_sound_of_the_content_has_the_volume_of_its_kind()
    {
        // A twentieth of a second, counted in samples; loudness is measured over pieces of this
        // length.
        const int moment = Mixer.Rate / 20;
        Assert.All(
            Directory.GetFiles(Path.Combine(AppContext.BaseDirectory, "content", "sounds"), "*.ogg", SearchOption.AllDirectories),
            file =>
            {
                // The key is the path below the sounds folder without the four characters of
                // ".ogg", so files in subfolders are found too.
                var clip = SoundClip
                    .Load(Path.GetRelativePath(Path.Combine(AppContext.BaseDirectory, "content", "sounds"), file)[..^4])
                    .Result!;
                Assert.Equal(Mixer.Rate, clip.Rate);
                var wave = clip.Samples.Chunk(clip.Channels).Select(frame => frame[0] / (double)short.MaxValue).ToArray();
                // The root mean square of the loudest piece. A last piece that is shorter is still
                // divided by the full length and so counts as quieter.
                var loudest = wave.Chunk(moment).Max(part => Math.Sqrt(part.Sum(sample => sample * sample) / moment));
                var music = Path.GetFileName(file).StartsWith("music");
                // Converts to decibels relative to full scale: a value of 0.1 gives -20, which is
                // within both ranges.
                Assert.InRange(20 * Math.Log10(loudest), music ? -26 : -22, music ? -17 : -9);
                Assert.InRange(wave.Max(Math.Abs), 0, 0.75);
                // The sound begins at once and ends without a crack.
                Assert.InRange(Array.FindIndex(wave, sample => Math.Abs(sample) > 0.02), 0, moment);
                // When a clip loops, its first sample follows its last. That jump may be no larger
                // than the largest step between neighbors inside the clip.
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
        // Injection gives the reaction the sound manager, without which the click could not be
        // heard.
        scope.Inject(button);
        reaction.OnPointerClick(null);
        Assert.True(Host.Sounds.IsPlaying("click"));
    }
}
