/*
 * Opens puzzle rounds and plays them with a timer instead of a player. Each page gives Played a
 * step that reads the current state of the game and makes one move, so no list of moves is stored.
 * Answered builds on Played for games with questions and decides which answers are wrong, while
 * Hold builds on it to carry an item with a simulated finger. Moves mostly reach the game through
 * Touch, which calls the pointer handlers of a component directly. Played blocks until a round is
 * running, and only then starts the timer.
 */
using Engine;

namespace Velmora.Gallery;

/// <summary>Puzzles that play by themselves. Use "film" to see them.</summary>
internal static class LogicExhibits
{
    [Exhibit("games/imagepuzzle-played", After = 4)]
    private static void ImagePuzzle(Node page) => Slide<MG_ImagePuzzle, MG_ImagePuzzle.ImageSliderConfig>(page, "imagepuzzle");

    [Exhibit("games/slidingpuzzle-played", After = 4)]
    private static void SlidingPuzzle(Node page) => Slide<MG_SlidingPuzzle, MG_SlidingPuzzle.NumberSliderConfig>(page, "slidingpuzzle");

    /// <summary>
    /// Asks the solver for the next tile from the board as it stands at each step. The solver must
    /// have a move to give, which is why the step runs only while the round is being played.
    /// </summary>
    private static void Slide<T, TConfig>(Node page, string key)
        where T : MG_SlidingPuzzle<TConfig>
        where TConfig : SlidingPuzzleConfig, new() =>
        Played<T>(page, key, 0.6, game => Touch(game.Tiles[Velmora.Tests.SlidingPuzzlePlayer.Next(game.Board)!.Value]));

    [Exhibit("games/jigsawpuzzle-played", After = 6)]
    private static void JigsawPuzzle(Node page)
    {
        var moves = 0;
        Played<MG_JigsawPuzzle>(
            page,
            "jigsawpuzzle",
            0.7,
            game =>
            {
                // The loose pieces are listed again at each step, since the last move may have
                // taken one out. The remainder keeps the growing counter inside the shrinking
                // list.
                var loose = game.PuzzleTiles.FindAll(piece => !piece.isCorrect);
                var piece = loose[moves % loose.Count];
                var free = game.PuzzleTiles.Find(other => other != piece && other.correctCell.droppedTile == null);
                // Every fourth move goes to the empty cell of another piece, or to the piece's own
                // cell if no such cell is left. The counter goes up here, after it served as
                // index: the fourth call picks loose[3 % loose.Count], then sees 4 % 4 == 0 and
                // misplaces that piece.
                piece.Drag.PutOn((++moves % 4 == 0 && free != null ? free : piece).correctCell.Node);
            }
        );
    }

    /// <summary>
    /// A wrong answer is the button after the fitting one. The remainder wraps it: with four
    /// buttons and Fitting at 3, (3 + 1) % 4 gives button 0.
    /// </summary>
    [Exhibit("games/puzzlepieces-played", After = 1.7)]
    private static void PuzzlePieces(Node page) =>
        Answered<MG_puzzlePieces>(
            page,
            "puzzlepieces",
            (game, right) => game.answerButtons[(game.Question.Fitting + (right ? 0 : 1)) % game.answerButtons.Count].Button.Click
        );

    [Exhibit("games/lightbeams-played", After = 1.7)]
    private static void LightBeams(Node page) =>
        Played<MG_lightBeams>(page, "lightbeams", 0.6, game => Touch(Velmora.Tests.LightBeamsPlayer.Next(game)));

    /// <summary>
    /// Takes the first answer tile as right and the second as wrong, so the page depends on that
    /// order in AnswerTiles.
    /// </summary>
    [Exhibit("games/rotator-played", After = 4.4)]
    private static void Rotator(Node page) => Answered<MG_rotator>(page, "rotator", (game, right) => game.AnswerTiles[right ? 0 : 1]);

    [Exhibit("games/trailtracker-played", After = 1.7)]
    private static void TrailTracker(Node page) =>
        Answered<MG_trailTracker2>(
            page,
            "trailtracker",
            (game, right) => (right ? game.Correct : game.Cells.First(cell => cell != game.Correct)).Click
        );

    [Exhibit("games/latinsquares-played", After = 1.7)]
    private static void LatinSquares(Node page) =>
        Played<MG_latinSquares>(
            page,
            "latinsquares",
            0.5,
            game =>
            {
                // Filling a cell takes two steps: one taps the number button, and the next finds
                // that number selected and touches the cell. If the number is still selected for
                // the next blank, one step is enough.
                var blank = game.Cells.FirstOrDefault(cell => !cell.isVisible);
                if (blank == null)
                    return;
                if (game.Selected == blank.intTag)
                    Touch(blank);
                else
                    App.Host.Tap(game.UserButtons[blank.intTag - 1].Node);
            }
        );

    /// <summary>The puzzle with shapes instead of numbers. Each shape has the colour of its cell.</summary>
    [Exhibit("games/latinsquares-shapes", After = 1.7)]
    private static void LatinShapes(Node page) =>
        Played<MG_latinSquares>(
            page,
            "latinsquares",
            9,
            _ => { },
            Json.Write(
                new MG_latinSquares.LatinSquaresConfig
                {
                    gridItems =
                    [
                        .. new ShapeItems()
                            .Presets.Take(3)
                            .Select(shape => new ConfigurableMinigameAssetInfo { key = shape.key, configJson = "{}" }),
                    ],
                }
            )
        );

    [Exhibit("games/curvemaze-played", After = 1.7)]
    private static void CurveMaze(Node page) =>
        Played<MG_curveMaze>(
            page,
            "curvemaze",
            0.8,
            game =>
            {
                // Solves the maze again at each step and uses only the first tile of the solution.
                // While a path is being drawn the step does nothing, and the next one tries again.
                if (!game.IsDrawingPath)
                    Touch(game.Tiles[Velmora.Tests.CurveMazePlayer.Solve(game.Maze)![0]]);
            }
        );

    /// <summary>Taps the last tile of the path again and again, until the round is lost.</summary>
    [Exhibit("games/curvemaze-lost", After = 1.7)]
    private static void LostMaze(Node page) =>
        Played<MG_curveMaze>(
            page,
            "curvemaze",
            0.8,
            game =>
            {
                if (!game.IsDrawingPath)
                    Touch(game.Tiles[game.Maze.Trace().Steps[^1].Tile]);
            }
        );

    [Exhibit("games/suitcase-played", After = 1.7)]
    private static void Suitcase(Node page) =>
        Answered<MG_Suitcase>(
            page,
            "suitcase",
            (game, right) =>
            {
                // This is looked up for right answers too, so the basket always needs a second
                // interactive cell, or First throws.
                var wrong = game._rotatedBasket.Cells.First(cell => cell.IsInteractive && cell != game.Correct);
                return (right ? game.Correct : wrong).Node.Get<ClickReaction>()!;
            }
        );

    [Exhibit("games/objects3d-played", After = 1.7)]
    private static void Objects3D(Node page) =>
        Answered<MG_Objects3D>(
            page,
            "objects3d",
            (game, right) => game.answerButtons[(game.Question.Correct + (right ? 0 : 1)) % game.answerButtons.Count].Button.Click
        );

    [Exhibit("games/tileswipe-played", After = 1.7)]
    private static void TileSwipe(Node page) =>
        Played<MG_tileSwipe>(
            page,
            "tileswipe",
            0.8,
            game =>
            {
                // Touch can't express a direction, so the swipe goes straight to the game's own
                // handler.
                var (cell, direction) = Velmora.Tests.TileSwipePlayer.Next(game);
                game.TileOnSwipe(game.PlayerTiles[cell], direction);
            }
        );

    [Exhibit("games/puzzleblox-played", After = 1.7)]
    private static void PuzzleBlox(Node page) =>
        Played<MG_puzzleBlox>(
            page,
            "puzzleblox",
            0.8,
            game =>
            {
                // The blocks to remove are those in the play map that the goal map lacks. First
                // needs at least one, so this relies on the round being over once both maps agree.
                var gone = game.PlayMap.Blocks.Except(game.GoalMap.Blocks).First();
                Touch(game.PlayBlocks.First(block => block.shapeI == gone));
            }
        );

    /// <summary>
    /// Takes the first number button whether or not its number fits the cell, because the item is
    /// only carried and not dropped.
    /// </summary>
    [Exhibit("games/latinsquares-held", After = 1.4)]
    private static void HeldNumber(Node page) =>
        Hold<MG_latinSquares>(page, "latinsquares", game => (game.UserButtons[0].Node, game.Cells.First(cell => !cell.isVisible).Node));

    [Exhibit("games/jigsawpuzzle-held", After = 1.4)]
    private static void HeldPiece(Node page) =>
        Hold<MG_JigsawPuzzle>(page, "jigsawpuzzle", game => (game.PuzzleTiles[4].Node, game.PuzzleTiles[0].correctCell.Node));

    [Exhibit("games/lightbeams-held", After = 1.4)]
    private static void HeldMirror(Node page) =>
        Hold<MG_lightBeams>(
            page,
            "lightbeams",
            game => (game.UserButtons[1].Node, game._laserCells.First(cell => cell.MapCell.type == CellType.Floor).Node)
        );

    /// <summary>Picks up an item and carries it most of the way to its target.</summary>
    private static void Hold<T>(Node page, string key, Func<T, (Node Thing, Node To)> find)
        where T : Component, IMiniGameController
    {
        // With 60 steps a second, the first 20 calls do nothing, the 21st presses, and the next 30
        // move the finger. No call releases it, so the item stays in the air for the picture.
        const int finger = 1,
            steps = 30;
        var step = 0;
        var (from, to) = (System.Numerics.Vector2.Zero, System.Numerics.Vector2.Zero);
        Played<T>(
            page,
            key,
            1 / 60.0,
            game =>
            {
                if (step++ == 20)
                {
                    // The positions are read only now, when the round has run for 20 steps, and
                    // are kept for the whole move. The finger stops 60 units below the target in
                    // Y.
                    var (thing, place) = find(game);
                    (from, to) = (thing.WorldPosition, place.WorldPosition - new System.Numerics.Vector2(0, 60));
                    App.Host.Pointers.PressAt(finger, PointerSystem.ToScreen(from));
                }
                else if (step is > 21 and <= 21 + steps)
                {
                    // The counter is 22 at the first move and 51 at the last, so the fraction runs
                    // from 1/30 to exactly 1.
                    var at = System.Numerics.Vector2.Lerp(from, to, (step - 21f) / steps);
                    App.Host.Pointers.MoveTo(finger, PointerSystem.ToScreen(at));
                }
            }
        );
    }

    /// <summary>Every third answer is wrong.</summary>
    private static void Answered<T>(Node page, string key, Func<T, bool, Component> answer, double every = 1.5)
        where T : Component, IMiniGameController
    {
        var answers = 0;
        // The counter goes up before the test, so answers 1 and 2 are right, 3 is wrong, and 6 is
        // the next wrong one.
        Played<T>(page, key, every, game => Touch(answer(game, ++answers % 3 != 0)));
    }

    /// <summary>
    /// Sends press, release and click in the order of a real tap, each only if the component
    /// implements that interface. There is no hit test, so the component's place on the screen
    /// doesn't matter.
    /// </summary>
    private static void Touch(Component thing)
    {
        var pointer = new PointerEvent { RawPressed = thing.Node };
        (thing as IPointerDown)?.OnPointerDown(pointer);
        (thing as IPointerUp)?.OnPointerUp(pointer);
        (thing as IPointerClick)?.OnPointerClick(pointer);
    }

    /// <summary>Calls <paramref name="step"/> every <paramref name="every"/> seconds during the round.</summary>
    private static void Played<T>(Node page, string key, double every, Action<T> step, string? config = null)
        where T : Component, IMiniGameController
    {
        var host = GameExhibits.Play(page, key, config: config);
        // Wait in real time, because other threads draw the pictures.
        while (host.MgController is not { GamePlaying: true })
        {
            // The timer isn't running yet, so this loop has to advance the host itself, or the
            // game would never reach its first round.
            App.Host.Step();
            Thread.Sleep(1);
        }
        Later();

        // Sets the next call only after the step has returned. It does so between rounds too, and
        // looks at the controller afresh each time, so play resumes when another round starts.
        void Later() =>
            App.Timers.After(
                every,
                () =>
                {
                    if (host.MgController is T { GamePlaying: true } game)
                        step(game);
                    Later();
                }
            );
    }
}
