using System.Numerics;

namespace Velmora;

/// <summary>Base of the sliding puzzles: tap tiles to slide them back into their order. Each game decides what the tiles show.</summary>
public abstract class MG_SlidingPuzzle<T> : MiniGameController<T>
    where T : SlidingPuzzleConfig, new()
{
    private const float SlideTime = 0.3f,
        Stagger = 0.25f;
    private const float TilePointsTime = 0.8f,
        TilePointsSize = 0.5f,
        MovePointsTime = 1.5f;

    internal Node puzzleBox = null!;
    internal SlideStreaks streaks = null!;
    internal ParticlesBurst particlesBurst = null!;
    internal Label moveBonusText = null!,
        timeBonusText = null!;

    /// <summary>Seconds for which the solved board is shown before it is shuffled.</summary>
    protected float shuffleDelay = 0.5f;

    private readonly HashSet<int> _rowsSeen = [];
    private int _moveCount,
        _timeBonus;

    protected override (int Right, int Of) MG_achieved => (Board.TilesAtHome, Board.Tiles);
    protected override string MG_achievedWhat => "tiles";

    /// <summary>Position of "Time's up". It is below the tiles, which hop with their points at that moment.</summary>
    protected override float MG_signHeight => -430;

    internal SlidingBoard Board { get; private set; } = null!;
    internal List<SlidingPuzzleTileWG> Tiles { get; } = [];

    internal int MoveCount
    {
        get => _moveCount;
        private set
        {
            _moveCount = value;
            moveBonusText.Text = $"{value}";
        }
    }

    protected float Cell => puzzleBox.Box.Size.X / Board.Columns;

    protected override void MG_initGame()
    {
        MG_tutorialText = "Slide the tiles\nto restore the grid!";
        foreach (var tile in Tiles)
            tile.Node.Destroy();
        Tiles.Clear();
        Board = new(_gameConfig.gridSize);
        _rowsSeen.Clear();
        for (var i = 0; i < Board.Tiles; i++)
        {
            var tile = AddTile(i);
            tile.NotifyOnPointerDown(() => Tile_onClick(tile));
            Tiles.Add(tile);
        }
        (MoveCount, _timeBonus) = (0, -1);
        ShowTimeBonus();
    }

    /// <summary>Adds a tile in its right cell.</summary>
    protected SlidingPuzzleTileWG AddTile(int i)
    {
        var tile = SlidingPuzzleTileWG.New(puzzleBox, i, Cell);
        tile.Node.Box.Place = SlotPosition(i);
        return tile;
    }

    /// <summary>Middle of a cell, from the middle of the box.</summary>
    protected Vector2 SlotPosition(int cell)
    {
        var half = (Board.Columns - 1) * 0.5f;
        return new Vector2(cell % Board.Columns - half, half - cell / Board.Columns) * Cell;
    }

    protected override IEnumerator<Wait> MG_startGame()
    {
        yield return Wait.Seconds(shuffleDelay);
        if (_gameConfig.shuffleCount == 0)
            yield break;
        _soundManager.PlaySound("shuffle");
        var step = 1f / _gameConfig.shuffleCount;
        foreach (var moved in Board.Shuffle(_gameConfig.shuffleCount, MG_Random))
        {
            Move(moved, step);
            yield return Wait.Seconds(step);
        }
        ShowHome(0);
        // Rows that are right by chance after shuffling don't count as solved by the player.
        _rowsSeen.UnionWith(Board.RowsAtHome);
    }

    /// <summary>Marks the tiles that are in their right cell, because the points come only at the end.</summary>
    private void ShowHome(float delay)
    {
        foreach (var tile in Tiles)
            tile.SetHome(Board.IsHome(tile.index), delay);
    }

    /// <summary>Plays a sound that is higher the more tiles are in their right cell.</summary>
    private void Chime() => _soundManager.PlaySound(MiniGameSoundId.Bubble, MG_risingPitch(Board.TilesAtHome));

    /// <summary>Celebrates a row that is complete for the first time.</summary>
    private void GreetRow(int row)
    {
        Board.Row(row).Select(tile => Tiles[tile].Node).HopInTurn();
        _soundManager.PlaySound("checkpoint", MG_risingPitch(_rowsSeen.Count - 1));
        ShowRow();
    }

    /// <summary>Moves the tiles. They start one after another and arrive together.</summary>
    private void Move(List<int> moved, float seconds)
    {
        for (var i = 0; i < moved.Count; i++)
            Tiles[moved[i]].Slide(SlotPosition(Board.CellOf(moved[i])), seconds, i * Stagger * seconds);
        ShowGap(SlotPosition(Board.Gap), seconds);
    }

    /// <summary>Called when the gap moves. `seconds` is the time until the tiles have arrived.</summary>
    protected virtual void ShowGap(Vector2 place, float seconds) { }

    private void Tile_onClick(SlidingPuzzleTileWG tile)
    {
        if (!MG_playing)
            return;
        var from = Board.CellOf(tile.index);
        var atHome = Board.TilesAtHome;
        var moved = Board.Slide(tile.index);
        if (moved.Count == 0)
        {
            // Shakes a tile that cannot slide.
            Tweens.KillId((tile, "stuck"));
            tile.Node.Angle = 0;
            tile.Node.PunchAngle(4, 0.3f, 4).Id((tile, "stuck"));
            return;
        }
        Move(moved, SlideTime);
        streaks.Follow(
            tile.Node,
            SlotPosition(Board.CellOf(tile.index)) - SlotPosition(from),
            SlideTime,
            moved.IndexOf(tile.index) * Stagger * SlideTime
        );
        MoveCount++;
        _soundManager.PlaySound(MiniGameSoundId.Shfff);
        if (!Board.IsSolved)
        {
            ShowHome(SlideTime);
            var rows = Board.RowsAtHome.Where(_rowsSeen.Add).ToList();
            foreach (var row in rows)
                CallLater(() => GreetRow(row), SlideTime);
            if (rows.Count == 0 && Board.TilesAtHome > atHome)
                CallLater(Chime, SlideTime);
            return;
        }
        MG_playing = false;
        _gridTimer.StopTimer();
        MG_pointsToCome = PointsFor(_gameConfig.tileScoreSolved) + TimeBonus;
        // Shows the bonus that the player gets.
        ShowTimeBonus();
        Run(PuzzleComplete());
    }

    /// <summary>Called when a row is complete for the first time.</summary>
    protected virtual void ShowRow() { }

    /// <summary>Called when the board is solved, before the points.</summary>
    protected virtual void ShowSolved() { }

    private IEnumerator<Wait> PuzzleComplete()
    {
        // Wait until the last tile has arrived.
        yield return Wait.Seconds(SlideTime);
        MgEndPause = 0;
        MG_hurry(false);
        foreach (var tile in Tiles)
            tile.SetHome(false, 0);
        ShowSolved();
        _soundManager.PlaySound("puzzleComplete");
        particlesBurst.AnimateParticleFX(puzzleBox, 0, 0.3f, puzzleBox.Box.Size.X * 0.6f, true);
        foreach (var wait in RewardTiles(_gameConfig.tileScoreSolved))
            yield return wait;
        foreach (var wait in ShowMoveScore())
            yield return wait;
        var bonus = TimeBonus;
        MG_land(bonus);
        foreach (var wait in ShowLabeled("Bonus score", bonus))
            yield return wait;
        _gameIsCompleted = true;
    }

    /// <summary>Gives points for the tiles in their right cell, although the board is not solved.</summary>
    protected override async Task MG_TimerExpired()
    {
        MG_pointsToCome = PointsFor(_gameConfig.tileScoreIncomplete);
        var rewarded = new TaskCompletionSource();
        Run(Reward());
        await rewarded.Task;
        await base.MG_TimerExpired();

        IEnumerator<Wait> Reward()
        {
            foreach (var wait in RewardTiles(_gameConfig.tileScoreIncomplete))
                yield return wait;
            foreach (var wait in ShowMoveScore())
                yield return wait;
            rewarded.SetResult();
        }
    }

    private int MoveBonus => Math.Max(_gameConfig.MoveBonus(MoveCount), 0);

    private int PointsFor(int tileScore) => Tiles.Count(tile => Board.IsHome(tile.index)) * tileScore + MoveBonus;

    private IEnumerable<Wait> RewardTiles(int tileScore)
    {
        foreach (var tile in Tiles.Where(tile => Board.IsHome(tile.index)))
        {
            MG_land(tileScore);
            tile.Node.Hop();
            _soundManager.PlaySound("coinTap", 1 + tile.index * 0.05f);
            PointsManager
                ?.GetPooledObject()
                ?.SetPointsValue(tileScore)
                .SetStartPositionWorldSpace(tile.Node.WorldPosition)
                .SetMoveDistance(new(0, 40))
                .SetAnimationDuration(TilePointsTime)
                .SetSize(TilePointsSize)
                .Animate();
            yield return Wait.Frame;
            yield return Wait.Frame;
        }
        yield return Wait.Seconds(TilePointsTime);
    }

    private IEnumerable<Wait> ShowMoveScore()
    {
        var bonus = MoveBonus;
        if (bonus == 0)
            return [];
        MG_land(bonus);
        return ShowLabeled("Move score", bonus, MovePointsTime);
    }

    private IEnumerable<Wait> ShowLabeled(string words, int points, float? seconds = null)
    {
        if (PointsManager?.GetPooledObject(PointsDisplayManager.LabeledVfxKey) is not LabeledPointsVfx effect)
            yield break;
        effect.SetLabel(words).SetPointsValue(points).SetStartPositionWorldSpace(puzzleBox.WorldPosition);
        if (seconds is { } duration)
            effect.SetAnimationDuration(duration);
        yield return Wait.For(effect.Animate());
    }

    private int TimeBonus => _gameConfig.TimeBonus(_gridTimer.CurrentTime);

    protected override void OnStep()
    {
        if (MG_playing)
            ShowTimeBonus();
    }

    private void ShowTimeBonus()
    {
        var bonus = TimeBonus;
        if (bonus == _timeBonus)
            return;
        _timeBonus = bonus;
        timeBonusText.Text = $"{bonus:N0}";
    }

    protected override void MG_hurry(bool late) => timeBonusText.Node.Breathe(late, 1.12f);
}
