/*
 * Checks how long sounds play, how they fade, and how many may play together. Time passes in two
 * ways: StepFor advances the host as if there were no sound device, while Pull takes samples from
 * the mixer as a device would. Play starts a rising ramp, whose direction and evenness reveal
 * reversed or distorted sound; constant clips reveal fades, as any change must come from the
 * mixer.
 */
namespace Engine.Tests;

public sealed class MixerTests : IDisposable
{
    private readonly AppHost _host = new();

    public void Dispose() => _host.Dispose();

    /// <summary>Plays one second of evenly rising samples.</summary>
    private Voice Play(float pitch = 1, bool loop = false, bool music = false, string key = "line")
    {
        // The division by 4 keeps the ramp within a short for rates up to 131,072; beyond that the
        // cast would wrap to negative values.
        var samples = Enumerable.Range(0, Mixer.Rate).Select(i => (short)(i / 4)).ToArray();
        // Start may return a voice that is already playing instead of the new one, so tests have
        // to use the result.
        return _host.Sounds.Start(
            new Voice(key, Task.FromResult<SoundClip?>(new(samples, 1, Mixer.Rate)))
            {
                Pitch = pitch,
                Loop = loop,
                Music = music,
            }
        );
    }

    private float[] Pull(double seconds)
    {
        // Each frame has two floats, one per channel.
        var part = new float[(int)(seconds * Mixer.Rate) * 2];
        _host.Sounds.Mix(part);
        return part;
    }

    [Theory]
    [InlineData(1, 1)]
    [InlineData(2, 0.5)]
    [InlineData(-1, 1)]
    public void The_pitch_sets_the_length_of_a_sound_with_or_without_a_device(float pitch, double length)
    {
        var silent = Play(pitch);
        // Checking 0.1 seconds before and after the expected end allows for the length of a step.
        // The first half uses steps alone, the second the mixer alone.
        _host.StepFor(length - 0.1);
        Assert.True(silent.Playing);
        _host.StepFor(0.2);
        Assert.False(silent.Playing);

        var heard = Play(pitch);
        var sound = Pull(length - 0.1);
        Assert.True(heard.Playing);
        // A negative pitch plays the ramp backwards, so it has to fall.
        Assert.Equal(pitch > 0, sound[^1] > sound[1000]);
        Pull(0.2);
        Assert.False(_host.Sounds.IsPlaying("line"));
    }

    [Fact]
    public void StopAfterPass_plays_a_loop_to_its_end()
    {
        var loop = Play(loop: true);
        Pull(2.5);
        // 2.5 seconds are two full passes and half of the third. The voice is still playing at 0.9
        // and ends when it passes 1.0.
        Assert.Equal(0.5, loop.Position, 0.01);
        loop.StopAfterPass();
        Pull(0.4);
        Assert.True(loop.Playing);
        Pull(0.2);
        Assert.False(loop.Playing);
    }

    [Fact]
    public void Muting_the_effects_does_not_mute_the_music()
    {
        _host.Sounds.EffectsVolume = 0;
        Play();
        Assert.All(Pull(0.1), sample => Assert.Equal(0, sample));
        Play(music: true, key: "music");
        Assert.Contains(Pull(0.1), sample => sample > 0);
    }

    [Fact]
    public void Sounds_fade_out_and_pause_in_the_background()
    {
        var flat = new SoundClip(Enumerable.Repeat((short)16000, Mixer.Rate).ToArray(), 1, Mixer.Rate);
        var voice = _host.Sounds.Start(new Voice("flat", Task.FromResult<SoundClip?>(flat)) { Loop = true });
        var last = Pull(0.01)[^1];
        _host.SetPaused(true);
        // Pulling ten short parts checks that the fade goes on smoothly from one Mix call to the
        // next.
        for (var part = 0; part < 10; part++)
            Follow(falling: true);
        Assert.Equal(0, last, 0.001f);
        var rest = voice.Position;
        Assert.All(Pull(0.1), sample => Assert.Equal(0, sample));
        Assert.Equal(rest, voice.Position);
        _host.SetPaused(false);
        Follow(falling: false);
        Assert.NotEqual(0, last);

        void Follow(bool falling)
        {
            foreach (var sample in Pull(0.01))
            {
                // A step of more than 0.01 between neighbouring samples would be heard as a crack.
                // The small negative bound allows for rounding.
                Assert.InRange(falling ? last - sample : sample - last, -0.0001f, 0.01f);
                last = sample;
            }
        }
    }

    [Fact]
    public void Many_loud_sounds_do_not_clip()
    {
        // Different keys keep the 40 voices from being merged into one.
        for (var i = 0; i < 40; i++)
            Play(key: $"{i}");
        var first = Pull(0.5);
        Assert.All(first, sample => Assert.InRange(sample, -1, 1));
        // An even rise stays even: everything is quieter, but nothing is distorted.
        var sound = Pull(0.01);
        // On a straight line the middle sample is the mean of the ends, and clipping would bend
        // it. The next check excludes a flat line, which would pass this one.
        Assert.Equal((sound[100] + sound[^2]) / 2, sound[(100 + sound.Length - 2) / 2], 0.0005f);
        Assert.NotEqual(sound[100], sound[^2]);
    }

    [Fact]
    public void Simultaneous_equal_sounds_play_once_and_only_three_overlap()
    {
        var first = Play();
        Assert.Same(first, Play());
        Assert.NotSame(first, Play(key: "another"));
        List<Voice> row = [first];
        // The voice lasts a second, yet the loop ends after three more starts, because the fourth
        // "line" stops the oldest. The voice with the other key does not count. The bound of 20
        // ends the loop if nothing stops.
        while (first.Playing && row.Count < 20)
        {
            _host.StepFor(0.1);
            row.Add(Play());
        }
        Assert.Equal(4, row.Count);
        Assert.All(row.Skip(1), voice => Assert.True(voice.Playing));
        Assert.NotSame(Play(loop: true), Play(loop: true));
    }

    [Fact]
    public void A_stopped_loop_fades_out_without_a_crack()
    {
        var flat = new SoundClip(Enumerable.Repeat((short)16000, Mixer.Rate).ToArray(), 1, Mixer.Rate);
        var voice = _host.Sounds.Start(new Voice("flat", Task.FromResult<SoundClip?>(flat)) { Loop = true });
        var before = Pull(0.01)[^1];
        voice.Stop();
        // The voice counts as stopped at once, although its fade can still be heard in the next
        // samples.
        Assert.False(voice.Playing);
        var last = before;
        foreach (var sample in Pull(0.01))
        {
            Assert.InRange(last - sample, 0, 0.01f);
            last = sample;
        }
        Assert.Equal(0, last, 0.001f);
        Assert.All(Pull(0.01), sample => Assert.Equal(0, sample));
    }

    [Theory]
    [InlineData(-1e-13f)]
    [InlineData(float.NaN)]
    [InlineData(float.NegativeInfinity)]
    public void Extreme_pitches_stay_within_the_samples(float pitch)
    {
        var voice = Play(loop: true);
        // Mixes no frames, so the voice is still at its start when the pitch changes. A tiny step
        // back from 0 is the hard case: in a loop of tens of thousands of samples, length - 1e-13
        // rounds to the length itself, one past the last index.
        Pull(0);
        voice.Pitch = pitch;
        Assert.All(Pull(0.01), sample => Assert.InRange(sample, 0, 1));
    }
}
