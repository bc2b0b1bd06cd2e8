using Engine;

namespace Velmora.Gallery;

/// <summary>What stands before and after a round.</summary>
internal static class RoundExhibits
{
    private static GameRound Round(string key) => new()
    {
        minigameDetails = new DevMiniGameManager(null!, new MinigameAssetList(), App.Content).GetMinigameDetails(key).Result,
        mode = MiniGameModes.Solo,
    };

    [Exhibit("round/intro-loading", After = 2)]
    private static void Loading(Node page) => Open<MiniGameIntroPanel>(page, "Main").ShowIntro(Round("whichsign"), () => { });

    [Exhibit("round/intro", After = 1)]
    private static void Intro(Node page)
    {
        var intro = Open<MiniGameIntroPanel>(page, "Main");
        intro.ShowIntro(Round("counting"), () => { });
        intro.SetGameController(new Ready());
    }

    private static T Open<T>(Node page, string folder) where T : Component
    {
        Templates.RegisterAll(typeof(T).Assembly);
        // Without the app around it a screen has nothing to be filled with.
        using var scope = new Scope();
        return Templates.Sample<T>($"Injected/Panels/{folder}/{typeof(T).Name}") is { } screen ? Show(screen) : throw new InvalidOperationException();

        T Show(T found)
        {
            found.Node.SetParent(page, Keep.Local);
            return found;
        }
    }

    private sealed class Ready : MiniGameController
    {
        public override string MgKey => "";
    }
}
