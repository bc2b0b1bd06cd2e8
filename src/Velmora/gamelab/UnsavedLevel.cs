namespace Velmora;

/// <summary>
/// The game that was being built when the window closed or something led away from it. It lies on this device beside the saved one
/// until its maker has saved it or let it go, also while others play here. Whoever was led on to another game finds both, one after the
/// other.
/// </summary>
[Service]
public sealed class UnsavedLevel
{
    private readonly ILocalUser _localUser;

    // Reading one takes a moment, and it is kept again and again while it is built.
    private string? _latest;

    public UnsavedLevel(ILocalUser localUser)
    {
        _localUser = localUser;
        // Once there was one place for all players.
        const string Shared = "UnsavedLevel";
        if (!VelmoraPrefs.Store.Has(Shared))
            return;
        if (Json.Read<MinigameDetails>(VelmoraPrefs.Store.GetString(Shared)) is { } game)
            Keep(game);
        VelmoraPrefs.Store.Delete(Shared);
    }

    public bool IsThere => VelmoraPrefs.Store.Has(Latest(_localUser.velmoraID));

    public MinigameDetails? Game => Read(Latest(_localUser.velmoraID));

    /// <summary>The preferences write it a moment later: nobody who is building waits for the disk.</summary>
    public void Keep(MinigameDetails game)
    {
        var place = Latest(game.creatorId);
        if (_latest != game.key && Read(place) is { } other && other.key != game.key)
            VelmoraPrefs.Store.Set(Earlier(game.creatorId), other.JSON);
        _latest = game.key;
        VelmoraPrefs.Store.Set(place, game.JSON);
    }

    /// <summary>Another game that waits there stays.</summary>
    public void Forget(string key)
    {
        var (latest, earlier) = (Latest(_localUser.velmoraID), Earlier(_localUser.velmoraID));
        var other = Read(earlier);
        if (Read(latest)?.key == key)
        {
            _latest = null;
            if (other != null && other.key != key)
                VelmoraPrefs.Store.Set(latest, other.JSON);
            else
                VelmoraPrefs.Store.Delete(latest);
        }
        else if (other?.key != key)
        {
            return;
        }
        VelmoraPrefs.Store.Delete(earlier);
        VelmoraPrefs.Store.Flush();
    }

    private static MinigameDetails? Read(string place) =>
        VelmoraPrefs.Store.Has(place) ? Json.Read<MinigameDetails>(VelmoraPrefs.Store.GetString(place)) : null;

    private static string Latest(string? player) => $"{KeptCalls.Prefix}level_{player}";

    private static string Earlier(string? player) => $"{KeptCalls.Prefix}earlier_level_{player}";
}
