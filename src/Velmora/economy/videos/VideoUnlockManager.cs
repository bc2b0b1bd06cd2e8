/*
 * Keeps a local copy of the server's video counts, and the pauses, which are also saved in the
 * local prefs. Startup waits for the decorations, restores the pauses, asks for the counts and
 * then reports ready. Replies and pushed messages both end in Take, which merges the records,
 * signals changed counts and awards finished decorations. WatchVideoForItem sets the target on the
 * server, plays the video, raises the local count and starts a pause, which a one-second timer
 * ends.
 */
using System.Globalization;

namespace Velmora;

/// <summary>
/// Unlocks items by watching videos. The server counts the videos; this class shows the count, plays the next video, and enforces a pause
/// between two videos for the same item.
/// </summary>
[Service]
public sealed class VideoUnlockManager : RLConfig
{
    private const string TimersKey = "VIDEO_UNLOCK_COOLDOWN_TIME";

    private readonly IService _service;
    private readonly DecorationsManager _decorationsManager;
    private readonly Config _config;
    /// <summary>
    /// Keyed by type and key together, as VideoUnlockProgress.KeyOf builds it, while the pauses
    /// below are keyed by the item key alone.
    /// </summary>
    private readonly Dictionary<string, VideoUnlockProgress> _progress = [];

    /// <summary>When the pauses end, in seconds of the server's time.</summary>
    private readonly Dictionary<string, double> _cooldownEnds = [];

    public VideoUnlockManager(IService service, DecorationsManager decorationsManager, Config config, SignalBus signalBus)
        : base(signalBus)
    {
        (_service, _decorationsManager, _config) = (service, decorationsManager, config);
        ScriptMessage_VideoUnlockProgressUpdate.Subscribe(TakePush).In(UntilDisposed);
        App.Timers.Every(1, EndCooldowns).In(UntilDisposed);
        Init();
    }

    // Wait for the decorations: completing one needs its record.
    private void Init() =>
        _decorationsManager.NotifyOnInitComplete(async _ =>
        {
            LoadCooldowns();
            await ListProgressItems();
            RLInitComplete();
        });

    public override void Reset()
    {
        _progress.Clear();
        // Clears only the memory. The saved string stays, because EndCooldowns returns early while
        // the dictionary is empty, and Init reads the pauses back from it.
        _cooldownEnds.Clear();
        InitAgainSoon(Init);
    }

    public VideoUnlockProgress? GetItemProgress(IVideoUnlockable item) =>
        _progress.GetValueOrDefault(VideoUnlockProgress.KeyOf(item.ItemType, item.ItemKey));

    public Task ListProgressItems() => Ask("ListProgressItems", new RLData());

    /// <summary>Makes the next videos count for this item. Returns null on success.</summary>
    public Task<Error?> SetVideoUnlockTarget(IVideoUnlockable item) =>
        Ask("SetUnlockTarget", new RLRequestData().AddString("itemType", item.ItemType).AddString("itemKey", item.ItemKey));

    /// <summary>Plays a video for the item. Returns true when it was watched to the end.</summary>
    public async Task<bool> WatchVideoForItem(IVideoUnlockable item)
    {
        if (!CanWatchVideo(item))
        {
            Log.Error($"Cannot do video unlock for {(int)GetCooldownTimer(item)} seconds");
            return false;
        }
        // Without this the video would count for the previous item.
        if (await SetVideoUnlockTarget(item) is { } why)
        {
            _signalBus.TellWhyNot(why);
            return false;
        }
        // Fixed before the video starts, because a push may raise the count while it plays. With 2
        // held, this gives 3; if the push has already stored 3, adding 1 afterwards would give 4.
        var expected = (GetItemProgress(item)?.progress ?? 0) + 1;
        var closed = new TaskCompletionSource<int>();
        _signalBus.Fire(
            new RewardedVideoSignal
            {
                from = "video_item_unlock",
                placement = "videoItemUnlock",
                adClosedCallback = reward => closed.TrySetResult(reward),
            }
        );
        var rewarded = await closed.Task > 0;
        if (rewarded)
        {
            // Looked up again, because a push may have added the record, or Reset removed it,
            // during the video.
            var progress = GetItemProgress(item);
            if (progress == null)
                _progress[VideoUnlockProgress.KeyOf(item.ItemType, item.ItemKey)] = progress = new(item);
            // Changes only the shown count. Completion is awarded in Take, from the server's
            // record.
            progress.progress = expected;
            _signalBus.Fire(new VideoUnlockProgressSignal(progress));
        }
        // The pause also starts when the video gave no reward; only the early returns above start
        // none.
        _cooldownEnds[item.ItemKey] = ServerSeconds + _config.videoUnlockCooldown;
        SaveCooldowns();
        _signalBus.Fire(new VideoUnlockCooldownSignal(false, item.ItemKey));
        return rewarded;
    }

    // ---- progress on the server

    private async Task<Error?> Ask(string action, RLData parameters)
    {
        var reply = await _service.Ask(new LogEventRequest_VideoUnlockRequest().Set_action(action).Set_params(parameters));
        var why = Error.Of(reply);
        if (why == null)
            Take(reply!.ScriptData);
        return why;
    }

    private void TakePush(ScriptMessage_VideoUnlockProgressUpdate message) => Take(message.Data);

    private void Take(RLData? data)
    {
        foreach (var record in data?.GetRLDataList("progressItems") ?? [])
        {
            if (Json.Read<VideoUnlockProgress>(record.JSON) is not { } news)
                continue;
            if (_progress.TryGetValue(news.LookupKey, out var held))
            {
                // Compare before the overwrite, or no change would ever be seen. The held object
                // is updated rather than replaced, so references from GetItemProgress stay
                // current.
                var changed = held.progress != news.progress;
                held.progress = news.progress;
                if (changed)
                    _signalBus.Fire(new VideoUnlockProgressSignal(held));
            }
            else
            {
                _progress[news.LookupKey] = news;
            }
            // Tests the state and not the change, so each reply or push that lists a finished item
            // awards it, including the list fetched at startup.
            if (news.IsComplete)
                Award(news);
        }
    }

    private void Award(VideoUnlockProgress complete)
    {
        if (complete.itemType != DecorationsManager.Decoration.UnlockItemType)
            return;
        DecorationsManager.AddToLocalDecorationInventory([complete.itemKey]);
        if (_decorationsManager.GetDecoration(complete.itemKey) is { } decoration)
            _signalBus.Fire(new DecorationPurchasedSignal(decoration));
    }

    // ---- pause between two videos for the same item

    private double ServerSeconds => _config.serverTime / 1000.0;

    /// <summary>
    /// The time left can be below 0 until the next timer tick removes the pause, so the test is not
    /// for exactly 0.
    /// </summary>
    public bool CanWatchVideo(IVideoUnlockable item) => GetCooldownTimer(item) <= 0;

    /// <summary>Seconds left of the pause.</summary>
    public float GetCooldownTimer(IVideoUnlockable? item) =>
        item != null && _cooldownEnds.TryGetValue(item.ItemKey, out var end) ? (float)(end - ServerSeconds) : 0;

    private void LoadCooldowns()
    {
        foreach (var entry in VelmoraPrefs.Store.GetString(TimersKey, "").Split('|'))
        {
            // The last colon splits the entry, so a key may contain colons itself: "a:b:12.5"
            // gives the key "a:b" and the end 12.5.
            var colon = entry.LastIndexOf(':');
            if (colon < 0 || !double.TryParse(entry[(colon + 1)..], CultureInfo.InvariantCulture, out var end))
                continue;
            // Never restores more than one full pause from now: with a pause of 60 seconds, an end
            // saved 500 seconds ahead becomes 60. An end in the past is kept, and the next
            // EndCooldowns removes and signals it.
            _cooldownEnds[entry[..colon]] = Math.Min(end, ServerSeconds + _config.videoUnlockCooldown);
            _signalBus.Fire(new VideoUnlockCooldownSignal(false, entry[..colon]));
        }
    }

    private void EndCooldowns()
    {
        if (_cooldownEnds.Count == 0)
            return;
        // ToList is needed: a lazy query would read the dictionary while the loop removes from it,
        // and would find nothing for the signals afterwards.
        var over = _cooldownEnds.Where(timer => timer.Value <= ServerSeconds).Select(timer => timer.Key).ToList();
        if (over.Count == 0)
            return;
        foreach (var key in over)
            _cooldownEnds.Remove(key);
        SaveCooldowns();
        // Signals go out after the removal and the save, so a listener that asks CanWatchVideo
        // gets true.
        foreach (var key in over)
            _signalBus.Fire(new VideoUnlockCooldownSignal(true, key));
    }

    /// <summary>
    /// Writes "key:end" entries joined by "|", so a key must not contain that character. The
    /// invariant culture keeps the decimal point that LoadCooldowns expects.
    /// </summary>
    private void SaveCooldowns() =>
        VelmoraPrefs.Store.Set(
            TimersKey,
            string.Join('|', _cooldownEnds.Select(timer => string.Create(CultureInfo.InvariantCulture, $"{timer.Key}:{timer.Value:0.###}")))
        );
}
