/*
 * Starts a game with GameExhibits.Play and makes the moves from the host's Input event. EachFrame
 * holds the shared loop: it waits until the expected game is running, lets the exhibit make one
 * move and then pauses. The exhibits supply only the move, which they work out from the live state
 * of the game.
 */
using Engine;
using Velmora.Tests;

namespace Velmora.Gallery;

/// <summary>Quick arcade games that play by themselves. Use "film" to see them.</summary>
internal static class ArcadeExhibits
{
    /// <summary>Every fourth knife is thrown without aiming.</summary>
    [Exhibit("games/knivesout-played", After = 5)]
    private static void KnivesOut(Node page) =>
        EachFrame<MG_KnivesOut>(
            page,
            "knivesout",
            game =>
            {
                // Knives with index 7, 15, 23 and so on wait until the spot is taken, the others
                // until IsFree(4) holds. With no knife left, next is null, the comparison is false
                // and the second test applies. A look without a throw also uses up the pause.
                var next = game.Knives.FirstOrDefault(knife => !knife.thrown);
                if (next?.index % 8 == 7 ? !game.IsFree() : game.IsFree(4))
                    ((IPointerDown)game).OnPointerDown(new());
            }
        );

    /// <summary>Every fifth swipe goes in the wrong direction.</summary>
    [Exhibit("games/quantum-played", After = 4)]
    private static void Quantum(Node page) => Quantum(page, swipe => swipe % 5 == 0);

    /// <summary>Without a mistake, the player reaches the friend on the other side.</summary>
    [Exhibit("games/quantum-arrived", After = 14.5)]
    private static void QuantumArrived(Node page) => Quantum(page, _ => false);

    private static void Quantum(Node page, Func<int, bool> isMistake)
    {
        var swipes = 0;
        EachFrame<MG_quantum>(
            page,
            "quantum",
            game =>
            {
                // The count rises before the test, so with swipe % 5 == 0 the first mistake is
                // swipe 5. A mistake goes down.
                var swipe = new PointerEvent { Delta = (isMistake(++swipes) ? SwipeWay.Down : game.CorrectDir).Direction() * 30 };
                IDrag area = game.swipeArea;
                ((IBeginDrag)area).OnBeginDrag(swipe);
                area.OnDrag(swipe);
                ((IEndDrag)area).OnEndDrag(swipe);
            },
            0.8
        );
    }

    [Exhibit("games/shootup-played", After = 12)]
    private static void ShootUp(Node page)
    {
        ShootUpPlayer? player = null;
        EachFrame<MG_ShootUp>(
            page,
            "shootup",
            game =>
            {
                // A player is tied to one game, so a new one is made on the first call and
                // whenever the controller changes.
                if (player?.Game != game)
                    player = new(App.Host, game);
                player.Play();
            },
            0
        );
    }

    /// <param name="pause">Seconds between two moves.</param>
    private static void EachFrame<T>(Node page, string key, Action<T> play, double pause = 0.5)
        where T : class
    {
        var host = GameExhibits.Play(page, key);
        var next = 0.0;
        App.Host.Input += () =>
        {
            // The controller is read anew each time, since it can be absent or of another type
            // while the game is not up.
            if (host.MgController is not T game || !host.MgController.GamePlaying || App.Clock.Time < next)
                return;
            play(game);
            next = App.Clock.Time + pause;
        };
    }
}
