/*
 * Plays quick games with a steady pattern of two right answers and one wrong one. Answered keeps
 * the time and decides whether the next answer is right; Played turns that into a tap on the
 * solution or on some other node, and Swiped into a swipe along or against the correct direction.
 * Most exhibits only name the game and say where its solution is found. ColorCircle runs its own
 * loop on the Input event, because there the moment of the tap decides and not its place.
 */
using Engine;

namespace Velmora.Gallery;

/// <summary>Quick games that play by themselves, with a mistake in every third answer. Use "film" to see them.</summary>
internal static class AttentionExhibits
{
    [Exhibit("games/colorimposter-played", After = 3.4)]
    private static void ColorImposter(Node page) => Played<MG_ColorImposter>(page, "colorimposter", game => game.CorrectButton);

    [Exhibit("games/imposteremoji-played", After = 3.4)]
    private static void ImposterEmoji(Node page) => Played<MG_imposterEmoji>(page, "imposteremoji", game => game.CorrectButton);

    [Exhibit("games/speedcolor-played", After = 1.3)]
    private static void SpeedColor(Node page) => Played<MG_speedColor>(page, "speedcolor", game => game.CorrectButton);

    [Exhibit("games/brainshift-played", After = 1.3)]
    private static void BrainShift(Node page) => Played<MG_brainShift>(page, "brainshift", game => game.CorrectButton);

    [Exhibit("games/theimposter-played", After = 3.4)]
    private static void TheImposter(Node page) => Played<MG_theImposter>(page, "theimposter", game => game.ImposterItem);

    [Exhibit("games/dontbelong-played", After = 1.3)]
    private static void DontBelong(Node page) => Played<MG_unique>(page, "dontbelong", game => game.Single.Node);

    [Exhibit("games/swipeme-played", After = 1.3)]
    private static void SwipeMe(Node page) => Swiped<MG_swipeMe, MG_swipeMe.SwiperConfig>(page, "swipeme");

    [Exhibit("games/arrowswipe-played", After = 1.3)]
    private static void ArrowSwipe(Node page) => Swiped<MG_ArrowSwipe, MG_ArrowSwipe.ArrowSwipeConfig>(page, "arrowswipe");

    [Exhibit("games/tipthescale-played", After = 6)]
    private static void TipTheScale(Node page) => Played<MG_tip_the_scale>(page, "tipthescale", game => game.CorrectButton);

    [Exhibit("games/background-played", After = 3.4)]
    private static void Background(Node page) => Played<MG_background>(page, "background", game => game.CorrectButton);

    [Exhibit("games/daysedandconfused-played", After = 1.3)]
    private static void DaysedAndConfused(Node page) => Played<MG_DaysedAndConfused>(page, "daysedandconfused", game => game.CorrectButton);

    [Exhibit("games/reverserps-played", After = 3.4)]
    private static void ReverseRps(Node page) => Played<MG_reverseRPS>(page, "reverserps", game => game.CorrectButton);

    [Exhibit("games/stacked_discs-played", After = 3.4)]
    private static void StackedDiscs(Node page) => Played<MG_stacked_discs>(page, "stacked_discs", game => game.CorrectButton);

    [Exhibit("games/colorcircle-played", After = 1.3)]
    private static void ColorCircle(Node page)
    {
        var host = GameExhibits.Play(page, "colorcircle");
        var shots = 0;
        // No shot is fired before the clock reads 1.
        double next = 1;
        App.Host.Input += () =>
        {
            if (App.Clock.Time < next || host.MgController is not MG_ColorCircle { GamePlaying: true } game)
                return;
            // Waits for the moment that gives the wanted result. With shots = 0 or 1 it holds fire
            // until HitsNow is true; with shots = 2, (2 + 1) % 3 is 0, so it waits for a miss. The
            // counter rises only with a real shot, so waiting does not shift the pattern.
            if (game.HitsNow != ((shots + 1) % 3 != 0))
                return;
            shots++;
            next = App.Clock.Time + 1.2;
            game.OnPointerDown(new());
        };
    }

    private static void Swiped<T, TConfig>(Node page, string key)
        where T : SwipeGameController<TConfig>
        where TConfig : SwipeGameConfig, new() =>
        Answered<T>(
            page,
            key,
            (game, right) =>
            {
                // A wrong answer is the same swipe reversed. Begin, drag and end follow at once,
                // so the game gets a whole gesture in one call.
                var offset = game.CorrectDir.Direction() * 30;
                var swipe = new PointerEvent { Delta = right ? offset : -offset };
                IDrag area = game.swipeArea;
                ((IBeginDrag)area).OnBeginDrag(swipe);
                area.OnDrag(swipe);
                ((IEndDrag)area).OnEndDrag(swipe);
            }
        );

    /// <summary>
    /// The solution is a function and not a node because it changes with each question; it is asked
    /// again while the parts are searched.
    /// </summary>
    private static void Played<T>(Node page, string key, Func<T, Node> solution)
        where T : Component, IMiniGameController =>
        Answered<T>(
            page,
            key,
            (game, right) =>
            {
                // Takes the first part that can be pressed and fits the wanted answer. The middle
                // test reads as (node is the solution) == right: for a right answer only the
                // solution passes, for a wrong one only other nodes do. Parts whose own
                // OpacityGroup has alpha 0 are skipped, while parts without a group pass, since
                // null != 0 is true.
                var tapped = game
                    .Node.FindChildren<Component>()
                    .Find(part =>
                        part is IPointerDown or IPointerClick
                        && part.Node == solution(game) == right
                        && part.Node.Get<OpacityGroup>()?.Alpha != 0
                    );
                // Between two questions, nothing can be tapped for a moment.
                if (tapped == null)
                    return;
                // Sends the events in the order of a real tap. The casts leave out those that the
                // part does not handle.
                var pointer = new PointerEvent { RawPressed = tapped.Node };
                (tapped as IPointerDown)?.OnPointerDown(pointer);
                (tapped as IPointerUp)?.OnPointerUp(pointer);
                (tapped as IPointerClick)?.OnPointerClick(pointer);
            }
        );

    private static void Answered<T>(Node page, string key, Action<T, bool> answer)
        where T : Component, IMiniGameController
    {
        var host = GameExhibits.Play(page, key);
        var answers = 0;
        Later();

        // Each run books the next one, even when no game is running, so the loop survives breaks
        // between rounds. The first answer comes after 1.2 seconds.
        void Later() =>
            App.Timers.After(
                1.2,
                () =>
                {
                    // The count rises only while the game is playing: answers 1 and 2 are right, 3
                    // is wrong. An answer for which Played finds nothing to tap still counts.
                    if (host.MgController is T { GamePlaying: true } game)
                        answer(game, ++answers % 3 != 0);
                    Later();
                }
            );
    }
}
