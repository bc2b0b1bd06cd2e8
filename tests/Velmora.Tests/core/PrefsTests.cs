/*
 * Covers the static preference helpers and the key-value stores. Because VelmoraPrefs.Store is
 * shared by the whole process, each test puts an in-memory store in its place and restores the
 * former one afterwards. Time comes from the test's own host, set to a fixed noon, so dates and
 * waiting times have exact results.
 */
using SkiaSharp;

namespace Velmora.Tests;

public class PrefsTests : IDisposable
{
    private readonly AppHost _host = new();
    /// <summary>
    /// Field initialisers run before the constructor's body, so this still holds the store from
    /// before the swap.
    /// </summary>
    private readonly IPreferences _before = VelmoraPrefs.Store;
    private readonly MemoryPreferences _prefs = new();

    public PrefsTests()
    {
        VelmoraPrefs.Store = _prefs;
        _host.Clock.SetCalendar(new(2026, 3, 1, 12, 0, 0, TimeSpan.Zero));
    }

    public void Dispose()
    {
        // Without this, tests that run later would go on using this test's memory store.
        VelmoraPrefs.Store = _before;
        _host.Dispose();
    }

    [Fact]
    public void A_new_installation_has_all_switches_on()
    {
        Assert.True(VelmoraPrefs.EnableSoundFX && VelmoraPrefs.EnableMusic && VelmoraPrefs.VibrateOnInvalidEquation);
        Assert.Equal(MiniGameReleaseStatus.Released, VelmoraPrefs.thisAppReleaseStatus);
        VelmoraPrefs.EnableMusic = false;
        Assert.False(VelmoraPrefs.EnableMusic);
        // The switch is on while its key is missing, but a stored 2 counts as off. The stored key
        // is "EnableSound", not the property's name.
        _prefs.Set("EnableSound", 2);
        Assert.False(VelmoraPrefs.EnableSoundFX);
    }

    [Fact]
    public void IsFirstTimeFor_is_true_only_once()
    {
        // With increment off the call only looks, so the next one is still the first. Each
        // counting call adds one, even when it answers false, which makes 2. A reset sets the
        // count to 0 and the first time comes round again.
        Assert.True(VelmoraPrefs.IsFirstTimeFor("x", increment: false));
        Assert.True(VelmoraPrefs.IsFirstTimeFor("x"));
        Assert.False(VelmoraPrefs.IsFirstTimeFor("x"));
        Assert.Equal(2, VelmoraPrefs.GetKeyCount("x"));
        Assert.Equal(0, VelmoraPrefs.GetKeyCount("x", reset: true));
        Assert.True(VelmoraPrefs.IsFirstTimeFor("x"));
    }

    [Fact]
    public void Stored_dates_are_read_and_invalid_ones_give_the_default()
    {
        var date = new DateTime(2026, 1, 2, 3, 4, 5, DateTimeKind.Utc);
        VelmoraPrefs.SaveDate("d", date);
        Assert.Equal(date, VelmoraPrefs.GetDate("d"));
        Assert.Equal(date, VelmoraPrefs.GetDate("missing", date));
        // Text that is no date gives the caller's default, or the clock's current time if none was
        // passed.
        _prefs.Set("d", "yesterday");
        Assert.Equal(date, VelmoraPrefs.GetDate("d", date));
        Assert.Equal(_host.Clock.UtcNow.UtcDateTime, VelmoraPrefs.GetDate("d"));
    }

    [Fact]
    public void Dates_are_parsed_from_text()
    {
        var none = new DateTime(2000, 1, 1);
        // Numbers up to 2,000,000,000 are seconds and larger ones milliseconds. So 2,000,000,001
        // is 2,000,000 seconds, or 23 days and 3:33:20 after the epoch, with the odd millisecond
        // dropped.
        Assert.Equal(new(2033, 5, 18, 3, 33, 20), VelmoraPrefs.TryParseDate("2000000000", none));
        Assert.Equal(new(1970, 1, 24, 3, 33, 20), VelmoraPrefs.ConvertDateFromEpochToSys(2_000_000_001));
        Assert.Equal(new(2023, 11, 14, 22, 13, 20), VelmoraPrefs.TryParseDate("1700000000123", none));
        Assert.Equal(new(2026, 3, 1), VelmoraPrefs.TryParseDate("2026-03-01", none));
        foreach (var unreadable in new[] { "abc", "on 2026-99-01", "", null })
            Assert.Equal(none, VelmoraPrefs.TryParseDate(unreadable, none));
    }

    /// <summary>
    /// Fractions are cut off, not rounded. Days are put in front when there are any: 90,061 s is
    /// one day, one hour, one minute and one second.
    /// </summary>
    [Theory]
    [InlineData(59.9f, "0:59")]
    [InlineData(3725, "1:02:05")]
    [InlineData(86400 + 3600 + 61, "1:1:01:01")]
    public void Seconds(float seconds, string text) => Assert.Equal(text, VelmoraPrefs.FormattedSeconds(seconds));

    /// <summary>
    /// The hour field appears at exactly 3,600,000 ms. Negative values and int.MaxValue stand for
    /// no time and give dashes.
    /// </summary>
    [Theory]
    [InlineData(3599999, "59:59.999")]
    [InlineData(3600000, "1:00:00.000")]
    [InlineData(-1, "--:--.---")]
    [InlineData(int.MaxValue, "--:--.---")]
    public void Milliseconds(int ms, string text) => Assert.Equal(text, VelmoraPrefs.FormattedMilliSeconds(ms));

    /// <summary>
    /// Full hours are written out as a word, other times as two units, with "0m" kept below a
    /// minute.
    /// </summary>
    [Theory]
    [InlineData(5_400_000, "1h 30m")]
    [InlineData(45_000, "0m 45s")]
    [InlineData(7_200_000, "2 hours")]
    public void Remaining_hours(long ms, string text)
    {
        Assert.Equal(text, VelmoraPrefs.RemainingHoursFormatted(ms));
        // This overload takes the end time and measures the rest against the host's clock.
        Assert.Equal(text, VelmoraPrefs.RemainingHoursFormatted(_host.Clock.UtcNow.UtcDateTime.AddMilliseconds(ms)));
    }

    [Fact]
    public void The_daily_bonus_returns_after_24_hours()
    {
        Assert.Equal("", VelmoraPrefs.DailyBonusRemainingTime());
        // Empty text means the bonus is ready. Resetting starts the 24 hours but still returns the
        // empty text itself.
        Assert.Equal("", VelmoraPrefs.DailyBonusRemainingTime(resetNow: true));
        _host.Background(90 * 60);
        Assert.Equal("22 h 30 min", VelmoraPrefs.DailyBonusRemainingTime());
        // Together with the 90 minutes before, this makes exactly 24 hours, at which the bonus is
        // ready again.
        _host.Background(22.5 * 3600);
        Assert.Equal("", VelmoraPrefs.DailyBonusRemainingTime());
    }

    [Fact]
    public void Palette_colours_are_spread_and_repeat_at_the_end()
    {
        var spread = VelmoraPrefs.ZWcolorArray(86);
        // The colours repeat after 84: index 84 gives colour 0 and index 85 colour 1.
        Assert.Equal(VelmoraPrefs.ZWcolor(0), spread[84]);
        Assert.Equal(VelmoraPrefs.ZWcolor(1), spread[85]);
        Assert.Equal(VelmoraPrefs.ZWcolor(0), VelmoraPrefs.randomColor(1));
        // With a total given, the index is spread over the palette: 5 of 10 lands on 42, half of
        // 84.
        Assert.Equal(VelmoraPrefs.ZWcolor(42), VelmoraPrefs.ZWcolor(5, 10));
        Assert.Equal("#FF6D63", VelmoraPrefs.colorRed.ToHex());
    }

    [Fact]
    public void Dots_are_lit_up_to_the_index_or_only_at_it()
    {
        // By default the dots before the index are lit, so 2 lights two dots. With the flag it
        // lights the one at index 2, which is the third.
        Assert.Equal("[ffffff]●[ffffff]●[b3b3b3]●[b3b3b3]●", VelmoraPrefs.DotChain(2, 4));
        Assert.Equal("[b3b3b3]●[b3b3b3]●[ffffff]●[b3b3b3]●", VelmoraPrefs.DotChain(2, 4, true));
    }

    [Fact]
    public void The_oldest_picture_is_deleted_when_the_store_is_full()
    {
        using var surface = SKSurface.Create(new SKImageInfo(1, 1));
        using var picture = surface.Snapshot();
        for (var i = 0; i < 101; i++)
            VelmoraPrefs.SaveImage("p" + i, picture);
        // Makes p0 the most recent picture, which leaves p1 as the oldest. The next save therefore
        // removes p1, and the count stays at 101.
        VelmoraPrefs.PushPictureToCacheListRecent("p0");
        VelmoraPrefs.SaveImage("new", picture);
        Assert.Equal(101, VelmoraPrefs.numberOfCachedPictures);
        Assert.True(_prefs.Has("Picture_p0"));
        Assert.False(_prefs.Has("Picture_p1"));
    }

    /// <summary>
    /// The same theories run on the preferences-backed and the dictionary-backed stores, so the two
    /// kinds must behave alike.
    /// </summary>
    public static TheoryData<ISimpleKeyValueStore> ValueStores => [new PrefsKeyValueStore(), new DictionaryKeyValueStore()];
    public static TheoryData<IObjectStore> ObjectStores => [new PrefsObjectStore(), new DictionaryObjectStore()];

    [Theory, MemberData(nameof(ValueStores), DisableDiscoveryEnumeration = true)]
    public void Values_are_kept_until_deleted(ISimpleKeyValueStore store)
    {
        store.SetBool("b", false);
        store.SetString("s", "text");
        store.SetFloat("f", 1.5f);
        store.SetInt("i", 7);
        // Each default differs from the stored value, so a store that lost the value would be
        // noticed.
        Assert.False(store.GetBool("b", true));
        Assert.Equal("text", store.GetString("s", null));
        Assert.Equal(1.5f, store.GetFloat("f", -1));
        Assert.Equal(7, store.GetInt("i", -1));
        store.DeleteKey("s");
        Assert.Null(store.GetString("s", null));
        Assert.True(store.GetBool("missing", true));
    }

    [Theory, MemberData(nameof(ObjectStores), DisableDiscoveryEnumeration = true)]
    public void Objects_are_kept_until_deleted(IObjectStore store)
    {
        // The entry with value 0 must survive, although leaving out default values would be an
        // easy way to lose it.
        store.Set("o", new Dictionary<string, int> { ["a"] = 0, ["b"] = 2 });
        Assert.Equal(new() { ["a"] = 0, ["b"] = 2 }, store.Get<Dictionary<string, int>>("o", []));
        store.DeleteKey("o");
        Assert.Empty(store.Get<Dictionary<string, int>>("o", []));
    }

    [Fact]
    public void An_unreadable_object_gives_the_default_and_stays()
    {
        _prefs.Set("o", "{not json");
        Assert.Equal([1], new PrefsObjectStore().Get<int[]>("o", [1]));
        // Reading must not delete or overwrite text it cannot parse.
        Assert.Equal("{not json", _prefs.GetString("o"));
    }
}
