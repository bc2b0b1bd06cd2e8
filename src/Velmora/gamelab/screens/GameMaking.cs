namespace Velmora;

/// <summary>Opens level editors, with an existing game or with a new one from the server.</summary>
[Service(InMainScene = true)]
public sealed class GameMaking(DisplayManager displayManager, SignalBus signalBus)
{
    private static readonly TimeSpan ShortestWait = TimeSpan.FromSeconds(1);

    public void OpenGameLabPanel(MinigameDetails gameDetails)
    {
        if (gameDetails.LevelIsForgotten)
            throw new ArgumentException($"The level of {gameDetails.key} is not loaded, and saving the game would delete it");
        displayManager.LoadGameLabPanel<GameLabBasePanel>(
            gameDetails.assetId ?? "",
            editor =>
            {
                if (editor == null)
                    return;
                displayManager.PushPanel(editor);
                editor.LabGameDetails = gameDetails;
            }
        );
    }

    /// <summary>
    /// Builds the editor of a game. Call it at least one frame before opening the editor, because both together take longer than a frame.
    /// </summary>
    public void Prepare(MinigameDetails gameDetails) => displayManager.LoadGameLabPanel<GameLabBasePanel>(gameDetails.assetId ?? "");

    /// <summary>
    /// Creates a game while the player sees a message, and then opens it. If that fails, the current screen stays and the player is told
    /// why.
    /// </summary>
    /// <param name="request">Asks the server for the game. Returns null on failure and passes on the reason.</param>
    /// <param name="open">Called with the new game, at least one second after this call.</param>
    public async void Make(Func<Action<Error>, Task<MinigameDetails?>> request, Action<MinigameDetails> open)
    {
        AlertPopup blocker = null!;
        signalBus.Fire(new AlertSignal("Creating Your Game...", null, alert => blocker = alert) { Mood = Mood.Calm });
        var wait = Task.Delay(ShortestWait, App.Timers);
        Error? why = null;
        var game = await request(reason => why = reason);
        if (game != null)
            Prepare(game);
        await Task.WhenAll(wait, Frames.Pass());
        if (game != null)
        {
            open(game);
            return;
        }
        blocker.Close();
        signalBus.TellWhyNot(why, "Your game could not be created.\nPlease try again later.");
    }
}
