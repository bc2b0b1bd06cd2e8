namespace Velmora.Tests;

/// <summary>Base class for tests that play several rounds of one game.</summary>
/// <param name="game">Key of the game.</param>
public abstract class GameTests(string game) : TestApp
{
    private Stage? _stage;

    /// <summary>The stage of the current round.</summary>
    protected Stage Stage => _stage ?? throw new InvalidOperationException("No round has begun");

    /// <summary>Ends the current round and starts a new one.</summary>
    protected T Begin<T>(string? level = null)
        where T : class
    {
        _stage?.Dispose();
        _stage = new Stage(Host, game, level);
        return _stage.Get<T>();
    }

    /// <summary>The configuration of a game that comes with the app.</summary>
    protected static string Record(string key) =>
        VersionedMiniGameList.Shipped.miniGameList.Find(shipped => shipped.key == key)!.GetGameConfigJson()!;

    public override void Dispose()
    {
        _stage?.Dispose();
        base.Dispose();
    }
}
