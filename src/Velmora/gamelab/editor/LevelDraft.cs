namespace Velmora;

/// <summary>
/// The game that is open in an editor, with its unsaved changes. It knows which version is stored on the server, which was played to its
/// end, which the pictures of the game show, and which was left on this device for later.
/// </summary>
/// <typeparam name="T">The game's configuration.</typeparam>
public sealed class LevelDraft<T>
    where T : BaseGameConfig, new()
{
    private readonly UnsavedLevel _unsavedLevel;
    private T? _config;
    private bool? _wasLeft;

    // Earlier versions of the level and of the whole game. The properties below compare the draft with them.
    private string? _triedLevel,
        _picturedLevel,
        _untouchedLevel,
        _leftGame;

    // The whole game as it was opened, saved or last copied to this device. Null until its level has been built up.
    private string? _keptGame;

    /// <param name="record">Is copied, and not changed.</param>
    public LevelDraft(MinigameDetails record, UnsavedLevel unsavedLevel)
    {
        _unsavedLevel = unsavedLevel;
        StoredGame = record.JSON;
        Game = Json.Read<MinigameDetails>(StoredGame)!;
        _picturedLevel = CompletedLevel = LevelIfComplete;
    }

    public MinigameDetails Game { get; }

    /// <summary>The configuration as it is stored with the game.</summary>
    public string Level => Game.GetGameConfigJson() ?? "";

    /// <summary>The level as objects. They are cached because reading a large level takes long.</summary>
    public T Config
    {
        get => _config ??= MinigameDetails.DeserializeConfigJson<T>(Level);
        set
        {
            Game.UpdateConfig(value);
            _config = value;
        }
    }

    /// <summary>The whole game as it was opened or last saved.</summary>
    public string StoredGame { get; private set; }

    /// <summary>The level that counts as complete: it was played to its end, or needs no trial round. Empty when there is none.</summary>
    public string CompletedLevel { get; set; }

    public bool IsCompleted => CompletedLevel.Length > 0 && CompletedLevel == Level;

    /// <summary>Whether the last trial round was played in this version of the level.</summary>
    public bool IsTried => _triedLevel == Level;

    /// <summary>Whether the automatic pictures of the game show this version of the level.</summary>
    public bool IsPictured => _picturedLevel == Level;

    /// <summary>Whether the level is unchanged since it was opened, saved or taken from a theme.</summary>
    public bool IsUntouched => _untouchedLevel == Level;

    /// <summary>Whether the game was left unsaved on this device earlier and has not changed since.</summary>
    public bool IsAsLeft => _leftGame == Game.JSON;

    /// <summary>Whether the game was opened with unsaved changes from this device.</summary>
    public bool WasLeft => _wasLeft ??= _unsavedLevel.Find(Game.key) != null;

    private string LevelIfComplete => Game.state == MinigameState.Complete ? Level : "";

    /// <summary>
    /// Makes <see cref="Config"/> read the level again. Call it when a theme has replaced the level or a trial round may change the
    /// objects.
    /// </summary>
    public void ForgetConfig() => _config = null;

    /// <summary>
    /// Call when the level has been built. The draft is compared with this state from now on, because the editor may write the same level
    /// differently.
    /// </summary>
    public void MarkBuilt()
    {
        var isOpened = _keptGame == null;
        _keptGame ??= Game.JSON;
        if (isOpened && WasLeft)
            _leftGame = _keptGame;
        else
            _untouchedLevel = Level;
    }

    public void MarkTried(bool completed)
    {
        _triedLevel = Level;
        CompletedLevel = completed ? Level : "";
    }

    public void MarkPictured() => _picturedLevel = Level;

    /// <param name="stored">The server's record. It has a new key if the server stored the draft as a new game.</param>
    public void MarkSaved(MinigameDetails stored)
    {
        _unsavedLevel.Forget(Game.key);
        (Game.key, Game.created, Game.modified) = (stored.key, stored.created, stored.modified);
        StoredGame = _keptGame = Game.JSON;
        (_leftGame, _untouchedLevel, CompletedLevel) = (null, Level, LevelIfComplete);
    }

    /// <summary>
    /// Keeps a copy on this device, in case the editor closes without saving. False when nothing has changed since the last copy.
    /// </summary>
    public bool Keep()
    {
        var game = Game.JSON;
        if (_keptGame == null || _keptGame == game)
            return false;
        var copy = Game.Copy();
        // The copy has unsaved changes, even if the game was complete.
        copy.state = MinigameState.Modified;
        _unsavedLevel.Keep(copy);
        _keptGame = game;
        return true;
    }

    /// <summary>Keeps the draft on this device until the player continues it.</summary>
    public void LeaveForLater()
    {
        Keep();
        _unsavedLevel.ForLater = Game.key;
    }

    /// <summary>Drops the changes since the game was opened or saved. An older draft that was left for later stays.</summary>
    public void Discard()
    {
        if (_leftGame != null)
            _unsavedLevel.Keep(Json.Read<MinigameDetails>(_leftGame)!);
        else
            _unsavedLevel.Forget(Game.key);
    }
}
