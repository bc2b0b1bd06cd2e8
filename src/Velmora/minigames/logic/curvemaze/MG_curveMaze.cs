/*
 * Runs a question game in which the player turns tiles until the lane ends in the goal's burrow.
 * Maze holds the state of the tiles and the TruchetTile nodes show it, so both must be flipped
 * together. MG_prepareQuestion makes a new maze and places the figures; after that each accepted
 * touch goes through ClickOnTile to the coroutine DrawPath. This one draws the lane, and if it
 * ends in a burrow, sets success and lets the hero or an enemy run. MG_processAnswer clears
 * questionRunning, which stops the coroutine, and returns success.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Turn the tiles until the lane leads the mouse to the cheese and not to a cat.</summary>
public sealed class MG_curveMaze : MiniGameController<MG_curveMaze.CurveMazeConfig>, IPreviewed
{
    private const float StepTime = 0.05f,
        NewTileTime = 0.1f,
        Running = 0.42f,
        Beside = 270;
    /// <summary>
    /// Tied to the four burrows of the template: 9 columns would have five ends, and a path to the
    /// last would index past the array.
    /// </summary>
    private const int MaxTiles = 7;

    public interface IModData : IBackgroundModData, IGameOptions
    {
        /// <summary>Pictures of the hero, the goal and the enemies.</summary>
        ConfigurableMinigameAssetInfo[] themeIcons { get; set; }
        Rgba tileColor { get; set; }
    }

    public sealed class CurveMazeConfig : QuestionGameConfig, IModData
    {
        /// <summary>
        /// The order is that of themeIcons and of the option tabs. All enemies share the last
        /// entry.
        /// </summary>
        internal static readonly string[] Roles = ["CM_mouse", "CM_mouse_goal", "CM_mouse_enemy"];

        public ConfigurableMinigameAssetInfo[] themeIcons { get; set; } =
        [.. Roles.Select(key => new ConfigurableMinigameAssetInfo { key = key })];
        public Gradient gradient { get; set; } = new("#FF974C", "#FFD646");
        public Rgba tileColor { get; set; } = "#A891FF";
        public Rgba pathColor = Rgba.White;
        public int columns = 5;
        public int rows = 5;

        public override void Clamp()
        {
            questions = Math.Max(questions, 1);
            base.Clamp();
            (columns, rows) = (Odd(columns), Odd(rows));
            // Cuts or fills the list to one picture per role, even if it is null. A missing entry
            // gets the key of its role.
            themeIcons = [.. Roles.Select((key, i) => themeIcons?.ElementAtOrDefault(i) ?? new() { key = key })];
        }

        /// <summary>
        /// Limits the number to 3 to 7 and raises even ones, as the maze needs odd sides: 4 / 2 * 2
        /// + 1 = 5, while 5 stays 5.
        /// </summary>
        private static int Odd(int tiles) => Math.Clamp(tiles, 3, MaxTiles) / 2 * 2 + 1;
    }

    internal ParticlesBurst particlesBurst = null!;

    /// <summary>The field, and the layer above it for the hero, the goal and the enemies. Both have the same middle.</summary>
    internal Node tilesGrid = null!,
        cast = null!;

    /// <summary>Layer of the burrows and the entrance, and the plate below everything.</summary>
    internal Node lower = null!,
        plate = null!;

    /// <summary>Nodes of the hero, the goal and the enemies, in this order.</summary>
    internal Node[] themeIconTFs = [];

    /// <summary>The burrows, and the part of the lane above the field.</summary>
    internal Burrow[] burrows = [];
    internal Node wayIn = null!;

    /// <summary>
    /// The index is the tile's number in Maze.
    /// </summary>
    private readonly List<TruchetTile> tiles = [];
    /// <summary>
    /// Points where the current path crosses tile edges, from the entrance on. DrawPath fills the
    /// list and the running figure follows it.
    /// </summary>
    private readonly List<Vector2> pathPositions = [];
    /// <summary>
    /// The goal or enemy in each burrow, by the burrow's number.
    /// </summary>
    private readonly List<Node> _waiting = [];
    private Rgba _arcColor;
    /// <summary>
    /// Number of the current drawing. Each tile keeps the number of the last drawing that crossed
    /// it.
    /// </summary>
    private int passIndex;
    private bool success,
        questionRunning,
        isDrawingPath;

    public override string MgKey => "curvemaze";

    internal CurveMaze Maze { get; private set; } = null!;
    internal IReadOnlyList<TruchetTile> Tiles => tiles;
    internal bool IsDrawingPath => isDrawingPath;

    private Node Hero => themeIconTFs[0];
    private Node Goal => themeIconTFs[1];
    /// <summary>
    /// The larger count decides, so that the square tiles fit both ways. Only the width is read,
    /// because FitField changes the height.
    /// </summary>
    private float Side => tilesGrid.Box.Size.X / Math.Max(_gameConfig.columns, Rows);

    /// <summary>A preview has few rows, so that the tiles are larger.</summary>
    private int Rows => IsPreview ? 3 : _gameConfig.rows;

    public bool IsPreview { private get; set; }

    protected override void MG_initGame()
    {
        MG_tutorialText = "Help the Mouse\nfind the Cheese!";
        MG_defaultAnimationForCorrectAnswer = false;
        (MgCorrectAnswerDelay, MgWrongAnswerDelay) = (1, 1.2f);
        _arcColor = LaneColor(_gameConfig);
        passIndex = 0;
        foreach (var tile in tiles)
            tile.Node.Destroy();
        tiles.Clear();
        FitField();
        for (var i = 0; i < _gameConfig.columns * Rows; i++)
        {
            var tile = TruchetTile.New(tilesGrid, $"Tile {i}", Side, _gameConfig.tileColor);
            tile.Node.Position = PlaceOf(i);
            // The handler needs its own copy: the loop variable is shared, and every tile would
            // report the final count.
            var number = i;
            tile.NotifyOnPointerDown(() => Touch(number));
            tiles.Add(tile);
        }
    }

    /// <summary>Keeps the hero and the burrows close to the field for any number of rows. The middle of the field stays.</summary>
    private void FitField()
    {
        // Height that the rows leave free. With 5 columns and 3 rows, tiles are 650 / 5 = 130
        // wide, so 650 - 390 = 260 is free and 130 goes from each end. A repeated call finds 0
        // left.
        var less = tilesGrid.Box.Height - Rows * Side;
        foreach (var node in new[] { tilesGrid, cast, lower, plate })
        {
            node.Box.InsetMin += new Vector2(0, less / 2);
            node.Box.InsetMax -= new Vector2(0, less / 2);
        }
        foreach (var burrow in burrows)
            burrow.Node.Position += new Vector2(0, less / 2);
    }

    /// <summary>Colour of the lane: the one of the background, or another if that is hard to see on the tiles.</summary>
    internal static Rgba LaneColor(CurveMazeConfig config)
    {
        // Two colours give their middle, more give the second, and fewer give gold.
        var color = config.gradient.Colours switch
        {
            [var first, var second] => Rgba.Lerp(first.Colour, second.Colour, 0.5f),
            [_, var second, ..] => second.Colour,
            _ => Look.Gold,
        };
        if (Difference(color) >= 1)
            return color;
        // The colour was too close to that of the tiles, so the fallback further away from it
        // wins.
        return Difference(Look.Ink) > Difference(Look.Gold) ? Look.Ink : Look.Gold;

        float Difference(Rgba lane)
        {
            var tile = config.tileColor;
            return MathF.Abs(lane.R - tile.R) + MathF.Abs(lane.G - tile.G) + MathF.Abs(lane.B - tile.B);
        }
    }

    /// <summary>
    /// Counts from the middle of the field, with rows going up. In a field of 5 by 5, tile 0 is at
    /// (-2, -2) sides and tile 12 at (0, 0).
    /// </summary>
    private Vector2 PlaceOf(int tile) =>
        new Vector2(tile % _gameConfig.columns - (_gameConfig.columns - 1) / 2f, tile / _gameConfig.columns - (Rows - 1) / 2f) * Side;

    protected override Task PreloadAssetsRoutine() =>
        Task.WhenAll(
            themeIconTFs.Select(
                (place, i) =>
                {
                    // Places 0 and 1 are hero and goal; from 2 on, each place gets the enemy's
                    // picture.
                    var role = Math.Min(i, CurveMazeConfig.Roles.Length - 1);
                    return GameItems.LoadOne(_assetManager, place, _gameConfig.themeIcons[role], CurveMazeConfig.Roles[role]);
                }
            )
        );

    protected override void MG_prepareQuestion(int i)
    {
        // The question number picks the goal's burrow, so with three burrows the goal goes 0, 1,
        // 2, 0.
        Maze = new(_gameConfig.columns, Rows, i, MG_Random);
        (questionRunning, success) = (true, false);
        for (var k = 0; k < tiles.Count; k++)
        {
            tiles[k].flip(Maze.IsFlipped(k), animated: false);
            // The last tile, at the upper right, starts almost at once, and tile 0 waits the full
            // 0.33 seconds.
            tiles[k].Node.ScaleTo(1, 0.3f).From(Vector2.Zero).Ease(Ease.OutCubic).Delay((1 - (float)k / tiles.Count) * 0.33f);
        }

        var start = PlaceOf(Maze.Start).X;
        foreach (var icon in themeIconTFs)
            Rest(icon);
        // Must follow Rest, which puts the hero back to the middle column.
        Hero.Position = new(start, Hero.Position.Y);
        wayIn.Position = new(start, wayIn.Position.Y);
        wayIn.ScaleTo(1, 0.2f).From(new(1, 0)).Delay(0.5f);
        // The points appear beside the hero, on the side towards the middle.
        _scoreBubbleTarget!.Position = new(start + (start > 0 ? -Beside : Beside), _scoreBubbleTarget.Position.Y);
        var enemies = themeIconTFs[2..];
        _waiting.Clear();
        for (var dot = 0; dot < burrows.Length; dot++)
        {
            burrows[dot].Node.On = dot < Maze.Dots;
            if (dot >= Maze.Dots)
                continue;
            burrows[dot].Close();
            burrows[dot].Node.Position = new(PlaceOf(2 * dot).X, burrows[dot].Node.Position.Y);
            // Enemies right of the goal move up by one number. With the goal in burrow 1, burrow 0
            // gets enemy 0 and burrow 2 gets enemy 1.
            _waiting.Add(dot == Maze.GoalDot ? Goal : enemies[dot < Maze.GoalDot ? dot : dot - 1]);
            _waiting[dot].Position = burrows[dot].Node.Position + new Vector2(0, Burrow.Floor);
        }
        for (var slot = 0; slot < themeIconTFs.Length; slot++)
        {
            var icon = themeIconTFs[slot];
            // Narrow mazes have fewer burrows, so enemies without one are hidden.
            icon.On = icon == Hero || _waiting.Contains(icon);
            icon.ScaleTo(1, 0.3f).From(Vector2.Zero).Ease(Ease.OutBack).Delay(0.5f + 0.5f * slot / themeIconTFs.Length);
        }
        ClickOnTile(null);
    }

    /// <summary>Resets the position and the mood of a figure.</summary>
    private void Rest(Node icon)
    {
        // A tween still running from the last question would overwrite the values set below.
        Tweens.KillAll(icon);
        icon.Angle = 0;
        if (icon == Hero)
            icon.Position = new(0, (tilesGrid.Box.Size.Y + icon.Box.Size.Y) / 2);
        SetMood(icon, excited: false);
    }

    /// <summary>Makes the hero happy or an enemy awake.</summary>
    private void SetMood(Node icon, bool excited)
    {
        // A picture without such a child keeps its look.
        if (icon == Hero && icon.FindChild<Cheerful>(true) is { } hero)
            hero.Happy = excited;
        if (icon != Hero && icon != Goal && icon.FindChild<Sleeper>(true) is { } enemy)
            enemy.Awake = excited;
    }

    private void Touch(int tile)
    {
        // A second drawing would change pathPositions and passIndex while the first still uses
        // them.
        if (isDrawingPath || !MG_waitForAnswer || !MG_playing)
            return;
        _soundManager.PlaySound(MiniGameSoundId.Bubble);
        ClickOnTile(tile);
    }

    /// <summary>Turns the tile, if one is given, and draws the path again.</summary>
    private void ClickOnTile(int? turned)
    {
        if (turned is { } number)
        {
            Maze.Flip(number);
            tiles[number].flip(Maze.IsFlipped(number), animated: true);
            // Set from the maze at once, before the lane is drawn to its end.
            MG_isAnswered = Maze.Trace().Dot == Maze.GoalDot;
        }
        foreach (var tile in tiles)
            tile.Paint(_arcColor, lit: false);
        Run(DrawPath());
    }

    private IEnumerator<Wait> DrawPath()
    {
        isDrawingPath = true;
        passIndex++;
        pathPositions.Clear();
        var path = Maze.Trace();
        for (var i = 0; i < path.Steps.Count; i++)
        {
            var (number, isTopArc) = path.Steps[i];
            var tile = tiles[number];
            tile.Paint(isTopArc, _gameConfig.pathColor);
            // The last tile before a burrow has no next tile; its exit point is added after the
            // loop.
            if (path.Dot != null && i + 1 == path.Steps.Count)
                break;
            // Only tiles that the previous drawing did not cross cause a pause, so the unchanged
            // start of the lane appears at once. In drawing 5, a tile marked 4 or 5 is passed
            // without waiting.
            if (tile.pass < passIndex - 1)
            {
                _soundManager.PlaySound(MiniGameSoundId.Bubble, 1 + pathPositions.Count / Rows);
                yield return Wait.Seconds(NewTileTime);
            }
            tile.pass = passIndex;
            // The question may have ended during the wait.
            if (!questionRunning)
                break;
            // The middle between two neighbours is the middle of their common edge, where the arcs
            // meet.
            if (i + 1 < path.Steps.Count)
                pathPositions.Add((PlaceOf(number) + PlaceOf(path.Steps[i + 1].Tile)) / 2);
        }
        if (path.Dot is not { } dot || !questionRunning)
        {
            // Only an end without a burrow unlocks the tiles. Otherwise they stay locked while the
            // figure runs.
            isDrawingPath = false;
            yield break;
        }
        // The path leaves through the lower edge of the tile.
        pathPositions.Add(PlaceOf(path.Steps[^1].Tile) - new Vector2(0, Side / 2));
        burrows[dot].Open(_gameConfig.pathColor, lit: dot == Maze.GoalDot);
        success = dot == Maze.GoalDot;
        using var run = success ? RunToGoal() : RunToHero(_waiting[dot]);
        // Stepping the run by hand lets it stop as soon as the question ends.
        while (questionRunning && run.MoveNext())
            yield return run.Current;
        // Ignore taps until the next question.
        if (questionRunning)
            MG_waitForAnswer = false;
    }

    private IEnumerator<Wait> RunToGoal()
    {
        SetMood(Hero, excited: true);
        // Shrinks the hero to fit the lane: 264 * 0.42 is about 111.
        Hero.ScaleTo(Running, 0.15f);
        for (var k = 0; k < pathPositions.Count; k++)
        {
            if (k % 2 == 0)
                _soundManager.PlaySound(MiniGameSoundId.Shfff, 1 + 0.5f * k / Rows);
            // The move takes half of the wait below, so each hop ends before the next begins.
            Hero.MoveTo(pathPositions[k], StepTime).Ease(Ease.Linear);
            yield return Wait.Seconds(2 * StepTime);
        }
        Hero.MoveTo(Between(pathPositions, last: true, Goal), StepTime);
        particlesBurst.AnimateParticleFX(Goal, 0, 0.3f, 80, true);
    }

    private IEnumerator<Wait> RunToHero(Node enemy)
    {
        SetMood(enemy, excited: true);
        // The points start at the entrance, so the enemy takes them backwards from its burrow.
        for (var k = pathPositions.Count - 1; k >= 0; k--)
        {
            var passed = pathPositions.Count - 1 - k;
            if (passed % 2 == 0)
                _soundManager.PlaySound("shfff", 1 + 0.5f * passed / Rows);
            enemy.MoveTo(pathPositions[k], StepTime).Ease(Ease.Linear);
            yield return Wait.Seconds(2 * StepTime);
        }
        enemy.MoveTo(Between(pathPositions, last: false, Hero), StepTime);
        _soundManager.PlaySound("impact");
        MG_wrongAnswerShake(Hero, 20);
    }

    /// <summary>Point halfway between an end of the path and the figure there.</summary>
    private static Vector2 Between(List<Vector2> path, bool last, Node icon) =>
        path.Count == 0 ? icon.Position : (path[last ? ^1 : 0] + icon.Position) / 2;

    protected override bool MG_processAnswer()
    {
        questionRunning = false;
        // After a timeout without a result, show the solution.
        if (Maze.Trace().Dot == null)
            ShowSolution();
        return success;
    }

    /// <summary>Turns the tiles so that the lane leads to the goal.</summary>
    private void ShowSolution()
    {
        // The smallest set comes first, so the fewest tiles turn. If the search finds none, the
        // field stays as it is.
        if (Maze.TurnsToGoal().FirstOrDefault() is not { } turned)
            return;
        foreach (var number in turned)
        {
            Maze.Flip(number);
            tiles[number].flip(Maze.IsFlipped(number), animated: true);
        }
        foreach (var tile in tiles)
            tile.Paint(_arcColor, lit: false);
        foreach (var (number, isTopArc) in Maze.Trace().Steps)
            tiles[number].Paint(isTopArc, _gameConfig.pathColor);
        burrows[Maze.GoalDot].Open(_gameConfig.pathColor, lit: true);
    }

    protected override void MG_hurry(bool late) => Goal.Rock(late, 4, period: 1);

    protected override void MG_rest(bool timeIsUp)
    {
        // Also covers the highlighted path, as both arcs get the same faded colour.
        foreach (var tile in tiles)
            tile.Paint(Rgba.Lerp(_arcColor, _gameConfig.tileColor, 0.5f), lit: false);
    }
}
