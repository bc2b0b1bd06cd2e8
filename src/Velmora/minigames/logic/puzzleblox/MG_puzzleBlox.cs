/*
 * Lets the player tap blocks out of a grid until its filled cells equal those of a goal pattern.
 * Each question draws two BloxMaps and builds a Blox for each number in them; shapeI is that
 * number and ties the Blox to its map. Touch takes a block out of list and map, ApplyGravity
 * settles the map and moves the nodes, and _isCorrect is kept for MG_processAnswer. The maps
 * decide and the nodes only follow, so both must change together.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Remove blocks until the others fill the same cells as the pattern.</summary>
public sealed class MG_puzzleBlox : MiniGameController<MG_puzzleBlox.PuzzleBloxConfig>
{
    private const float DropTime = 0.3f,
        StepTime = 0.2f,
        PopTime = 0.2f;
    private const int ColoredGoals = 2;

    private static readonly Rgba Plain = "#F2D3E4";

    public interface IModData : IBackgroundModData, IGameOptions;

    public sealed class PuzzleBloxConfig : GroundGameConfig, IModData
    {
        /// <summary>
        /// With x = 3 a draw has at least two blocks, so the goal loses at least 2 / 2 = 1. With x
        /// = 2 it might have one, and 1 / 2 removes none.
        /// </summary>
        public override void Clamp()
        {
            base.Clamp();
            // A smaller square would have no block to remove.
            x = Math.Clamp(x, 3, 8);
        }
    }

    internal ParticlesBurst particlesBurst = null!,
        particlesBurstGoal = null!;

    /// <summary>The blocks of the player, and the pattern on a plate of its own.</summary>
    internal Node playGrid = null!,
        goalGrid = null!;

    internal BloxPlaces playPlaces = null!,
        goalPlaces = null!;

    /// <summary>Mark around a pattern that can no longer be reached.</summary>
    internal Node lostMark = null!;

    /// <summary>Hint for the player when the pattern can no longer be reached.</summary>
    internal RuleSign wayOut = null!;

    private readonly List<Blox> _playBlocks = [];
    private readonly List<Blox> _goalBlocks = [];
    private bool _isCorrect,
        _isLost;

    public override string MgKey => "puzzleblox";

    internal BloxMap PlayMap { get; private set; } = null!;
    internal BloxMap GoalMap { get; private set; } = null!;
    internal IReadOnlyList<Blox> PlayBlocks => _playBlocks;

    private float _cellSize => playGrid.Box.Size.X / PlayMap.Size;

    protected override void MG_initGame()
    {
        MG_tutorialText = "Tap away blocks\nto match the pattern above!\nNote: blocks will fall into place";
        MG_defaultAnimationForCorrectAnswer = false;
        (MgCorrectAnswerDelay, MgWrongAnswerDelay) = (1, 1.2f);
        playPlaces.Size = goalPlaces.Size = _gameConfig.x;
    }

    protected override void MG_prepareQuestion(int i)
    {
        _isCorrect = _isLost = lostMark.On = wayOut.Node.On = false;
        (PlayMap, GoalMap) = BloxMap.Draw(_gameConfig.x, MG_Random);
        // Later patterns have one colour, so that only the shapes show which block is which.
        BuildGrid(GoalMap, goalGrid, _goalBlocks, isPlain: i >= ColoredGoals);
        BuildGrid(PlayMap, playGrid, _playBlocks, isPlain: false);
        foreach (var block in _playBlocks)
        {
            block.Touched += () => Touch(block);
            // The blocks fall one after another. Upper ones start higher.
            var place = block.Node.Position;
            // Rows from the grid's lower edge to the block's middle, plus a half. In a grid 600
            // high with 6 rows, y = -250 gives 50 / 100 + 0.5 = 1, a start 20 above the place; y =
            // 250 gives 6, a start 120 above.
            var height = (place.Y + playGrid.Box.Size.Y / 2) / _cellSize + 0.5f;
            block
                .Node.MoveTo(place, DropTime)
                .From(place + new Vector2(0, _cellSize * 0.2f * height))
                .Ease(Ease.OutBack)
                .Delay(block.shapeI * 0.2f / PlayMap.Size);
        }
        goalGrid.Parent!.ScaleTo(1, DropTime).Ease(Ease.OutBack);
    }

    private static void BuildGrid(BloxMap map, Node grid, List<Blox> blocks, bool isPlain)
    {
        foreach (var block in blocks)
            block.Node.Destroy();
        blocks.Clear();
        // The goal is a copy of the play map, so a block has the same number, and unless plain the
        // same colour, in both grids. Block 1 takes colour 0.
        foreach (var block in map.Blocks)
            blocks.Add(Blox.New(grid, map, block, isPlain ? Plain : PuzzleColors.All[block - 1]));
    }

    private void Touch(Blox block)
    {
        // Remove must come last, so that a tap outside the answer time leaves the list alone. It
        // is false for a block that is already popping, so a second tap does nothing.
        if (!MG_playing || !MG_waitForAnswer || !_playBlocks.Remove(block))
            return;
        particlesBurst.SetColors([block.Face, Look.Cream]);
        particlesBurst.AnimateParticleFX(block.Node, 0, 0.3f, 80, false);
        _soundManager.PlaySound(MiniGameSoundId.Bubble);
        block.Pop(PopTime);

        PlayMap.Remove(block.shapeI);
        ApplyGravity();
        _isCorrect = PlayMap.LooksLike(GoalMap);
        // The question stays open while enough cells are left. With a goal of 12 cells, 12 in
        // wrong places keep it open, and the next removal ends it as wrong.
        MG_waitForAnswer = !_isCorrect && PlayMap.Filled >= GoalMap.Filled;
        // A goal out of reach stays out of reach when more blocks go, so once _isLost is set the
        // search in CanBecome is skipped.
        if (!MG_waitForAnswer || _isLost || PlayMap.CanBecome(GoalMap))
            return;
        _isLost = true;
        MG_wrongAnswerShake(goalGrid.Parent!, 24);
        Miss();
        _soundManager.PlaySound("decline");
        wayOut.Show(Look.Coral, "Lost: tap the rest away");
    }

    private void ApplyGravity()
    {
        // Each Fall settles one block in the map at once, while its node follows later: the third
        // move starts after 2 * 0.2 = 0.4 s.
        for (var step = 0; PlayMap.Fall() is { } fall; step++)
        {
            var node = _playBlocks.Find(block => block.shapeI == fall.Block)!.Node;
            var distance = new Vector2(0, -fall.Rows * _cellSize);
            if (step == 0)
                Tweens.Complete(node);
            node.MoveBy(distance, DropTime).Ease(Ease.OutBounce).Delay(step * StepTime);
        }
    }

    protected override bool MG_processAnswer()
    {
        // The hint is of no use after the answer.
        wayOut.Node.On = false;
        if (!_isCorrect)
        {
            MG_wrongAnswerShake(playGrid, 20);
            // Fades the blocks that should have been removed.
            foreach (var block in _playBlocks.Where(block => !GoalMap.Blocks.Contains(block.shapeI)))
                block.FadeTo(0.3f, 0.3f);
            Miss();
            return false;
        }
        // The goal keeps at least half of the blocks, so a match leaves one or more and Max has a
        // value. The highest number turns white at 0.3 + 0.2 = 0.5 s.
        var last = _playBlocks.Max(block => block.shapeI);
        foreach (var block in _playBlocks)
        {
            var delay = 0.3f + block.shapeI * 0.2f / last;
            // Read before the timer turns the block white; otherwise the last question would
            // restore white.
            var face = block.Face;
            App.Timers.After(delay, () => block.Face = Rgba.White);
            if (MG_isLastQuestion)
                App.Timers.After(delay + 0.2, () => block.Face = face);
            else
                block.Node.ScaleTo(0, 0.2f).Ease(Ease.InBack).Delay(delay + 0.2f);
        }
        var goal = goalGrid.Parent!;
        if (!MG_isLastQuestion)
            goal.ScaleTo(0, 0.17f).Ease(Ease.InBack).Delay(0.6f);
        particlesBurstGoal.AnimateParticleFX(goal, 0.6f, 0.3f, 80, false);
        return true;
    }

    /// <summary>Marks the blocks that should have stayed.</summary>
    private void Miss()
    {
        // Numbers in the goal but not in PlayMap were removed by mistake. Without any, lostMark
        // isn't turned on.
        foreach (var block in _goalBlocks.Where(block => !PlayMap.Blocks.Contains(block.shapeI)))
        {
            lostMark.On = true;
            MG_wrongAnswerShake(block.Node, 20);
            block.FadeTo(0.35f, 0.3f);
        }
    }

    protected override void MG_hurry(bool late) => goalGrid.Breathe(late);
}
