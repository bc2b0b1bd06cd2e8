namespace Velmora.Tests;

/// <summary>For tests that play one game, round after round.</summary>
/// <param name="game">Its key.</param>
public abstract class GameTests(string game) : TestApp
{
    private Stage? _stage;

    /// <summary>Where the present round is played.</summary>
    protected Stage Stage => _stage ?? throw new InvalidOperationException("No round has begun");

    /// <summary>Begins a round; the one before it is over.</summary>
    protected T Begin<T>(string? level = null)
        where T : class
    {
        _stage?.Dispose();
        _stage = new Stage(Host, game, level);
        return _stage.Get<T>();
    }

    /// <summary>The level of a game that players have.</summary>
    protected static string Record(string key) =>
        VersionedMiniGameList.Shipped.miniGameList.Find(shipped => shipped.key == key)!.GetGameConfigJson()!;

    public override void Dispose()
    {
        _stage?.Dispose();
        base.Dispose();
    }
}
