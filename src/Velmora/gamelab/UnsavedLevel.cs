namespace Velmora;

/// <summary>
/// The game that was being built when the window closed or something led away from it. It lies on this device beside the saved one
/// until its maker has saved it or let it go, also while others play here. Whoever was led on to other games finds all, one after the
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
        if (Read(Shared) is { } game)
            Keep(game);
        VelmoraPrefs.Store.Delete(Shared);
    }

    /// <summary>Key of the game that the player has chosen to finish later. Until the next start only the Game Lab asks for it again.</summary>
    public string? ForLater { get; set; }

    public bool IsThere => VelmoraPrefs.Store.Has(Latest(_localUser.velmoraID));

    public MinigameDetails? Game => Read(Latest(_localUser.velmoraID));

    public MinigameDetails? Find(string key) =>
        Game is { } latest && latest.key == key ? latest : Earlier(_localUser.velmoraID).Find(game => game.key == key);

    /// <summary>The preferences write it a moment later: nobody who is building waits for the disk.</summary>
    public void Keep(MinigameDetails game)
    {
        var place = Latest(game.creatorId);
        if (_latest != game.key && Read(place) is { } other && other.key != game.key)
            KeepEarlier(game.creatorId, [.. Earlier(game.creatorId).Where(each => each.key != game.key && each.key != other.key), other]);
        _latest = game.key;
        VelmoraPrefs.Store.Set(place, game.JSON);
    }

    /// <summary>Another game that waits there stays.</summary>
    public void Forget(string key)
    {
        var (player, latest) = (_localUser.velmoraID, Latest(_localUser.velmoraID));
        var earlier = Earlier(player);
        var isEarlier = earlier.RemoveAll(game => game.key == key) > 0;
        if (Read(latest)?.key == key)
        {
            _latest = null;
            if (earlier.Count > 0)
                VelmoraPrefs.Store.Set(latest, earlier[^1].JSON);
            else
                VelmoraPrefs.Store.Delete(latest);
            earlier = [.. earlier.SkipLast(1)];
        }
        else if (!isEarlier)
        {
            return;
        }
        KeepEarlier(player, earlier);
        VelmoraPrefs.Store.Flush();
    }

    /// <summary>Another version of the game may have left it.</summary>
    private static MinigameDetails? Read(string place) =>
        VelmoraPrefs.Store.Has(place) ? Json.ReadWhatFits<MinigameDetails>(VelmoraPrefs.Store.GetString(place)) : null;

    private static string Latest(string? player) => $"{RetryQueue.Prefix}level_{player}";

    private static string PlaceOfEarlier(string? player) => $"{RetryQueue.Prefix}earlier_level_{player}";

    /// <summary>The latest last. Once there was one at most, without brackets.</summary>
    private static List<MinigameDetails> Earlier(string? player) =>
        VelmoraPrefs.Store.GetString(PlaceOfEarlier(player)) is { Length: > 0 } text
            ? Json.ReadWhatFits<List<MinigameDetails>>(text[0] == '[' ? text : $"[{text}]") ?? []
            : [];

    private static void KeepEarlier(string? player, List<MinigameDetails> games)
    {
        if (games.Count > 0)
            VelmoraPrefs.Store.Set(PlaceOfEarlier(player), Json.Write(games));
        else
            VelmoraPrefs.Store.Delete(PlaceOfEarlier(player));
    }
}
