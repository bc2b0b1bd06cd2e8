namespace Velmora;

/// <summary>
/// The game that was being built when the window closed or something led away from it. It lies on this device beside the saved one
/// until its maker has saved it or let it go.
/// </summary>
[Service]
public sealed class UnsavedLevel(ILocalUser localUser)
{
    private const string Key = "UnsavedLevel";

    public bool IsThere => VelmoraPrefs.Store.Has(Key);

    /// <summary>None when somebody else has signed in meanwhile.</summary>
    public MinigameDetails? Game =>
        IsThere && Json.Read<MinigameDetails>(VelmoraPrefs.Store.GetString(Key)) is { } game && game.creatorId == localUser.velmoraID
            ? game
            : null;

    /// <summary>The preferences write it a moment later: nobody who is building waits for the disk.</summary>
    public void Keep(MinigameDetails game) => VelmoraPrefs.Store.Set(Key, game.JSON);

    /// <summary>Another game that waits there stays.</summary>
    public void Forget(string key)
    {
        if (Game?.key != key)
            return;
        VelmoraPrefs.Store.Delete(Key);
        VelmoraPrefs.Store.Flush();
    }
}
