using Engine;

namespace Velmora.Gallery;

/// <summary>Quick games that play themselves, to be filmed: every third answer is a mistake.</summary>
internal static class AttentionExhibits
{
    [Exhibit("games/colorimposter-played", After = 1.3)]
    private static void ColorImposter(Node page) => Played<MG_ColorImposter>(page, "colorimposter", game => game.CorrectButton);

    [Exhibit("games/imposteremoji-played", After = 1.3)]
    private static void ImposterEmoji(Node page) => Played<MG_imposterEmoji>(page, "imposteremoji", game => game.CorrectButton);

    [Exhibit("games/speedcolor-played", After = 1.3)]
    private static void SpeedColor(Node page) => Played<MG_speedColor>(page, "speedcolor", game => game.CorrectButton);

    private static void Played<T>(Node page, string key, Func<T, Node> solution) where T : Component, IMiniGameController
    {
        var host = GameExhibits.Play(page, key);
        var taps = 0;
        Later();

        void Later() => App.Timers.After(1.2, () =>
        {
            if (host.MgController is T { GamePlaying: true } game)
            {
                var right = solution(game);
                var tapped = ++taps % 3 == 0 ? game.Node.AllBelow<ClickReaction>().First(button => button.Node != right).Node : right;
                tapped.Get<ClickReaction>()!.OnPointerClick(null);
            }
            Later();
        });
    }
}
