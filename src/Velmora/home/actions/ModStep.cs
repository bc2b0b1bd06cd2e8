namespace Velmora;

/// <summary>Lets the player change a game's options before a round, if the game has any and the player's level allows it.</summary>
public static class ModStep
{
    /// <returns>The changed options as JSON; "" for an unchanged game; null when the player went back.</returns>
    public static async Task<string?> ModGame(string key, MiniGameContext context, MiniGameManager games, DisplayManager screens)
    {
        // Skip the options when the player has just read the tutorial.
        if (context == MiniGameContext.AutoTutorial || !games.IsModdable(key))
            return "";
        var answer = new TaskCompletionSource<string?>();
        screens.PushGeneric<ModPanel>().Setup(key, options => answer.TrySetResult(options), () => answer.TrySetResult(null));
        return await answer.Task;
    }
}
