/*
 * Plays memory games by tapping the node that each page's function picks from the current game
 * state. Played runs the timer, counts the taps and sends the pointer events; the pages use the
 * count to slip in a mistake at a chosen tap. WordSearch has a timer loop of its own, because it
 * has to drag a finger rather than tap. Other gallery pages use Played as well, so a change to its
 * counting moves their mistakes too.
 */
using Engine;

namespace Velmora.Gallery;

/// <summary>Memory games that play by themselves. Use "film" to see them.</summary>
internal static class MemoryExhibits
{
    /// <summary>
    /// Taps count from 0, so the fifteenth one goes to a button other than Next.
    /// </summary>
    [Exhibit("games/speedsort-played", After = 3)]
    private static void SpeedSort(Node page) =>
        Played<MG_SpeedSort>(
            page,
            "speedsort",
            0.35,
            (game, tap) => (tap == 14 ? game.answerButtons.First(side => side != game.Next) : game.Next).Node
        );

    /// <summary>Every third pair is wrong.</summary>
    [Exhibit("games/pairmemory-played", After = 9)]
    private static void PairMemory(Node page) =>
        Played<MG_PairMemory>(
            page,
            "pairmemory",
            0.5,
            (game, tap) =>
            {
                // Cards with flipped set are the ones treated as still face down.
                var hidden = game.cards.Where(card => card.flipped).ToList();
                var first = game.Open;
                if (first == null)
                    return hidden.FirstOrDefault()?.Node;
                // Pairs take taps 0 and 1, 2 and 3, 4 and 5. The second card must match the open
                // one on taps 1 and 3, and must differ on tap 5, where the remainder is 5. Without
                // a suitable card the result is null and the tap isn't counted, which keeps this
                // rhythm in step with the pairs.
                return hidden.FirstOrDefault(card => card != first && (card.index == first.index) == (tap % 6 != 5))?.Node;
            }
        );

    [Exhibit("games/pairfinder-played", After = 3)]
    private static void PairFinder(Node page) =>
        Played<MG_pairFinder>(page, "pairfinder", 1.2, (game, tap) => (tap == 1 ? game.Others.First() : game.Pair.First()).Node);

    /// <summary>
    /// The third tap gives the opposite of Solution, whichever of the two buttons that is.
    /// </summary>
    [Exhibit("games/cardmemory-played", After = 4)]
    private static void CardMemory(Node page) =>
        Played<MG_cardMemory>(
            page,
            "cardmemory",
            0.8,
            (game, tap) =>
                (
                    tap == 2 && game.Solution == game.yesButton ? game.noButton
                    : tap == 2 ? game.yesButton
                    : game.Solution
                ).Node
        );

    [Exhibit("games/tapthecolor-played", After = 3.1)]
    private static void TapTheColor(Node page) => Played<MG_tapTheColor>(page, "tapthecolor", 0.7, (game, _) => game.Next);

    [Exhibit("games/imagevortex-played", After = 8)]
    private static void ImageVortex(Node page) =>
        Played<MG_whatsNew>(page, "imagevortex", 0.9, (game, tap) => tap == 3 ? game.Cards[0] : game.Newest);

    /// <summary>
    /// Looks for a dot with boolTag set, except on the fifth tap, which wants one without it. If
    /// there is none, the turn is skipped and the count stays, so the mistake still comes.
    /// </summary>
    [Exhibit("games/dotmemory-played", After = 3.2)]
    private static void DotMemory(Node page) =>
        Played<MG_dotMemory>(page, "dotmemory", 0.5, (game, tap) => game.Dots.FirstOrDefault(dot => dot.boolTag == (tap != 4))?.Node);

    [Exhibit("games/dotsequence-played", After = 6)]
    private static void DotSequence(Node page) =>
        Played<MG_dotSequence>(page, "dotsequence", 0.5, (game, tap) => (tap == 4 ? game.Dots[^1] : game.Next)?.Node);

    [Exhibit("games/funnel-played", After = 5)]
    private static void Funnel(Node page) =>
        Played<MG_funnel>(page, "funnel", 1.3, (game, tap) => (tap == 1 ? game.Others.FirstOrDefault() : game.Missing)?.Node);

    /// <summary>
    /// Once nothing is wrong any more, the function returns null and the page just waits.
    /// </summary>
    [Exhibit("games/mirrorme-played", After = 3)]
    private static void MirrorMe(Node page) => Played<MG_mirrorMe>(page, "mirrorme", 0.4, (game, _) => game.Wrong.FirstOrDefault()?.Node);

    [Exhibit("games/mirrorme2-played", After = 2.3)]
    private static void MirrorMe2(Node page) =>
        Played<MG_mirrorMe2>(page, "mirrorme2", 0.5, (game, _) => game.Wrong.FirstOrDefault()?.Node);

    [Exhibit("games/targetsmadness-played", After = 3)]
    private static void TargetsMadness(Node page) =>
        Played<MG_RollsMadness>(
            page,
            "targetsmadness",
            0.35,
            (game, tap) => (tap == 11 ? game.answerButtons.First(side => side != game.Next) : game.Next).Node
        );

    [Exhibit("games/dna2-played", After = 3)]
    private static void Dna(Node page) =>
        Played<MG_dna2>(
            page,
            "dna2",
            0.6,
            (game, tap) => (tap == 4 ? game.answerButtons.First(button => button != game.Next) : game.Next)?.Node
        );

    /// <summary>Drags a finger along each word.</summary>
    [Exhibit("games/wordsearch-played", After = 3)]
    private static void WordSearch(Node page)
    {
        var host = GameExhibits.Play(page, "wordsearch");
        Later();

        void Later() =>
            App.Timers.After(
                1.2,
                () =>
                {
                    // When all words are found, FirstOrDefault gives an empty pair with index 0
                    // and a null Item. The pattern rejects it, or the first word would be dragged
                    // again.
                    if (
                        host.MgController is MG_WordSearch { GamePlaying: true } game
                        && game.Words.Index().FirstOrDefault(word => !word.Item.isDiscovered) is { Item: not null } next
                    )
                    {
                        // Ends must be in the same order as Words, since the word's index picks
                        // its two cells.
                        var (from, to) = game.Puzzle.Ends[next.Index];
                        var pointers = App.Host.Pointers;
                        pointers.PressAt(0, At(from));
                        // The finger passes the middle at 0.1 seconds, reaches the end at 0.25 and
                        // lifts at 0.4, well before the next word starts at 1.2.
                        App.Timers.After(0.1, () => pointers.MoveTo(0, (At(from) + At(to)) / 2));
                        App.Timers.After(0.25, () => pointers.MoveTo(0, At(to)));
                        App.Timers.After(0.4, () => pointers.ReleaseAt(0, At(to)));

                        // Reads the cell's position when each timer fires, so the drag follows the
                        // grid if it has moved.
                        System.Numerics.Vector2 At(int cell) => PointerSystem.ToScreen(game.lettersGRID.Node.Children[cell].WorldPosition);
                    }
                    Later();
                }
            );
    }

    /// <param name="next">Returns the node to tap, given the number of the tap. Null to skip a turn.</param>
    internal static void Played<T>(Node page, string key, double apart, Func<T, int, Node?> next)
        where T : class, IMiniGameController
    {
        // The timer starts at once, without waiting for the round. Ticks before the game is
        // playing do nothing and don't count as taps.
        var host = GameExhibits.Play(page, key);
        var taps = 0;
        Later();

        void Later() =>
            App.Timers.After(
                apart,
                () =>
                {
                    if (host.MgController is T { GamePlaying: true } game && next(game, taps) is { } target)
                    {
                        taps++;
                        var pointer = new PointerEvent { RawPressed = target };
                        // Each handler is looked up separately, so press, release and click may be
                        // taken by different components. All three get the same event, with the
                        // target as the pressed node.
                        target.FindChild<IPointerDown>()?.OnPointerDown(pointer);
                        target.FindChild<IPointerUp>()?.OnPointerUp(pointer);
                        target.FindChild<IPointerClick>()?.OnPointerClick(pointer);
                    }
                    Later();
                }
            );
    }
}
