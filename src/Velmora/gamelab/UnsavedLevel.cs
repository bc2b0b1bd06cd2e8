namespace Velmora;

/// <summary>
/// Games with unsaved changes whose editor was closed without saving. They are stored on this device, separately for each player, until
/// the player saves or discards them.
/// </summary>
[Service]
public sealed class UnsavedLevel
{
    private readonly ILocalUser _localUser;

    // Key of the game that was stored last. Avoids reading the stored game on each <see cref="Keep"/>.
    private string? _latest;

    public UnsavedLevel(ILocalUser localUser)
    {
        _localUser = localUser;
        // Older versions stored one game for all players of this device.
        const string Shared = "UnsavedLevel";
        if (!VelmoraPrefs.Store.Has(Shared))
            return;
        if (Read(Shared) is { } game)
            Keep(game);
        VelmoraPrefs.Store.Delete(Shared);
    }

    /// <summary>
    /// Key of the game that the player has chosen to finish later. Until the next start of the app, only the Game Lab offers it again.
    /// </summary>
    public string? ForLater { get; set; }

    public bool IsThere => VelmoraPrefs.Store.Has(Latest(_localUser.velmoraID));

    public MinigameDetails? Game => Read(Latest(_localUser.velmoraID));

    public MinigameDetails? Find(string key) =>
        Game is { } latest && latest.key == key ? latest : Earlier(_localUser.velmoraID).Find(game => game.key == key);

    /// <summary>
    /// Stores the game, and moves a different one that was stored before to the earlier ones. The preferences write to disk a moment
    /// later, so this does not block.
    /// </summary>
    public void Keep(MinigameDetails game)
    {
        var place = Latest(game.creatorId);
        if (_latest != game.key && Read(place) is { } other && other.key != game.key)
            KeepEarlier(game.creatorId, [.. Earlier(game.creatorId).Where(each => each.key != game.key && each.key != other.key), other]);
        _latest = game.key;
        VelmoraPrefs.Store.Set(place, game.JSON);
    }

    /// <summary>Removes the game with this key. Other stored games stay.</summary>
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

    /// <summary>Skips fields that don't fit, because another version of the app may have stored the game.</summary>
    private static MinigameDetails? Read(string place) =>
        VelmoraPrefs.Store.Has(place) ? Json.ReadWhatFits<MinigameDetails>(VelmoraPrefs.Store.GetString(place)) : null;

    private static string Latest(string? player) => $"{RetryQueue.Prefix}level_{player}";

    private static string PlaceOfEarlier(string? player) => $"{RetryQueue.Prefix}earlier_level_{player}";

    /// <summary>Latest game last. Older versions stored a single game here, without the brackets of a list.</summary>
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
