using System.Globalization;

namespace Velmora;

/// <summary>
/// Helpers for local preferences: switches, counters, first-time checks and dates. Also formats times and scores and contains the
/// palette.
/// </summary>
public static partial class VelmoraPrefs
{
    /// <summary>The preferences of this process. All parts of the app share the same keys.</summary>
    public static IPreferences Store { get; set; } = new MemoryPreferences();

    /// <summary>If true, the ads manager is not set up.</summary>
    public static bool isDevUI;

    // ---- switches and counters

    public static MiniGameReleaseStatus thisAppReleaseStatus
    {
        get =>
            Store.GetInt("thisAppReleaseStatus", -1) is var status and >= 0
                ? (MiniGameReleaseStatus)status
                : MiniGameReleaseStatus.Released;
        set => Store.Set("thisAppReleaseStatus", (int)value);
    }

    public static int PlayCount
    {
        get => Store.GetInt("PlayCount");
        set => Store.Set("PlayCount", value);
    }
    public static int PvPNotificationAskCount
    {
        get => Store.GetInt("PvPNotificationAskCount");
        set => Store.Set("PvPNotificationAskCount", value);
    }
    public static bool VibrateOnInvalidEquation
    {
        get => GetSwitch("EnableVibrations");
        set => SetSwitch("EnableVibrations", value);
    }
    public static bool EnableSoundFX
    {
        get => GetSwitch("EnableSound");
        set => SetSwitch("EnableSound", value);
    }
    public static bool EnableMusic
    {
        get => GetSwitch("EnableMusic");
        set => SetSwitch("EnableMusic", value);
    }

    private static bool GetSwitch(string key) => Store.GetInt(key, 1) == 1;

    private static void SetSwitch(string key, bool on) => Store.Set(key, on ? 1 : 0);

    /// <summary>Increases the counter and returns its previous value.</summary>
    public static int GetKeyCount(string key, bool increment = true, bool reset = false)
    {
        if (reset)
        {
            Store.Set(key, 0);
            return 0;
        }
        var count = Store.GetInt(key);
        if (increment)
        {
            Store.Set(key, count + 1);
            Store.Flush();
        }
        return count;
    }

    public static bool IsFirstTimeFor(string key, bool increment = true, bool reset = false) => GetKeyCount(key, increment, reset) == 0;

    // ---- versions

    /// <summary>The app version without dots: 123 for 1.2.3.</summary>
    public static int thisVersion => int.Parse(BuildInfo.Version.Replace(".", ""), CultureInfo.InvariantCulture);

    /// <summary>Saves the current build as the first one on this device. Does nothing if one is already saved.</summary>
    public static bool SetFirstInstallVersionIfNecessary()
    {
        if (Store.Has("firstInstalledClientVersion"))
            return false;
        Store.Set("firstInstalledClientVersion", BuildInfo.BuildString);
        Store.Flush();
        return true;
    }

    public static string firstInstallVersion
    {
        get
        {
            SetFirstInstallVersionIfNecessary();
            return Store.GetString("firstInstalledClientVersion");
        }
    }

    public static bool thisVersionIsFirst => firstInstallVersion == BuildInfo.BuildString;
    public static bool isFtueEnabled => thisVersionIsFirst;

    public static void ConnectionErrorMessage() => Log.Info("Error: Lost Connection");

    // ---- dates

    public static void SaveDate(string key, DateTime dateTime) =>
        Store.Set(key, dateTime.ToBinary().ToString(CultureInfo.InvariantCulture));

    public static void SaveDateNow(string key) => SaveDate(key, App.Clock.UtcNow.UtcDateTime);

    /// <summary>The stored date. If it is missing or unreadable, returns the default, or the current time without one.</summary>
    public static DateTime GetDate(string key, DateTime? defaultTime = null) =>
        StoredDate(key) ?? defaultTime ?? App.Clock.UtcNow.UtcDateTime;

    private static DateTime? StoredDate(string key)
    {
        if (!long.TryParse(Store.GetString(key), NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var binary))
            return null;
        try
        {
            return DateTime.FromBinary(binary);
        }
        catch (ArgumentException)
        {
            return null;
        }
    }

    /// <summary>Parses a date, or a Unix time in seconds (10 digits) or milliseconds (13 digits).</summary>
    public static DateTime TryParseDate(string? text, DateTime defaultValue)
    {
        if (string.IsNullOrEmpty(text))
            return defaultValue;
        return DateTime.TryParse(text, CultureInfo.InvariantCulture, out var date) ? date : ConvertDateFromEpochToSys(text, defaultValue);
    }

    public static DateTime ConvertDateFromEpochToSys(string text, DateTime defaultValue) =>
        text.Length is 10 or 13 && text.All(char.IsAsciiDigit)
            ? ConvertDateFromEpochToSys(long.Parse(text, CultureInfo.InvariantCulture))
            : defaultValue;

    /// <summary>Converts a Unix time. Small numbers are seconds and large ones milliseconds.</summary>
    public static DateTime ConvertDateFromEpochToSys(long epochNumber) =>
        DateTime.UnixEpoch.AddSeconds(epochNumber < 2_000_000_001 ? epochNumber : epochNumber / 1000);

    // ---- texts

    /// <summary>"0:59", "1:02:05" or, from one day on, "1:1:01:01".</summary>
    public static string FormattedSeconds(float totalSeconds)
    {
        var m = (int)MathF.Floor(totalSeconds / 60);
        var s = (int)totalSeconds % 60;
        var h = m / 60 - m / 1440 * 24;
        return Math.Abs(m) < 60 ? $"{m % 60:0}:{s:00}"
            : Math.Abs(m) < 1440 ? $"{h:0}:{m % 60:00}:{s:00}"
            : $"{m / 1440:0}:{h:0}:{m % 60:00}:{s:00}";
    }

    public static string RemainingHoursFormatted(DateTime endDate) => RemainingHoursFormatted(endDate - App.Clock.UtcNow.UtcDateTime);

    public static string RemainingHoursFormatted(long remainingMilliseconds) =>
        RemainingHoursFormatted(new TimeSpan(remainingMilliseconds * TimeSpan.TicksPerMillisecond));

    private static string RemainingHoursFormatted(TimeSpan left) =>
        (int)left.TotalHours switch
        {
            > 1 and var hours => $"{hours:0} hours",
            1 => $"{1:0}h {left.Minutes:00}m",
            _ => $"{left.Minutes:0}m {left.Seconds:00}s",
        };

    public static string FormattedDate(DateTime date) => date.ToLocalTime().ToString("MMM d - HH:mm", CultureInfo.CurrentCulture);

    public static string FormattedMilliSeconds(float totalMS) => FormattedMilliSeconds((int)totalMS);

    /// <summary>"59:59.999", or from one hour on "1:00:00.000". Dashes if there is no time.</summary>
    public static string FormattedMilliSeconds(int totalMS) =>
        totalMS switch
        {
            < 0 or int.MaxValue => "--:--.---",
            < 3_600_000 => $"{totalMS / 60_000:0}:{totalMS / 1000 % 60:00}.{totalMS % 1000:000}",
            _ => $"{totalMS / 3_600_000:0}:{totalMS / 60_000 % 60:00}:{totalMS / 1000 % 60:00}.{totalMS % 1000:000}",
        };

    public static string FormatScoreForDisplay(long score) => $"{score:n0}";

    /// <summary>
    /// Time until the next daily bonus, or an empty text if it is available. <paramref name="resetNow"/> starts a new wait of 24
    /// hours.
    /// </summary>
    public static string DailyBonusRemainingTime(bool resetNow = false)
    {
        if (resetNow)
            SaveDate("nextDailyBonusDate", App.Clock.UtcNow.UtcDateTime.AddHours(24));
        if (resetNow || StoredDate("nextDailyBonusDate") is not { } next)
            return "";
        var left = next - App.Clock.UtcNow.UtcDateTime;
        return left.TotalMinutes < 1 ? "" : $"{left.Hours:0} h {left.Minutes:00} min";
    }

    public static string ToTitleCase(string text) => text is [>= 'a' and <= 'z', ..] ? char.ToUpperInvariant(text[0]) + text[1..] : text;

    /// <summary>A row of dots. Those before the index are lit, or with <paramref name="singleDot"/> only the one at the index.</summary>
    public static string DotChain(int index, int total, bool singleDot = false) =>
        string.Concat(Enumerable.Range(0, total).Select(i => (singleDot ? i == index : i < index) ? "[ffffff]●" : "[b3b3b3]●"));

    public static readonly string[] compliments = ["Bravo!", "Congratulations!", "Well done!", "Good job!", "Nice!", "Awesome!", "Great!"];

    public static string compliment => ArrayUtilities.RandomDifferent(compliments);
}
