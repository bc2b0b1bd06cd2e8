/*
 * Lets the player swipe rows and columns of a small grid until its colours match a pattern.
 * MG_awake builds the tiles once, and each question only recolours them. A swipe goes through
 * TileOnSwipe to MoveTiles, which changes the order at once while the tweens catch up; Settle then
 * admits the next swipe and greets finished rows. MG_processAnswer judges the grid and starts the
 * matching effects. _playerTiles is kept in cell order, so entry k is the tile now in cell k, and
 * the comparisons with the goal rely on that.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Swipe rows and columns until the tiles match the pattern.</summary>
public sealed class MG_tileSwipe : MiniGameController<MG_tileSwipe.TileSwipeConfig>
{
    private const float swipeAnimDuration = 0.3f,
        PopTime = 0.2f,
        HopStep = 0.05f;

    public interface IModData : IBackgroundModData, IGameOptions;

    public sealed class TileSwipeConfig : GroundGameConfig, IModData
    {
        public override void Clamp()
        {
            base.Clamp();
            // x is the number of colours, and the drawn values index PuzzleColors.All, so it must
            // not exceed that list.
            x = Math.Clamp(x, 1, PuzzleColors.All.Count);
        }
    }

    internal ParticlesBurst particlesBurst = null!;

    /// <summary>The pattern to copy.</summary>
    internal Node _goalDisplay = null!;

    /// <summary>Parent of the field, which leaves the board at the end, and parent of its tiles.</summary>
    internal Node _gridRoot = null!,
        _playerGrid = null!;

    /// <summary>Light and arrow that flash along the moved row or column.</summary>
    internal Node track = null!,
        arrow = null!;

    internal Spectator fox = null!;

    private readonly List<Box> _goalTiles = [];
    private readonly TileSwipeButton[] _playerTiles = new TileSwipeButton[TilePattern.Cells];
    private List<int> _goalCellValues = [];
    private Vector2 _home;
    /// <summary>
    /// Which rows matched at the last check, so that GreetRows notices only changes.
    /// </summary>
    private readonly bool[] _rows = new bool[TilePattern.Side];
    /// <summary>
    /// True while a line moves. Swipes in that time are dropped, not queued.
    /// </summary>
    private bool _swiping;

    public override string MgKey => "tileswipe";

    internal IReadOnlyList<TileSwipeButton> PlayerTiles => _playerTiles;
    internal IReadOnlyList<int> Goal => _goalCellValues;
    internal bool Swiping => _swiping;

    private float gridCellSize => _playerGrid.Box.Size.X / TilePattern.Side;
    /// <summary>
    /// Compares colours, not tiles, so tiles of the same colour may swap places.
    /// </summary>
    private bool _gridIsCorrect => _playerTiles.Select(tile => tile.intTag).SequenceEqual(_goalCellValues);

    protected override void MG_awake()
    {
        // Remembered before anything moves, as the transitions slide the grid away and have to
        // bring it back.
        _home = _gridRoot.Box.Place;
        var side = _goalDisplay.Box.Size.X / TilePattern.Side;
        for (var k = 0; k < TilePattern.Cells; k++)
        {
            var sample = new Node($"Goal {k}", _goalDisplay);
            sample.Box.Size = new(side * 0.96f);
            sample.Position = TileSwipeButton.PlaceOf(k, side);
            _goalTiles.Add(sample.AddBox(new BoxStyle()));
            var tile = _playerTiles[k] = TileSwipeButton.New(_playerGrid, $"playerTile_{k}", k, gridCellSize);
            var swipe = tile.Node.Add<SwipeArea>();
            // MoveTiles ends the wait for an answer when the grid matches, which closes the tiles
            // to further swipes.
            swipe.IsOpen = () => MG_playing && MG_waitForAnswer;
            // Captures the tile instead of k, because its index changes with each move and the
            // swipe must act on its present cell.
            swipe.Swiped += direction => TileOnSwipe(tile, direction);
        }
    }

    protected override void MG_initGame()
    {
        MG_tutorialText = "Swipe the tiles \nto match the pattern above!";
        MG_defaultAnimationForCorrectAnswer = false;
        (MgCorrectAnswerDelay, MgWrongAnswerDelay) = (2, 1.2f);
    }

    protected override void MG_prepareQuestion(int i)
    {
        // The first pattern has few colours.
        (_goalCellValues, var start) = TilePattern.Draw(i == 0 ? Math.Min(_gameConfig.x, 2) : _gameConfig.x, MG_Random);
        for (var k = 0; k < TilePattern.Cells; k++)
        {
            _goalTiles[k].Style = new BoxStyle { Fill = PuzzleColors.All[_goalCellValues[k]], Corner = 28 };
            _playerTiles[k].intTag = start[k];
        }
        // Rows that fit by chance at the start are recorded here, so they are not greeted later as
        // new.
        for (var row = 0; row < _rows.Length; row++)
            _rows[row] = Fits(row);
        animateTransitionIn();
    }

    private void animateTransitionIn()
    {
        Tweens.KillAll(_gridRoot);
        (_gridRoot.Box.Place, _gridRoot.Scale) = (_home, Vector2.One);
        // The delay falls from 0.5 s for cell 0 to 0.1 s for cell 8, so the tiles appear from the
        // upper right to the lower left.
        for (var k = 0; k < TilePattern.Cells; k++)
            _playerTiles[k].Node.ScaleTo(1, PopTime).From(default).Ease(GameBoard.Appearing).Delay(0.5f - k * 0.05f);
    }

    internal void TileOnSwipe(TileSwipeButton tile, SwipeWay direction)
    {
        if (_swiping)
            return;
        _swiping = true;
        _soundManager.PlaySound(MiniGameSoundId.Shfff);
        MoveTiles(TilePattern.Line(tile.index, direction), direction);
    }

    /// <summary>
    /// Moves a row or column. The last tile leaves at one side and comes in at the other, so a copy of it is shown meanwhile.
    /// </summary>
    private void MoveTiles(int[] line, SwipeWay direction)
    {
        var step = direction.Direction() * gridCellSize;
        // A snapshot of the tiles in the order of travel. The loop below overwrites _playerTiles
        // and would otherwise read tiles that have already been replaced.
        var moving = Array.ConvertAll(line, cell => _playerTiles[cell]);
        // The tiles may still be growing if the player swipes early.
        foreach (var tile in moving)
            Tweens.Complete(tile.Node);
        var leading = moving[^1];
        // Made before the loop, while leading.index still names the cell it leaves.
        var copy = TileSwipeButton.New(_playerGrid, "copy", leading.index, gridCellSize);
        copy.intTag = leading.intTag;
        copy.Node.MoveBy(step, swipeAnimDuration).OnEnd(copy.Node.Destroy);
        // Puts the tile one step before the first cell. For a swipe to the right in the lowest
        // row, it jumps from column 2 to column -1 and then slides into column 0.
        leading.Node.Position -= step * TilePattern.Side;
        for (var i = 0; i < moving.Length; i++)
        {
            var tile = moving[i];
            tile.index = line[(i + 1) % line.Length];
            _playerTiles[tile.index] = tile;
            tile.Node.MoveTo(tile._pos, swipeAnimDuration);
        }
        Flash(moving[1].Node.Position, direction);
        // Judged from the new order at once, before the tiles have arrived.
        MG_waitForAnswer = !_gridIsCorrect;
        Run(Settle());
    }

    private IEnumerator<Wait> Settle()
    {
        yield return Wait.Seconds(swipeAnimDuration);
        _swiping = false;
        // If the move solved the grid, the rows are not greeted, since Rejoice celebrates the
        // whole board.
        if (MG_waitForAnswer)
            GreetRows();
    }

    private static IEnumerable<int> Row(int row) => Enumerable.Range(row * TilePattern.Side, TilePattern.Side);

    private bool Fits(int row) => Row(row).All(cell => _playerTiles[cell].intTag == _goalCellValues[cell]);

    /// <summary>Celebrates rows that match the pattern for the first time, there too.</summary>
    private void GreetRows()
    {
        for (var row = 0; row < _rows.Length; row++)
        {
            var (fitted, fits) = (_rows[row], Fits(row));
            // Stores the present state, so a row that breaks and is completed again is greeted
            // again.
            _rows[row] = fits;
            if (fitted || !fits)
                continue;
            // The pitch depends on the number of rows now marked as fitting.
            _soundManager.PlaySound(MiniGameSoundId.Bubble, MG_risingPitch(_rows.Count(true.Equals)));
            fox.Nod();
            foreach (var cell in Row(row))
            {
                _playerTiles[cell].Node.PunchScale(GameBoard.Swollen - 1, 0.3f, 1, 0);
                _goalTiles[cell].Node.PunchScale(GameBoard.Swollen - 1, 0.3f, 1, 0);
            }
        }
    }

    private void Flash(Vector2 middle, SwipeWay direction)
    {
        // Swapping the axes keeps only the coordinate across the movement: a swipe to the right
        // gives (0, 1), so the signs take the row's height and stay centred along it.
        var across = Vector2.Abs(new(direction.Direction().Y, direction.Direction().X));
        foreach (var sign in new[] { track, arrow })
        {
            Tweens.Kill(sign);
            (sign.Position, sign.Angle) = (middle * across, direction.Angle());
            sign.ScaleTo(new Vector2(1, 0), swipeAnimDuration + 0.1f).From(Vector2.One).Ease(Ease.InExpo);
        }
    }

    protected override bool MG_processAnswer()
    {
        if (!_gridIsCorrect)
        {
            // The verdict is returned before ShowPattern recolours the tiles, after which the grid
            // would count as correct.
            MG_wrongAnswerShake(_gridRoot, 20);
            fox.Pity();
            Run(ShowPattern());
            return false;
        }
        fox.Cheer();
        Run(Rejoice());
        // After the last question the grid stays in view; otherwise it leaves to make room for the
        // next pattern.
        if (MG_isLastQuestion)
            _gridRoot.PunchScale(0.05f, 0.5f, 1, 0);
        else
            animateTransitionOut();
        particlesBurst.AnimateParticleFX(_playerGrid, 0, 0.3f, 2 * gridCellSize, false);
        return true;
    }

    /// <summary>Celebrates the solved board, tile by tile, in the pattern too.</summary>
    private IEnumerator<Wait> Rejoice()
    {
        // Waits until the last swipe has arrived, so the hops do not start on moving tiles.
        yield return Wait.Seconds(swipeAnimDuration);
        for (var k = 0; k < TilePattern.Cells; k++)
            _playerTiles[k].Node.PunchScale(GameBoard.Swollen - 1, 0.3f, 1, 0).Delay((k + 1) * HopStep);
        _goalTiles.Select(tile => tile.Node).HopInTurn(16, HopStep);
    }

    /// <summary>Turns over the wrong tiles to show the right ones.</summary>
    private IEnumerator<Wait> ShowPattern()
    {
        yield return Wait.Seconds(swipeAnimDuration);
        foreach (var tile in _playerTiles.Where(tile => tile.intTag != _goalCellValues[tile.index]))
        {
            // The colour changes at 90 degrees, when the tile is seen edge-on, so the switch is
            // not visible.
            tile.Node.FlipTo(90, PopTime / 2)
                .OnEnd(() =>
                {
                    tile.intTag = _goalCellValues[tile.index];
                    tile.Node.FlipTo(0, PopTime / 2);
                });
        }
    }

    private void animateTransitionOut()
    {
        // The grid swells until 1.3 s, then shrinks while it slides out to the left. Both end at
        // 1.9 s, just within the delay of 2 s after a correct answer. animateTransitionIn later
        // undoes place and scale.
        _gridRoot.ScaleTo(1.1f, 1.2f).Ease(Ease.InOutCubic).Delay(0.1f);
        _gridRoot.ScaleTo(0.6f, 0.6f).Ease(Ease.InCubic).Delay(1.3f);
        _gridRoot.PlaceTo(_home - new Vector2(Node.Box.Size.X, 0), 0.8f).Ease(Ease.InQuint).Delay(1.1f);
    }

    /// <summary>
    /// Moves out by the full width of the board, measured from _home, so a shake or an unfinished
    /// slide does not change the target.
    /// </summary>
    protected override void MG_rest(bool timeIsUp) => _gridRoot.PlaceTo(_home - new Vector2(Node.Box.Size.X, 0), 0.4f).Ease(Ease.InQuint);

    protected override void MG_hurry(bool late)
    {
        _goalDisplay.Parent!.Breathe(late);
        fox.Hurry(late);
    }
}
