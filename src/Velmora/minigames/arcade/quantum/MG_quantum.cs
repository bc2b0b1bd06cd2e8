/*
 * Runs a game in which the player swipes the way the blue arrow points and the hero hops up a safe
 * path. MG_initGame builds arrows, cells and a new HopField, and PreloadAssetsRoutine, which needs
 * those cells, fills them with art. Each question then goes through MG_prepareQuestion, a swipe
 * and MG_processAnswer. The hero keeps its place on the screen: MoveField slides the grid below
 * it, and LayOut then shows the tiles of the new step. MG_rest ends with a leap to the friend if
 * the path is done.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Swipe in the direction of the blue arrow to move the hero along the safe path.</summary>
public sealed class MG_quantum : MiniGameController<MG_quantum.QuantumConfig>
{
    private const float GridMoveTime = 0.3f,
        ThingScale = 0.6f;

    public interface IModData : IGameOptions
    {
        ConfigurableMinigameAssetInfo heroAsset { get; set; }
        ConfigurableMinigameAssetInfo safeAsset { get; set; }
        ConfigurableMinigameAssetInfo dangerAsset { get; set; }
        ConfigurableMinigameAssetInfo backgroundAsset { get; set; }
    }

    public sealed class QuantumConfig : QuestionGameConfig, IModData
    {
        public ConfigurableMinigameAssetInfo heroAsset { get; set; } = new() { key = HopAssets.StockHero };
        public ConfigurableMinigameAssetInfo safeAsset { get; set; } = new() { key = HopAssets.StockSafe };
        public ConfigurableMinigameAssetInfo dangerAsset { get; set; } = new() { key = HopAssets.StockDanger };
        public ConfigurableMinigameAssetInfo backgroundAsset { get; set; } = new() { key = HopAssets.StockGround };

        public override void Clamp()
        {
            // The count is also the length of the path, and a path of zero steps would be finished
            // before the first swipe.
            questions = Math.Max(questions, 1);
            base.Clamp();
        }
    }

    public Rgba pathArrowColor = "#2F7CF6",
        distractionArrowColor = "#FF8F4A";

    internal SwipeArea swipeArea = null!;
    internal ArrowRing ring = null!;
    internal Node _heroTF = null!,
        _cellTemplateTF = null!;
    internal MG_GridSizer _grid = null!;
    internal SpritePicture arrowTemplateSPT = null!;

    /// <summary>Marks the right arrow after a mistake.</summary>
    internal AnswerFrame solution = null!;

    internal Emitter splash = null!;
    internal HopShore shore = null!;

    private readonly List<HopCell> _cells = [];
    private readonly List<SpritePicture> arrows = [];
    private Vector2 origPlayerScale,
        origPlayerPosition;
    private float origPlayerRotation;
    private Node _safeCellTemplate = null!,
        _dangerCellTemplate = null!;
    private SpritePicture correctArrowSPT = null!;
    private ConfigurableMinigameAsset? _heroAsset;
    private HopField _field = null!;

    /// <summary>None until the player swipes.</summary>
    private SwipeWay swipeDir;

    public override string MgKey => "quantum";

    internal SwipeWay CorrectDir =>
        _field.CorrectDirection switch
        {
            < 0 => SwipeWay.Left,
            0 => SwipeWay.Up,
            _ => SwipeWay.Right,
        };
    internal IEnumerable<SpritePicture> Arrows => arrows;
    internal IReadOnlyList<HopCell> Cells => _cells;

    /// <summary>
    /// Null until a hero is loaded, and for a hero without poses, so callers use ?. on it.
    /// </summary>
    private HopPoses? Poses => _heroAsset?.Node.FindChild<HopPoses>(true);

    protected override void MG_awake()
    {
        (origPlayerScale, origPlayerPosition, origPlayerRotation) = (_heroTF.Scale, _heroTF.Position, _heroTF.Angle);
        _safeCellTemplate = _cellTemplateTF.Clone(Node);
        _dangerCellTemplate = _cellTemplateTF.Clone(Node);
        _cellTemplateTF.On = _safeCellTemplate.On = _dangerCellTemplate.On = arrowTemplateSPT.Node.On = false;
        swipeArea.IsOpen = () => MG_waitForAnswer;
        swipeArea.Rushed += () => _soundManager.PlaySound(MiniGameSoundId.Shfff);
        swipeArea.Swiped += direction =>
        {
            // Stored before the wait ends, because MG_processAnswer reads it.
            swipeDir = direction;
            MG_waitForAnswer = false;
        };
    }

    protected override void MG_initGame()
    {
        MG_tutorialText = "Swipe as directed\nby the blue arrow!";
        MgCorrectAnswerDelay = 0.1f;
        // Leaves time to meet the friend.
        MgEndPause = 1;
        MG_defaultAnimationForCorrectAnswer = false;
        solution.Node.On = false;
        Rest(_heroTF);
        foreach (var arrow in arrows)
            arrow.Node.Destroy();
        arrows.Clear();
        foreach (var disc in ring.Discs)
        {
            var arrow = arrowTemplateSPT.Node.Clone(disc);
            (arrow.On, arrow.Box.Place) = (true, new(0, 5));
            arrows.Add(arrow.Get<SpritePicture>()!);
        }
        foreach (var cell in _cells)
            cell.Node.Destroy();
        _cells.Clear();
        _grid.Init(HopField.Columns, HopField.Rows);
        // Cell i stands for entry i of HopField.Layout, so count and order must match: 9 * 9 = 81,
        // row by row from the lower left.
        for (var i = 0; i < HopField.Columns * HopField.Rows; i++)
            _cells.Add(new Node("Cell", _grid.Node).Add<HopCell>());
        shore.Node.Index = _grid.Node.Children.Count - 1;
        // One step of the path for each question. The questions draw from the same MG_Random
        // later, so a change in the number of draws here changes them too.
        _field = new(_gameConfig.questions, MG_Random);
    }

    private void Rest(Node hero)
    {
        // Tweens end first, or they would overwrite the pose again.
        Tweens.KillAll(hero);
        (hero.Scale, hero.Position, hero.Angle) = (origPlayerScale, origPlayerPosition, origPlayerRotation);
    }

    protected override async Task PreloadAssetsRoutine()
    {
        foreach (var old in _heroTF.Children.Concat(_safeCellTemplate.Children).Concat(_dangerCellTemplate.Children).ToList())
            old.Destroy();
        var hero = GameItems.LoadOne(_assetManager, _heroTF, _gameConfig.heroAsset, HopAssets.StockHero);
        await Task.WhenAll(
            hero,
            Furnish(_safeCellTemplate, _gameConfig.safeAsset, HopAssets.StockSafe),
            Furnish(_dangerCellTemplate, _gameConfig.dangerAsset, HopAssets.StockDanger)
        );
        _heroAsset = await hero;
        // Dress copies the templates, so they must be loaded by now, and LayOut needs the looks
        // that Dress has made.
        foreach (var cell in _cells)
            cell.Dress(_safeCellTemplate, _dangerCellTemplate);
        LayOut();
    }

    /// <summary>
    /// The ground is awaited first so that the thing comes after it and lies on top. The thing's
    /// area is 1.5 times the tile and its scale 0.6, so art that fills the area covers 0.9 of the
    /// tile.
    /// </summary>
    private async Task Furnish(Node tile, ConfigurableMinigameAssetInfo? thing, string stock)
    {
        await GameItems.LoadOne(_assetManager, tile, _gameConfig.backgroundAsset, HopAssets.StockGround);
        var place = tile.Fill("Thing");

        // Enlarge the area, because the drawings have margins.
        (place.Box.AnchorMin, place.Box.AnchorMax) = (new(-0.25f), new(1.25f));
        (await GameItems.LoadOne(_assetManager, place, thing, stock)).Node.Scale = new(ThingScale);
    }

    private void LayOut()
    {
        // The jump back goes unseen, because the layout shifts by the same amount. After a hop to
        // the right, tile 22 under the hero takes the look of tile 22 + 9 + 1 = 32, which the grid
        // has just moved there.
        _grid.Node.Position = Vector2.Zero;
        foreach (var (i, safe) in _field.Layout().Index())
        {
            _cells[i].Show(safe, i);
            // Only tiles that the hero can reach next are awake.
            _cells[i].Awake = IsNear(i);
        }
        var (rows, columns) = _field.End;
        shore.Lie(rows, columns);
    }

    /// <summary>Whether one hop can reach the tile. Every hop leads one row up.</summary>
    private static bool IsNear(int cell)
    {
        // The hero stands on cell 22 (row 2, column 4). Cell 32 gives up = 3 - 2 = 1 and aside = 5
        // - 4 = 1, so it is near, as are 30 and 31.
        var (up, aside) = (cell / HopField.Columns - HopField.HeroRow, cell % HopField.Columns - HopField.HeroColumn);
        return up == 1 && Math.Abs(aside) <= 1;
    }

    protected override void MG_prepareQuestion(int i)
    {
        Log.Info($"correctDirection = {_field.CorrectDirection}");
        swipeDir = SwipeWay.None;
        solution.Node.On = false;
        var (turns, right) = HopField.Question(MG_Random);
        // All arrows are first set as distractions, then the right one is overwritten. A
        // distraction may point the same way by chance, so the colour alone marks the path.
        foreach (var (n, arrow) in arrows.Index())
        {
            (arrow.Color, arrow.Node.Angle) = (distractionArrowColor, turns[n] * 90);
            Tweens.KillAll(arrow.Node);
            arrow.Node.ScaleTo(1, 0.2f).From(Vector2.Zero);
        }
        correctArrowSPT = arrows[right];
        (correctArrowSPT.Color, correctArrowSPT.Node.Angle) = (pathArrowColor, CorrectDir.Angle());
        // Counts hops, not questions: the ring rests up to 2 hops, turns by 9 degrees per second
        // after 3 and reaches its limit of 90 after 12.
        ring.Go(_field.CurrentIndex);
    }

    protected override bool MG_processAnswer()
    {
        // No swipe leaves None, which differs from each correct direction and so counts as wrong.
        // The field does not move then, and the same step stays due.
        if (swipeDir != CorrectDir)
        {
            Flinch();
            return false;
        }
        // Read before MoveField, which advances the field, so that CorrectDirection would already
        // be that of the next step.
        var step = _field.CorrectDirection;
        MoveField(step);
        Hop(step);
        if (MG_isLastQuestion)
            ring.Leave();
        return true;
    }

    private void MoveField(int step)
    {
        // End the last animation first: the player may be faster.
        Tweens.Complete(_grid.Node);
        // The field is a step ahead from here on, while the tiles keep their old look until LayOut
        // runs at the end of the move.
        _field.Go();
        var cell = _grid.Grid.Cell + _grid.Grid.Spacing;
        _grid.Node.MoveTo(-cell * new Vector2(step, 1), GridMoveTime).OnEnd(LayOut);
    }

    private void Leap()
    {
        Rest(_heroTF);
        Poses?.Jump();
        _heroTF.ScaleTo(origPlayerScale, 0.5f).From(origPlayerScale * new Vector2(0.5f, 1.5f)).Ease(Ease.InOutElastic);
    }

    private void Hop(int step)
    {
        Leap();
        _heroTF
            .MoveTo(origPlayerPosition + new Vector2(0, 15), 0.35f)
            .Ease(Ease.OutBounce)
            .OnEnd(() =>
            {
                Poses?.Stand();
                splash.Burst(14);
                _heroTF.MoveTo(origPlayerPosition, 0.15f);
            });
        if (step != 0)
            _heroTF.TurnTo(step * -45, 0.15f).Loops(2, Loop.BackAndForth);
    }

    private void Flinch()
    {
        Rest(_heroTF);
        MG_wrongAnswerShake(_heroTF, 20);
        Poses?.Flinch();
        _heroTF.ScaleTo(origPlayerScale, 0.5f).From(origPlayerScale * new Vector2(1, 0.5f)).OnEnd(() => Poses?.Stand());
        // The ring stops first, because the frame copies the position of the disc once and would
        // not follow it.
        ring.Stop();
        (solution.Node.On, solution.Node.Position) = (true, correctArrowSPT.Node.Parent!.Position);
    }

    protected override void MG_hurry(bool late) => correctArrowSPT.Node.Breathe(late, 1.2f, 0.4f);

    protected override void MG_rest(bool timeIsUp)
    {
        ring.Leave();
        solution.Node.On = false;
        foreach (var cell in _cells)
            cell.Awake = false;
        // Rows is the number of steps still to go. Unless it is 0, the shore is not yet next to
        // the hero.
        if (_field.End.Rows > 0)
            return;
        Leap();
        // Landing is one row up and 80 to the left, because the friend stands 80 to the right of
        // the middle.
        _heroTF
            .MoveTo(origPlayerPosition + shore.Landing, 0.3f)
            .OnEnd(() =>
            {
                Poses?.Stand();
                shore.Cheer();
                _heroTF.Hop(40);
            });
    }
}
