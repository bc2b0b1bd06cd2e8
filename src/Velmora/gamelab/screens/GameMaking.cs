namespace Velmora;

/// <summary>The way into the editors: with a game that is there, or with one that the server makes while the player waits.</summary>
[Service(InMainScene = true)]
public sealed class GameMaking(DisplayManager displayManager, SignalBus signalBus)
{
    private static readonly TimeSpan ShortestWait = TimeSpan.FromSeconds(1);

    public void OpenGameLabPanel(MinigameDetails gameDetails)
    {
        if (gameDetails.LevelIsForgotten)
            throw new ArgumentException($"The level of {gameDetails.key} is not here: the game would be saved back without it");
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

    /// <summary>Builds the editor a frame or more before it opens: both together would take longer than one.</summary>
    public void Prepare(MinigameDetails gameDetails) => displayManager.LoadGameLabPanel<GameLabBasePanel>(gameDetails.assetId ?? "");

    /// <summary>Stays on the screen when that fails, and says so.</summary>
    /// <param name="request">None, when there is no new game; it tells why not.</param>
    /// <param name="open">Gets the new game, a second after the call or later.</param>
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
