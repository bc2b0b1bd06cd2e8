namespace Velmora;

/// <summary>
/// The game that was being built when the window closed or something led away from it. It lies on this device beside the saved one
/// until its maker has saved it or let it go, also while others play here.
/// </summary>
[Service]
public sealed class UnsavedLevel
{
    private readonly ILocalUser _localUser;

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

    private string Key => KeyOf(_localUser.velmoraID);

    public bool IsThere => VelmoraPrefs.Store.Has(Key);

    public MinigameDetails? Game => IsThere ? Json.Read<MinigameDetails>(VelmoraPrefs.Store.GetString(Key)) : null;

    /// <summary>The preferences write it a moment later: nobody who is building waits for the disk.</summary>
    public void Keep(MinigameDetails game) => VelmoraPrefs.Store.Set(KeyOf(game.creatorId), game.JSON);

    /// <summary>Another game that waits there stays.</summary>
    public void Forget(string key)
    {
        if (Game?.key != key)
            return;
        VelmoraPrefs.Store.Delete(Key);
        VelmoraPrefs.Store.Flush();
    }

    private static string KeyOf(string? player) => $"{KeptCalls.Prefix}level_{player}";
}
