/*
 * Applies the league's bonus to XP awards and reports the bonus factor to the server when it has
 * changed. The constructor registers the report to run once app initialisation completes; the last
 * factor sent is kept in the key-value store for comparison.
 */
namespace Velmora;

/// <summary>One award of XP, with the bonus that was applied.</summary>
public readonly record struct XPReceipt(int baseXp, float multiplier, int totalXpCredited);

public interface IXPManager
{
    /// <summary>The league's bonus as a factor: 1.5 adds 50 %.</summary>
    float currentMultiplier { get; }
    int MultiplyXP(int xp);
    XPReceipt GetXpReceipt(int xp, bool applyMultiplier);
}

[Service]
public sealed class XPManager : IXPManager
{
    private const string LastSent = "xpManager_lastXpMultiplierSent";

    private readonly ILocalUser _localUser;
    private readonly ISimpleKeyValueStore _store;
    private readonly ILeagues _leagues;
    private readonly IService _service;

    public XPManager(ILocalUser localUser, ISimpleKeyValueStore store, ILeagues leagues, IService service, IConfigLoader configLoader)
    {
        (_localUser, _store, _leagues, _service) = (localUser, store, leagues, service);
        configLoader.ListenForAppInitComplete(SendXpValueToServerIfNecessary);
    }

    public float currentMultiplier => _leagues.xpBonus;

    /// <summary>
    /// Halves round to the even number: at 1.5, 3 XP become 4 (from 4.5) and 5 XP become 8 (from
    /// 7.5).
    /// </summary>
    public int MultiplyXP(int xp) => (int)MathF.Round(currentMultiplier * xp);

    public XPReceipt GetXpReceipt(int xp, bool applyMultiplier) =>
        applyMultiplier ? new(xp, currentMultiplier, MultiplyXP(xp)) : new(xp, 1, xp);

    private async void SendXpValueToServerIfNecessary()
    {
        if (!_localUser.initComplete)
            return;
        // The default of -1 differs from any real bonus factor, so the first report is sent.
        var (now, sent) = (currentMultiplier, _store.GetFloat(LastSent, -1));
        // Compares with a small tolerance, since equal factors may differ by a float rounding
        // error.
        if (MathF.Abs(now - sent) < MathF.Max(1e-6f * MathF.Max(MathF.Abs(now), MathF.Abs(sent)), float.Epsilon * 8))
            return;
        var reply = await _service.Ask(new LogEventRequest_SetXPMultiplier().Set_newMultiplier((long)(now * 100)));
        // Stored only after a reply without errors, so that a failed report is tried again on a
        // later run.
        if (reply is { HasErrors: false })
            _store.SetFloat(LastSent, currentMultiplier);
    }
}
