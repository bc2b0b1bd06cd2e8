namespace Velmora;

public sealed class PlayerProfileUpdateSignal
{
    public IPlayer player = null!;
}

/// <summary>Profile records that came with a reply or a push.</summary>
public sealed class ProfileListSignal
{
    public List<RLData> profileList = [];
}

public sealed class LocalUserLevelUpSignal
{
    public IQXP iqxp = null!;
}

public sealed class PlayerMinigameInfoSignal
{
    public PlayerMinigameInfo info = null!;
}
