/*
 * Forwards level-ups and finished rounds to the attribution service once the connection is ready.
 * Init waits for that connection, subscribes to both signals and starts the service, whose answer
 * fires ConversionDataSignal and then completes the setup. Reset drops the subscriptions.
 */
using System.Globalization;

namespace Velmora;

/// <summary>Starts the install attribution service and reports marketing events to it.</summary>
[Service]
public sealed class AttributionManager(
    IAttribution attribution,
    ILocalUser localUser,
    IConnectionManager connectionManager,
    SignalBus signalBus
) : RLConfig(signalBus)
{
    private int LevelUpSent;

    public void Init()
    {
        if (!connectionManager.initComplete)
        {
            connectionManager.NotifyOnInitComplete(_ => Init());
            return;
        }
        // Init can run again, so the old subscriptions go first; otherwise one round would be
        // reported twice.
        UntilReset.Dispose();
        _signalBus.Subscribe<LocalUserLevelUpSignal>(LevelUp).In(UntilReset);
        _signalBus
            .Subscribe<FinishedRoundSignal>(finished => RecordEvent("roundCompleted", "miniGame", finished.round.minigameKey))
            .In(UntilReset);
        attribution.Start(
            localUser.velmoraID,
            origin =>
            {
                _signalBus.Fire(new ConversionDataSignal { data = origin });
                RLInitComplete();
            }
        );
    }

    public void RecordEvent(string name, string? stringAttributeName = null, string? stringAttributeValue = null) =>
        RecordEvent(name, string.IsNullOrEmpty(stringAttributeName) ? [] : new() { [stringAttributeName] = stringAttributeValue ?? "" });

    public void RecordEvent(string name, Dictionary<string, string> eventData) => attribution.Send(name, eventData);

    private void LevelUp(LocalUserLevelUpSignal signal)
    {
        var level = localUser.iq;
        // LevelUpSent holds the highest level reported so far and Reset leaves it alone, so a
        // repeated signal for the same level sends nothing.
        if (level <= LevelUpSent)
            return;
        LevelUpSent = level;
        RecordEvent("levelUp", "level", level.ToString(CultureInfo.InvariantCulture));
        // Levels up to 10 get an event of their own, later ones just at multiples of five: 7 and
        // 15 do, 12 does not.
        if (level < 11 || level % 5 == 0)
            RecordEvent($"reachSkillRank_{level}");
    }

    public override void Reset() => UntilReset.Dispose();
}
