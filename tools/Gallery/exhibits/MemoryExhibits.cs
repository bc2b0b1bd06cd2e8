using Engine;

namespace Velmora.Gallery;

/// <summary>Memory games that play themselves, to be filmed.</summary>
internal static class MemoryExhibits
{
    [Exhibit("games/speedsort-played", After = 3)]
    private static void SpeedSort(Node page) =>
        Played<MG_SpeedSort>(page, "speedsort", 0.35, (game, tap) => (tap == 14 ? game.answerButtons.First(side => side != game.Next) : game.Next).Node);

    /// <summary>Every third pair is a mistake.</summary>
    [Exhibit("games/pairmemory-played", After = 9)]
    private static void PairMemory(Node page) => Played<MG_PairMemory>(page, "pairmemory", 0.5, (game, tap) =>
    {
        var hidden = game.cards.Where(card => card.flipped).ToList();
        var first = game.Open;
        if (first == null) return hidden.FirstOrDefault()?.Node;
        return hidden.FirstOrDefault(card => card != first && (card.index == first.index) == (tap % 6 != 5))?.Node;
    });

    [Exhibit("games/pairfinder-played", After = 3)]
    private static void PairFinder(Node page) => Played<MG_pairFinder>(page, "pairfinder", 1.2, (game, tap) =>
        (tap == 1 ? game.Others.First() : game.Pair.First()).Node);

    [Exhibit("games/cardmemory-played", After = 4)]
    private static void CardMemory(Node page) => Played<MG_cardMemory>(page, "cardmemory", 0.8, (game, tap) =>
        (tap == 2 && game.Solution == game.yesButton ? game.noButton : tap == 2 ? game.yesButton : game.Solution).Node);

    [Exhibit("games/tapthecolor-played", After = 4)]
    private static void TapTheColor(Node page) => Played<MG_tapTheColor>(page, "tapthecolor", 0.7, (game, _) => game.Next);

    [Exhibit("games/imagevortex-played", After = 8)]
    private static void ImageVortex(Node page) =>
        Played<MG_whatsNew>(page, "imagevortex", 0.9, (game, tap) => tap == 3 ? game.Cards[0] : game.Newest);

    /// <param name="next">What is tapped, from the number of the tap.</param>
    private static void Played<T>(Node page, string key, double apart, Func<T, int, Node?> next) where T : class, IMiniGameController
    {
        var host = GameExhibits.Play(page, key);
        var taps = 0;
        Later();

        void Later() => App.Timers.After(apart, () =>
        {
            if (host.MgController is T { GamePlaying: true } game && next(game, taps) is { } target)
            {
                taps++;
                var pointer = new PointerEvent { RawPressed = target };
                target.Below<IPointerDown>()?.OnPointerDown(pointer);
                target.Below<IPointerUp>()?.OnPointerUp(pointer);
                target.Below<IPointerClick>()?.OnPointerClick(pointer);
            }
            Later();
        });
    }
}
