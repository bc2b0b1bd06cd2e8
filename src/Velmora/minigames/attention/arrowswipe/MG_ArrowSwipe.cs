/*
 * Runs the arrow game: each question shows arrows that point one way while the field under them
 * drifts another way, and the colour says which way counts. Cells are made once, arrows are
 * rebuilt when assets load, and each question moves those same arrows into its cells. `Question`
 * is the shared state: the right answer, the rule text, the colour and the drift are all read from
 * it. A rest stops the drift and shrinks the arrows, and the next question starts both again.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Green arrows: swipe where they point. Red arrows: swipe where they move.</summary>
public sealed class MG_ArrowSwipe : SwipeGameController<MG_ArrowSwipe.ArrowSwipeConfig>
{
    internal const int Columns = 4,
        Rows = 4;

    /// <summary>
    /// Distances from the board's upper edge. Arrows are invisible within `HiddenDistance`, where the rule is, and fade in over the next
    /// `FadeDistance` units.
    /// </summary>
    private const float HiddenDistance = 350,
        FadeDistance = 80;

    /// <summary>
    /// Distance against the wind at which the arrows start, so that none leaves the screen before the player has seen it.
    /// </summary>
    private const float Upwind = 35;

    public interface IModData : ISwipeModData, IGameOptions;

    public sealed class ArrowSwipeConfig : SwipeGameConfig, IModData
    {
        public int arrowCount = 5;

        public ArrowSwipeConfig() => gradient = new("#9BDFE7", "#3CA6AF");

        public override void Clamp()
        {
            base.Clamp();
            // Each arrow needs a cell of its own, and loading uses the arrow number as a cell
            // index. With 16 cells, a stored 20 becomes 16.
            arrowCount = Math.Clamp(arrowCount, 1, Columns * Rows);
        }
    }

    internal static readonly Rgba swipeWithArrowsColor = "#3DBB6B",
        swipeWithMovementColor = "#E8344E";

    /// <summary>Carries the arrows and drifts with them.</summary>
    internal Node drifting = null!;

    internal Node lines = null!;
    internal MG_GridSizer _gridSizer = null!;
    internal DriftingArrow arrowTemplate = null!;

    private readonly List<Node> arrowTFs = [];
    private readonly List<DriftingArrow> _arrows = [];
    private ArrowSwipeQuestions _questions = null!;

    internal ArrowSwipeQuestions.Question Question { get; private set; } = null!;

    public override string MgKey => "arrowswipe";

    internal override SwipeWay CorrectDir => Question.Way;

    private protected override (Node Node, float Width) Shaken => (drifting, 20);

    private protected override (Rgba Color, string Words) Rule =>
        Question.ByArrows ? (swipeWithArrowsColor, "Green: where they point") : (swipeWithMovementColor, "Red: where they move");

    protected override void MG_awake()
    {
        base.MG_awake();
        // The index is the cell number used in `Question.Cells`. `Ahead` reads it row by row: cell
        // 6 is column 2 of row 1, both counted from 0.
        for (var i = 0; i < Columns * Rows; i++)
            arrowTFs.Add(new Node($"Cell {i}", _gridSizer.Node));
    }

    protected override void MG_initGame()
    {
        base.MG_initGame();
        MG_tutorialText = "GREEN: Swipe direction the arrows point\nRED: Swipe direction the arrows move";
        _gridSizer.Init(Columns, Rows);
        _questions = new(arrowTFs.Count, _gameConfig.arrowCount, MG_Random);
        lines.On = false;
    }

    protected override async Task PreloadAssetsRoutine()
    {
        // Arrows of an earlier load must go first, or they would stay on the board beside the new
        // ones.
        foreach (var arrow in _arrows)
            arrow.Node.Destroy();
        _arrows.Clear();
        var shape = await GameItems.LoadOne(_assetManager, arrowTemplate.Node, _gameConfig.arrowInfo, SwipeArrows.Stock);
        for (var i = 0; i < _gameConfig.arrowCount; i++)
        {
            // The cell is only a first parent. `Show` moves the arrow to the cell that the
            // question chose.
            var arrow = DriftingArrow.New(arrowTFs[i]);
            arrow.Node.On = false;
            arrow.Wear(shape);
            _arrows.Add(arrow);
        }
        // `Wear` has put clones into the arrows, so the loaded shape is no longer needed.
        shape.Node.Destroy();
    }

    protected override void MG_prepareQuestion(int i)
    {
        // Must come before the base call: `CorrectDir` and `Rule` read `Question`, which is null
        // before the first question and would otherwise still be the previous one.
        Question = _questions.Next();
        base.MG_prepareQuestion(i);
        var color = Question.ByArrows ? swipeWithArrowsColor : swipeWithMovementColor;
        foreach (var (arrow, cell) in _arrows.Zip(Question.Cells))
            arrow.Show(arrowTFs[cell], Question.Arrows, Question.Movement, color);
        // Arrows further ahead lie below those behind them, and so do their streaks.
        _gridSizer.Settle();
        _gridSizer.Raise([.. Question.Cells.OrderByDescending(Ahead).Select(cell => arrowTFs[cell])]);
        Drift();
    }

    /// <summary>
    /// Position of the cell along the drift. The row is negated because rows count downwards while
    /// y grows upwards. With a drift to the right, cell 6 gives 2 and cell 4 gives 0.
    /// </summary>
    private float Ahead(int cell) => Vector2.Dot(new(cell % Columns, -cell / Columns), Question.Movement.Direction());

    private void Drift()
    {
        Tweens.KillAll(drifting);
        var direction = Question.Movement.Direction();
        drifting.Box.Place = -Upwind * direction;
        lines.On = true;
        lines.Angle = Question.Movement.Angle();
        // The field travels half the width of the grid, two cells. With cells 300 wide it goes
        // from -35 to 565 along the drift.
        var distance = _gridSizer.Grid.Cell.X * Columns / 2;
        // Includes both answer delays, so the field does not reach its end while an answer is
        // still being shown.
        var duration = _gameConfig.timer + MgCorrectAnswerDelay + MgWrongAnswerDelay;
        drifting.PlaceTo((distance - Upwind) * direction, duration).Ease(Ease.Linear).Loops(-1);
    }

    protected override void OnFrame()
    {
        foreach (var arrow in _arrows)
        {
            // Distance of the arrow from the upper edge, as local y is 0 in the middle of the
            // board. At 390 the arrow is half visible: (390 - 350) / 80 = 0.5.
            var below = Node.Box.CurrentSize.Y / 2 - Node.ToLocal(arrow.Node.WorldPosition).Y;
            arrow.Node.Get<OpacityGroup>()!.Alpha = Math.Clamp((below - HiddenDistance) / FadeDistance, 0, 1);
        }
    }

    protected override bool MG_processAnswer()
    {
        _soundManager.PlaySound(MiniGameSoundId.Shfff);
        if (!base.MG_processAnswer())
            return false;
        foreach (var arrow in _arrows)
            arrow.Node.PunchScale(0.05f, 0.15f, 1, 0);
        return true;
    }

    protected override void MG_hurry(bool late) => lines.ScaleTo(new Vector2(late ? 1.8f : 1, 1), 0.3f);

    protected override void MG_rest(bool timeIsUp)
    {
        base.MG_rest(timeIsUp);
        Tweens.KillAll(drifting);
        lines.On = false;
        foreach (var arrow in _arrows)
            arrow.Node.ScaleTo(0, 0.3f).Ease(Ease.InBack);
    }
}
