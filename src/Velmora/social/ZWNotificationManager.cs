namespace Velmora;

/// <summary>
/// Schedules desktop notifications with messages of the practice robots while the game is in the background: one a day from each robot.
/// </summary>
[Service(Eager = true)]
public sealed class ZWNotificationManager : IDisposable
{
    private const string Title = "Velmora",
        SlotKey = "AndroidNotificationId";
    private const int Slots = 16,
        Free = -1;

    private readonly ILocalUser _localUser;
    private readonly ILocalNotifications _notes;
    private readonly IDisposable _listening;

    public ZWNotificationManager(ILocalUser localUser, ILocalNotifications notes, SignalBus signalBus)
    {
        (_localUser, _notes) = (localUser, notes);
        // After a long pause the app has restarted, possibly with another player, so old notifications must go.
        CancelAll();
        _listening = signalBus.Subscribe<ZingwellPauseSignal>(signal =>
        {
            CancelAll();
            if (signal.paused)
                ScheduleNotifications();
        });
    }

    public void Dispose() => _listening.Dispose();

    /// <summary>Schedules the unsent messages, earliest first, until all slots are used.</summary>
    private void ScheduleNotifications()
    {
        var unsaid = (_localUser.PlayerBotData ?? new Dictionary<string, LocalUser.PlayerBotDataRecord>()).Values.SelectMany(bot =>
            (bot.notificationContent ?? []).Skip(bot.messageCount).Select((text, day) => (text, Day: day + 1))
        );
        var slot = 0;
        foreach (var (text, day) in unsaid.OrderBy(note => note.Day).Take(Slots))
            VelmoraPrefs.Store.Set(SlotKey + slot++, _notes.Schedule(Title, text, TimeSpan.FromDays(day)));
    }

    private void CancelAll()
    {
        for (var slot = 0; slot < Slots; slot++)
        {
            var id = VelmoraPrefs.Store.GetInt(SlotKey + slot, Free);
            if (id == Free)
                continue;
            _notes.Cancel(id);
            VelmoraPrefs.Store.Set(SlotKey + slot, Free);
        }
    }
}
