namespace Velmora;

/// <summary>Before a round the player may change the game, where it has options and the player has come far enough.</summary>
public static class ModStep
{
    /// <returns>The changed options, "" for the game as it is; none when the player went back instead of playing.</returns>
    public static async Task<string?> ModGame(string key, MiniGameContext context, MiniGameManager games, DisplayManager screens)
    {
        // Who was just shown how a game is played wants to play it.
        if (context == MiniGameContext.AutoTutorial || !games.IsModdable(key))
            return "";
        var answer = new TaskCompletionSource<string?>();
        screens.PushGeneric<ModPanel>().Setup(key, options => answer.TrySetResult(options), () => answer.TrySetResult(null));
        return await answer.Task;
    }
}
