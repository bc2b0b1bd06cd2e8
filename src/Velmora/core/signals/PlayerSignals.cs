/*
 * Signals about changes to players, their levels and their minigame data; the sender must set the
 * single-object fields, which start as null.
 */
namespace Velmora;

[Signal]
public sealed class PlayerProfileUpdateSignal
{
    public IPlayer player = null!;
}

/// <summary>Profile records from a reply or a push.</summary>
[Signal]
public sealed class ProfileListSignal
{
    /// <summary>
    /// Starts empty, so a receiver can loop over it even if nothing was assigned.
    /// </summary>
    public List<RLData> profileList = [];
}

[Signal]
public sealed class LocalUserLevelUpSignal
{
    public IQXP iqxp = null!;
}

[Signal]
public sealed class PlayerMinigameInfoSignal
{
    public PlayerMinigameInfo info = null!;
}
