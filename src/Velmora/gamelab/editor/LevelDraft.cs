namespace Velmora;

/// <summary>
/// The game that is open in an editor, as it is being changed. It knows which state of the game is stored on the server, played to its
/// end, shown by its pictures, or left on this device for later.
/// </summary>
/// <typeparam name="T">The game's configuration.</typeparam>
public sealed class LevelDraft<T>
    where T : BaseGameConfig, new()
{
    private readonly UnsavedLevel _unsavedLevel;
    private T? _config;
    private bool? _wasLeft;

    // Earlier states of the level and of the whole game. The properties below compare the draft with them.
    private string? _triedLevel,
        _picturedLevel,
        _untouchedLevel,
        _leftGame;

    // The whole game as it was opened, saved or last copied to this device. Null until its level has been built up.
    private string? _keptGame;

    /// <param name="record">Stays as it is: the draft is a copy.</param>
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

    /// <summary>The level as objects. They are kept, because a large level takes long to read.</summary>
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

    /// <summary>The level that counts as complete: it was played to its end, or needs no such round. Empty when there is none.</summary>
    public string CompletedLevel { get; set; }

    public bool IsCompleted => CompletedLevel.Length > 0 && CompletedLevel == Level;

    /// <summary>The last trial round was played in this very level.</summary>
    public bool IsTried => _triedLevel == Level;

    /// <summary>The pictures that the game has got without its maker's choice show this very level.</summary>
    public bool IsPictured => _picturedLevel == Level;

    /// <summary>The level is as it was opened, saved or taken from a theme.</summary>
    public bool IsUntouched => _untouchedLevel == Level;

    /// <summary>The game was left unsaved on this device earlier, and has not changed since.</summary>
    public bool IsAsLeft => _leftGame == Game.JSON;

    /// <summary>The game was opened with changes that had been left unsaved on this device.</summary>
    public bool WasLeft => _wasLeft ??= _unsavedLevel.Find(Game.key) != null;

    private string LevelIfComplete => Game.state == MinigameState.Complete ? Level : "";

    /// <summary>Lets <see cref="Config"/> be read anew: a theme has replaced the level, or a trial round may change the objects.</summary>
    public void ForgetConfig() => _config = null;

    /// <summary>The level has been built up. Only now is it written as this editor writes it.</summary>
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

    /// <param name="stored">The server's record. Its key is new if the server has stored the draft as a game of its own.</param>
    public void MarkSaved(MinigameDetails stored)
    {
        _unsavedLevel.Forget(Game.key);
        (Game.key, Game.created, Game.modified) = (stored.key, stored.created, stored.modified);
        StoredGame = _keptGame = Game.JSON;
        (_leftGame, _untouchedLevel, CompletedLevel) = (null, Level, LevelIfComplete);
    }

    /// <summary>Keeps a copy on this device, in case the editor ends without a save. False when nothing has changed since the last copy.</summary>
    public bool Keep()
    {
        var game = Game.JSON;
        if (_keptGame == null || _keptGame == game)
            return false;
        var copy = Game.Copy();
        // Also a complete game has changes that are to be saved.
        copy.state = MinigameState.Modified;
        _unsavedLevel.Keep(copy);
        _keptGame = game;
        return true;
    }

    /// <summary>Keeps the draft on this device until its maker goes on with it.</summary>
    public void LeaveForLater()
    {
        Keep();
        _unsavedLevel.ForLater = Game.key;
    }

    /// <summary>Drops what has changed since the game was opened or saved. What had been left for later before stays.</summary>
    public void Discard()
    {
        if (_leftGame != null)
            _unsavedLevel.Keep(Json.Read<MinigameDetails>(_leftGame)!);
        else
            _unsavedLevel.Forget(Game.key);
    }
}
