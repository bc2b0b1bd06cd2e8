/*
 * Runs the rounds of the light beam game: it creates a board for each question, takes the player's
 * presses and drags, and decides whether the light arrives. A mirror comes onto the board through
 * its drag, which calls Drop when a cell accepts it and Stand when it lands. Changes to the
 * mirrors end in Judge, which redraws the light with RunLaser and clears MG_waitForAnswer once the
 * board is solved. MG_processAnswer then shows either the solved beam or the solution. Map and
 * _laserCells share one index, so MapCell.i finds the cell on the screen.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Lead the light to the target: put the missing mirrors on the board and turn them by pressing them.</summary>
public sealed class MG_lightBeams : MiniGameController<MG_lightBeams.LightBeamsConfig>
{
    /// <summary>
    /// Odd, so that column and row 3 lie exactly in the middle and PlaceOf gives 0 for them.
    /// </summary>
    internal const int GridSize = 7;
    internal const float Cell = 112;

    /// <summary>
    /// Distance from the middle to the things on the rim, and their size. They reach slightly into the field, because the rim is
    /// narrower than a cell.
    /// </summary>
    internal const float ToRim = 302,
        Socket = 94;
    /// <summary>
    /// MinLift is the least lift of a held mirror at which a cell counts as free for it; Flight is
    /// passed to PutOn when a press on a cell sends a mirror there.
    /// </summary>
    private const float MinLift = 80,
        Flight = 0.2f;

    public interface IModData : IBackgroundModData, IGameOptions
    {
        ConfigurableMinigameAssetInfo laserInfo { get; set; }
        ConfigurableAssetCollectionInfo targetCollectionInfo { get; set; }
        ConfigurableMinigameAssetInfo brickInfo { get; set; }
        ConfigurableMinigameAssetInfo? backgroundInfo { get; set; }
    }

    public sealed class LightBeamsConfig : QuestionGameConfig, IModData, IPictureGround
    {
        public ConfigurableMinigameAssetInfo? backgroundInfo { get; set; }
        public Gradient gradient { get; set; } = new("#9BDFE7", "#3CA6AF");
        public ConfigurableMinigameAssetInfo laserInfo { get; set; } = new() { key = LaserColor.Guns[0] };
        public ConfigurableMinigameAssetInfo brickInfo { get; set; } = new() { key = SmallBricks.Keys[0] };
        public ConfigurableAssetCollectionInfo targetCollectionInfo { get; set; } = new() { assetKey = LaserFruits.Collection };

        /// <summary>Number of mirrors that the player has to put on the board.</summary>
        public int numUserMirrors = 2;

        /// <summary>Number of mirrors on the path of the light.</summary>
        public int totalMirrors = 4;

        public override void Clamp()
        {
            questions = Math.Max(questions, 1);
            base.Clamp();
            // Four is the limit up to which GridMap can promise a solvable board. This must come
            // before the next line, which uses the result as its upper bound: with a total of 0,
            // Math.Clamp would throw because 1 is greater than 0.
            totalMirrors = Math.Clamp(totalMirrors, 1, 4);
            numUserMirrors = Math.Clamp(numUserMirrors, 1, totalMirrors);
        }
    }

    internal ParticlesBurst _lightBurst = null!;
    internal LightRay ray = null!;
    /// <summary>
    /// Row by row from the bottom, in the same order as Map.cellList.
    /// </summary>
    internal LaserCell[] _laserCells = [];

    /// <summary>Gun and target, each with its holder.</summary>
    internal Node _lazerGun = null!,
        _ufo = null!;

    /// <summary>Ring around the target, shown when the light reaches it.</summary>
    internal Node _isHome = null!;

    internal Node _userButtonsContainer = null!;

    private readonly List<MirrorButton> _userButtons = [];
    private GameItems _targetItems = null!;
    private Node _brickItem = null!;
    private Rgba _laserColor = Look.Gold;
    /// <summary>
    /// The mirror on its way to a cell, set by Drop and cleared by Stand. It is not the same as
    /// IsSelected on a button, which marks the one picked last. While it is set, presses are
    /// ignored and no other mirror can be held.
    /// </summary>
    private MirrorButton? _selectedButton;
    /// <summary>
    /// Set only by MG_processAnswer. RunLaser reads it to choose the colour and whether the spark
    /// runs once.
    /// </summary>
    private bool _isSolved;

    public override string MgKey => "lightbeams";

    internal GridMap Map { get; private set; } = null!;
    internal IReadOnlyList<MirrorButton> UserButtons => _userButtons;

    protected override void MG_awake()
    {
        // The cells last for all questions, so the handlers are attached once here. Attaching them
        // per question would turn a mirror several times for one press.
        foreach (var cell in _laserCells)
        {
            cell.Pressed += Press;
            cell.Dragged += DragOff;
        }
        ray.Started += () => MG_pulseClickedButton(_lazerGun.Children[0], 0.1f, 0.2f, true);
        // An unsolved beam arrives again and again, even at the target when the solution is shown,
        // so only a solved one may celebrate.
        ray.Arrived += () =>
        {
            if (!_isSolved)
                return;
            _isHome.On = true;
            _isHome.ScaleTo(1, 0.25f).From(new Vector2(1.5f)).Ease(Ease.OutBack);
            _ufo.Children[0].PunchScale(0.4f, 0.5f, 1, 0);
            _ufo.Children[0].Hop();
            _lightBurst.AnimateParticleFX(_ufo, 0.25f, 0.3f, 120, true);
        };
    }

    protected override void MG_initGame()
    {
        (MgCorrectAnswerDelay, MgWrongAnswerDelay) = (2, 1.2f);
        MG_defaultAnimationForCorrectAnswer = false;
        // The number of mirrors comes from the config, so old buttons are removed before new ones
        // are made.
        foreach (var button in _userButtons)
            button.Node.Destroy();
        _userButtons.Clear();
        const float gap = 34;
        var size = _userButtonsContainer.Box.Size;
        // The buttons share the width left by the gaps, up to 340 each, and the row is centred. In
        // a tray 1000 wide, two buttons would get 483 each, are cut to 340, and start at (1000 -
        // 680 - 34) / 2 = 143.
        var width = MathF.Min((size.X - gap * (_gameConfig.numUserMirrors - 1)) / _gameConfig.numUserMirrors, 340);
        var left = (size.X - width * _gameConfig.numUserMirrors - gap * (_gameConfig.numUserMirrors - 1)) / 2;
        for (var i = 0; i < _gameConfig.numUserMirrors; i++)
            AddButton(MirrorButton.New(_userButtonsContainer, $"button_{i}", left + i * (width + gap), width, size.Y));
    }

    private void AddButton(MirrorButton button)
    {
        _userButtons.Add(button);
        var drag = button.Drag;
        drag.Places.AddRange(_laserCells.Select(cell => cell.Node));
        drag.MayHold = () => MG_playing && MG_waitForAnswer && (_selectedButton == null || _selectedButton == button);
        // Walls, rim cells and cells with a mirror are refused. The pattern also gives false while
        // a cell has no MapCell yet.
        drag.IsFree = place => CellOf(place).MapCell is { type: CellType.Floor } && button.Lift >= MinLift;
        drag.Hovers += place =>
        {
            // Goes over all cells, so the mark on the cell left behind is removed in the same
            // pass.
            foreach (var cell in _laserCells)
                cell.isSelected = cell.Node == place;
        };
        drag.Held += held =>
        {
            if (held)
                Pick(button);
            else
                button.Resize(inTray: true);
        };
        drag.Accepts = place => Drop(button);
        drag.Landed += place => Stand(button, CellOf(place));
        drag.Tapped += () => { };
    }

    private static LaserCell CellOf(Node place) => place.Get<LaserCell>()!;

    protected override async Task PreloadAssetsRoutine()
    {
        // Load all pictures at the same time. Those of an opponent may be slow, and players cannot leave before the round starts.
        var loadingGun = GameItems.LoadOne(_assetManager, _lazerGun.Children[0], _gameConfig.laserInfo, LaserColor.Guns[0]);
        // Switched off because the loaded brick is only a pattern; MG_prepareQuestion clones it
        // into the wall cells.
        var bricks = new Node("Bricks", Node) { On = false };
        var loadingBrick = GameItems.LoadOne(_assetManager, bricks, _gameConfig.brickInfo, SmallBricks.Keys[0]);
        _targetItems = await GameItems.Load(
            _assetManager,
            Ground.Node,
            _gameConfig.backgroundInfo,
            _gameConfig.targetCollectionInfo,
            atLeast: 1,
            LaserFruits.Collection
        );
        // The beam takes its colour from the loaded gun, or gold if the gun has no LaserColor. The
        // gun is awaited only here, so that it loads alongside the brick and the targets.
        _laserColor = (await loadingGun).Node.Get<LaserColor>()?.AssignedLaserColor ?? Look.Gold;
        _brickItem = (await loadingBrick).Node;
    }

    protected override void MG_prepareQuestion(int i)
    {
        _isSolved = _isHome.On = false;
        _selectedButton = null;
        Map = new(GridSize, _gameConfig.totalMirrors, _gameConfig.numUserMirrors, MG_Random);
        foreach (var (cell, shown) in Map.cellList.Zip(_laserCells))
        {
            shown.Show(cell);
            // Goes over a copy of the list, since destroying bricks changes the children.
            foreach (var brick in shown.BrickParent.Children.ToList())
                brick.Destroy();
            if (cell.type == CellType.Wall)
            {
                _brickItem.Clone(shown.BrickParent);
                // The bricks appear from the upper left corner on.
                var after = (cell.x + GridSize - cell.y) * 0.03f;
                shown.BrickParent.ScaleTo(1, 0.2f).From(default).Ease(Ease.OutBack).Delay(after);
            }
            if (cell.type == CellType.LazerGun)
                _lazerGun.Position = PlaceOf(cell);
            if (cell.type != CellType.Ufo)
                continue;
            _ufo.Position = PlaceOf(cell);
            // Draws from the same random source as the board, after it. A draw placed before the
            // board would change the board for a given seed.
            _ = _targetItems.Show(_ufo.Children[0], MG_Random.Range(0, _targetItems.Count), card: false);
        }
        foreach (var thing in (ReadOnlySpan<Node>)[_ufo, .. _userButtons.Select(button => button.Node)])
            thing.PunchScale(0.05f, 0.3f, 1, 0);
        foreach (var button in _userButtons)
            button.Refresh();
        // Comes last, because it reads the new places of gun and target and the cells that Show
        // has reset.
        RunLaser();
    }

    private static Vector2 PlaceOf(MapCell cell) => PlaceOf(cell.x, cell.y);

    internal static Vector2 PlaceOf(int x, int y, float toRim = ToRim)
    {
        return new(Along(x), Along(y));

        // Column 1 gives (1 - 3) * 112 = -224. Column 0 would give -336 and is pulled in to -302,
        // as the rim is narrower than a cell.
        float Along(int i) => Math.Clamp((i - GridSize / 2) * Cell, -toRim, toRim);
    }

    private static Vector2 VectorOf(Direction direction) =>
        direction switch
        {
            Direction.Xinc => Vector2.UnitX,
            Direction.Yinc => Vector2.UnitY,
            Direction.Xdec => -Vector2.UnitX,
            _ => -Vector2.UnitY,
        };

    /// <summary>Shows the light with the current mirrors.</summary>
    /// <returns>True if the light reaches the target over the required number of mirrors.</returns>
    internal bool RunLaser()
    {
        // Tracing uses the cell types in Map and the turns in _laserCells, so both must be up to
        // date before the call.
        var trace = new LightTrace(Map, cell => _laserCells[cell.i].MirrorIsTurned);
        // Darkens all mirrors first; the loop below lights those that the beam meets.
        foreach (var cell in _laserCells)
            cell.Refresh(null);
        // Starts at the edge of the gun's socket, 47 from its middle.
        List<Vector2> points = [_lazerGun.Position + VectorOf(trace.Start) * Socket / 2];
        var (end, on) = (_lazerGun.Position, trace.Start);
        foreach (var step in trace.Steps)
        {
            (end, on) = (PlaceOf(step.Cell), step.Out);
            _laserCells[step.Cell.i].Refresh(step);
            // Only bends become points; cells crossed straight on merely move the end forward.
            if (step.IsReflected)
                points.Add(end);
        }
        // The beam stops at the near edge of the target's socket, or else half a cell (56) past
        // the last crossed cell, at the face of the wall or rim. If the gun is blocked at once,
        // the start is repeated and the beam has no length.
        points.Add(
            trace.ReachesTarget ? _ufo.Position - VectorOf(on) * Socket / 2
            : trace.Steps.Count == 0 ? points[0]
            : end + VectorOf(on) * Cell / 2
        );
        _lazerGun.Children[0].Angle = (int)trace.Start * 90;
        ray.Show([.. points], _isSolved ? _laserColor : _laserColor.WithAlpha(0.8f), once: _isSolved);
        // Reaching the target over fewer mirrors than required does not count, so a shortcut
        // leaves the board unsolved.
        return trace.ReachesTarget && trace.Reflections == _gameConfig.totalMirrors;
    }

    /// <summary>
    /// Clearing MG_waitForAnswer also closes the board, since IsOpen and MayHold test it. As an
    /// unsolved board sets it to true, call this only while the question is still open.
    /// </summary>
    private void Judge() => MG_waitForAnswer = !RunLaser();

    // ---- moving mirrors

    private bool IsOpen => MG_playing && MG_waitForAnswer && _selectedButton == null;

    private void Press(LaserCell cell)
    {
        if (!IsOpen)
            return;
        if (LightTrace.IsMirror(cell.MapCell.type))
        {
            _soundManager.PlaySound(MiniGameSoundId.Bubble);
            cell.Turn();
            Judge();
        }
        else if (cell.MapCell is { type: CellType.Floor })
        {
            // Prefers the selected mirror if it is still in the tray, otherwise takes the first
            // one there. With all mirrors on the board, the press does nothing.
            var button =
                _userButtons.Find(button => button is { IsSelected: true, IsOnLaserGrid: false })
                ?? _userButtons.Find(button => !button.IsOnLaserGrid);
            button?.Drag.PutOn(cell.Node, Flight);
        }
    }

    /// <summary>Returns a mirror to the tray when it is dragged off its cell.</summary>
    private void DragOff(LaserCell cell)
    {
        // Mirrors that belong to the board have no button, so they can be turned but not dragged
        // away.
        if (!IsOpen || cell.UserMirrorButton is not { } button)
            return;
        _soundManager.PlaySound(MiniGameSoundId.Shfff);
        if (button.TakeOff() is { } from)
            button.Return(from);
        Judge();
    }

    /// <summary>Selects a mirror. If it is on the board already, the next cell moves it.</summary>
    private void Pick(MirrorButton button)
    {
        _soundManager.PlaySound(MiniGameSoundId.Shfff);
        foreach (var other in _userButtons)
            other.IsSelected = other == button;
        button.Resize(inTray: false);
        // Only a mirror taken from the board changes the light; one from the tray needs no new
        // judgement.
        if (button.TakeOff() != null)
            Judge();
    }

    private bool Drop(MirrorButton button)
    {
        // Blocks other moves until the mirror has landed and Stand clears it.
        _selectedButton = button;
        _soundManager.PlaySound(MiniGameSoundId.Shfff);
        button.Resize(inTray: false, onBoard: true);
        return true;
    }

    private void Stand(MirrorButton button, LaserCell cell)
    {
        _selectedButton = null;
        button.IsSelected = false;
        button.PutInto(cell);
        // The question may end while the mirror is in flight. It still lands, but judging it then
        // could set MG_waitForAnswer to true again.
        if (MG_playing && MG_waitForAnswer)
            Judge();
    }

    // ---- result

    protected override bool MG_processAnswer()
    {
        // Still draws the beam in the unsolved style, because _isSolved is assigned only after the
        // call; the second call below depends on that new value.
        _isSolved = RunLaser();
        if (!_isSolved)
        {
            ShowSolution();
            return false;
        }
        // Shows the light again, now as solved.
        RunLaser();
        _soundManager.PlaySound("lightBeam");
        return true;
    }

    /// <summary>Puts all mirrors into their right positions and shows the light.</summary>
    private void ShowSolution()
    {
        // All mirrors leave the board before any is placed, because one of them may stand in a
        // cell meant for another.
        foreach (var button in _userButtons)
            button.TakeOff();
        // Any button fits any missing mirror. Both lists have numUserMirrors entries, as Clamp
        // keeps that number within totalMirrors.
        foreach (var (cell, button) in Map.Missing.Zip(_userButtons))
        {
            button.PutInto(_laserCells[cell.i]);
            _laserCells[cell.i].ShowSolution();
        }
        MapCell[] path = [Find(CellType.LazerGun), .. Map.mirrors, Find(CellType.Ufo)];
        for (var i = 1; i < path.Length - 1; i++)
        {
            // Neighbours on the path share a row or column, so comparing x + y tells right or up
            // from left or down. Right then up gives equal values and a slash; right then down
            // gives different ones and a backslash.
            var isTurned = IsRightOrUp(path[i - 1], path[i]) != IsRightOrUp(path[i], path[i + 1]);
            // Turn only toggles, so a mirror that already stands right must be left alone.
            if (_laserCells[path[i].i].MirrorIsTurned != isTurned)
                _laserCells[path[i].i].Turn();
        }
        // _isSolved is still false, so the solution is shown with the paler beam that runs
        // repeatedly.
        RunLaser();

        MapCell Find(CellType type) => Map.cellList.First(cell => cell.type == type);

        // A slash turns the light from right to up and from left to down.
        static bool IsRightOrUp(MapCell from, MapCell to) => to.x + to.y > from.x + from.y;
    }

    protected override void MG_hurry(bool late) => _ufo.Rock(late);
}
