using System.Numerics;

namespace Velmora;

/// <summary>
/// A live preview of a game with the chosen options: the game's own board, without input and sound. Every game with options has one
/// automatically. For another preview, a game marks a template with the preview's key.
/// </summary>
public sealed class GamePreview : ConfigurableMinigameAsset, IMiniGameHost
{
    /// <summary>Margins around the board in its own units. The upper one leaves space for the awning.</summary>
    private const float Above = 125,
        Below = 40,
        BelowLast = 22,
        Beside = 40;

    /// <summary>Minimum scale of the board, unless all of it is shown.</summary>
    private const float MinScale = 0.6f;

    private static readonly Vector2 Screen = new(Look.Width, Look.Height);

    [Inject]
    private readonly Scope _scope = null!;

    /// <summary>Seconds for which a question is shown, in games that continue automatically.</summary>
    private const double QuestionTime = 1.6;

    private const string UpperPart = "Upper part";

    private string _controller = "";
    private string? _options;
    private Scope? _quiet;
    private double _answerAt;
    private IMiniGameController? _game,
        _next;

    /// <summary>The game with its original options.</summary>
    public MinigameDetails? Details { get; set; }

    /// <summary>True shows the whole board; false shows only its upper part, but larger.</summary>
    public bool ShowsAll { get; set; }

    /// <summary>The game that is visible now; null until the first one is loaded.</summary>
    public IMiniGameController? Game => _game;

    internal static Node Build(MinigameAssetLocation game)
    {
        var node = new Node("Preview");
        node.Add<Mask>();
        var group = node.Add<OpacityGroup>();
        (group.Interactable, group.BlocksHits) = (false, false);
        node.Add<GamePreview>()._controller = game.controller;
        return node;
    }

    /// <summary>Restarts the game with these options. The old one stays visible until the new one is loaded.</summary>
    public override Task Setup(string? configJson)
    {
        _options = configJson ?? "";
        if (ActiveAndEnabled)
            Begin();
        return Task.CompletedTask;
    }

    // The game stops when its screen is hidden, so restart it.
    protected override void OnShow()
    {
        if (_options != null)
            Begin();
    }

    private void Begin()
    {
        Drop(ref _next);
        _quiet ??= Quiet();
        var place = new Node("Board", Node) { Index = 0 };
        place.Box.Pin(0.5f, 0.5f).Size = Screen;
        if (_quiet.Instantiate(_controller, place)?.Get<IMiniGameController>() is not { } game)
        {
            place.Destroy();
            return;
        }
        _next = game;
        if (game is IPreviewed previewed)
            previewed.IsPreview = true;
        // A tutorial round has the same puzzle every time and doesn't end.
        var round = new GameRound
        {
            minigameDetails = Details,
            modConfigJSON = _options,
            mode = MiniGameModes.Tutorial,
        };
        game.InitController(this, round, place.Add<GridTimer>());
        SetApart(game.Node);
        FitBoards();
        game.PreloadAssets();
        _next?.Run();
        ShowWhenLoaded();
    }

    /// <summary>
    /// Services for the preview: without sound, and with random numbers of their own, so that the next real round is not changed.
    /// </summary>
    private Scope Quiet()
    {
        var quiet = new Scope(
            _scope,
            bindings =>
            {
                bindings.Single<Silence>();
                bindings.Single<VelmoraRandom>();
                bindings.Single<CardCollectionManager>();
            }
        );
        UntilDestroyed.Add(quiet);
        return quiet;
    }

    protected override void OnLate()
    {
        Idle.Lives();
        ShowWhenLoaded();
        if (_game is IPlaysOn game && App.Clock.Time >= _answerAt)
            game.PlayOn();
    }

    private void ShowWhenLoaded()
    {
        if (_next is not { MG_waitForPreload: false })
            return;
        Drop(ref _game);
        (_game, _next) = (_next, null);
        // Only now all games know their number of cells.
        FitBoards();
    }

    private static void Drop(ref IMiniGameController? game)
    {
        game?.MG_abort();
        game?.Node.Parent!.Destroy();
        game = null;
    }

    // ---- the board in small

    protected override void OnResize() => FitBoards();

    /// <summary>
    /// Moves everything above the second side of the board into a part of its own, so that it can be shown beside the second side.
    /// </summary>
    private static void SetApart(Node board)
    {
        if (SecondSide(board) is not { } second)
            return;
        var edge = AreaOn(board, second).Top;
        var parts = board.Children.Where(part => AreaOn(board, part).Y >= edge).ToList();
        var upper = board.Fill(UpperPart);
        // Drawn on top: parts that move from there to the other side must not disappear behind it.
        upper.Index = parts.Max(part => part.Index);
        foreach (var part in parts)
            part.SetParent(upper, Keep.Local);
    }

    /// <summary>
    /// Scales the board to the preview. It begins below the awning and may be cut off at the lower edge. Its background also fills the
    /// space at the sides.
    /// </summary>
    private void FitBoards()
    {
        foreach (var game in new[] { _game, _next })
        {
            if (game is not { Node: { Parent: { } place } board })
                continue;
            // Hide the picture in the background: only small parts of it would be visible.
            foreach (var fair in board.FindChildren<FarLights>(true))
                fair.Node.Parent!.On = false;
            var room = Node.Box.CurrentSize;
            var top = game.MG_numberOfQuestions > 0 ? GameBoard.Top : GameBoard.TopWithoutBulbs;
            var all = MathF.Min(room.X / Look.Width, room.Y / (GameBoard.Bottom - top + Above + Below));
            var ends = board.FindChildren<PreviewEnd>(true);
            if (ends is [{ Begins: true, Node: var part }, ..])
                top = Look.Height / 2 - AreaOn(place, part).Top;
            var scale =
                ends is [{ Shrinks: false, Node: var last }, ..] ? (room.Y - Above * all) / (EndOf(last, place) - top + BelowLast)
                : ShowsAll ? all
                : MathF.Max(all, MinScale);
            foreach (var end in ends.Where(end => end.Shrinks))
            {
                EndAt(top + (room.Y - Above * all) / scale - BelowLast, end.Node, place);
                if (end.Node.Get<MG_GridSizer>()?.LieDown() == true)
                    Widen(end.Node, place, room.X / scale - 2 * Beside);
            }
            // From the middle of the screen to the point of the board that is in the middle of the preview.
            var middle = new Vector2(0, Look.Height / 2 - top + (Above * all - room.Y / 2) / scale);
            if (board.Find(UpperPart) is { } upper)
                (scale, middle) = PutBeside(upper, board, room, Above * all);
            place.Scale = new Vector2(scale);
            place.Box.Place = -middle * scale;
            // Hide spectators whose chin is cut off. If only the chin is visible, it looks as if they were looking over the edge.
            foreach (var onlooker in board.FindChildren<Spectator>(true).Where(onlooker => ChinOn(Node, onlooker.Node) < -room.Y / 2))
                onlooker.Node.On = false;
            if (board.FindChild<BoardGround>(true) is not { Node: var ground })
                continue;
            // Limit the background to the visible area: it is repainted for each choice, and most of a whole board would be hidden.
            var less = (Screen - room) / 2;
            (ground.Box.InsetMin, ground.Box.InsetMax) = (middle + less, middle - less);
            ground.Scale = new Vector2(1 / scale);
        }
    }

    private static Node? SecondSide(Node board) =>
        board.FindChildren<PreviewSide>(true).Select(side => side.Node).MinBy(side => AreaOn(board, side).Top);

    /// <summary>Shows both sides next to each other, as large as the space below the awning allows.</summary>
    private static (float Scale, Vector2 Middle) PutBeside(Node upper, Node board, Vector2 room, float awning)
    {
        var beside = upper.FindChild<PreviewSide>(true)!;
        // Beside the other one, the first side may end lower.
        var other = board.FindChildren<PreviewSide>(true).First(side => side != beside);
        var (first, second) = (AreaOn(upper, beside.Node), AreaOn(board, other.Node));
        var size = new Vector2(first.Width + Beside + second.Width, MathF.Max(first.Height, second.Height));
        var scale = MathF.Min(room.X / (size.X + 2 * Beside), (room.Y - awning) / (size.Y + 2 * BelowLast));
        var shift = new Vector2(second.X - Beside - first.Right, second.Center.Y - first.Center.Y);
        (upper.Box.InsetMin, upper.Box.InsetMax) = (shift, shift);
        return (scale, new(second.Right - size.X / 2, second.Center.Y + awning / 2 / scale));
    }

    /// <summary>The part's bounding box on the board, including its rotation.</summary>
    private static Area AreaOn(Node board, Node part)
    {
        var (middle, size) = (board.ToLocal(part.ToWorld(part.Box.Area.Center)), part.Box.Area.Size);
        var (sin, cos) = MathF.SinCos(float.DegreesToRadians(part.Angle));
        (sin, cos) = (MathF.Abs(sin), MathF.Abs(cos));
        size = new(size.X * cos + size.Y * sin, size.X * sin + size.Y * cos);
        return new(middle.X - size.X / 2, middle.Y - size.Y / 2, size.X, size.Y);
    }

    private static float ChinOn(Node preview, Node face) =>
        preview.ToLocal(face.ToWorld(face.Box.Area.Min + new Vector2(0, face.Box.Area.Height / 5))).Y;

    /// <summary>The lower edge of a part, measured from the upper edge of the screen.</summary>
    private static float EndOf(Node part, Node place) => Look.Height / 2 - AreaOn(place, part).Y;

    /// <summary>Gives a part this width, centred on the board.</summary>
    private static void Widen(Node part, Node place, float width)
    {
        var area = AreaOn(place, part);
        part.Box.InsetMin -= new Vector2(area.X + width / 2, 0);
        part.Box.InsetMax += new Vector2(width / 2 - area.Right, 0);
    }

    /// <summary>Moves the lower edge of a part to this distance from the upper edge of the screen.</summary>
    private static void EndAt(float y, Node part, Node place) => part.Box.InsetMin -= new Vector2(0, y - EndOf(part, place));

    // ---- the host of a round that nobody plays

    bool IMiniGameHost.AllowLoseFocus => true;
    PointsDisplayManager? IMiniGameHost.PointsManager => null;

    void IMiniGameHost.StartQuestion(int questionNum) => _answerAt = App.Clock.Time + QuestionTime;

    void IMiniGameHost.CompleteQuestion(int questionNum, bool isCorrect, bool timeExpired) { }

    void IMiniGameHost.Buzz() { }

    void IMiniGameHost.AnimateCorrectAnswer() { }

    void IMiniGameHost.AnimateScoreChanged() { }

    void IMiniGameHost.AnimateAnswerPointers(IReadOnlyList<Node> positions, bool correctlyAnswered, float size, bool withDelay) { }

    void IMiniGameHost.HideAnswerPointers() { }

    void IMiniGameHost.RoundComplete(bool complete)
    {
        if (_game is IPlaysOn)
            Begin();
    }

    /// <summary>Keeps the old preview.</summary>
    void IMiniGameHost.RoundFailed() => Drop(ref _next);

    private sealed class Silence : IMiniGameSoundManager
    {
        public void PlaySound(MiniGameSoundId soundId, float pitch = 1) { }

        public Voice? PlaySound(string? soundClip, float pitch = 1, bool loop = false) => null;

        public Voice? PlaySound(ModSound? modSound, float pitch = 1, bool loop = false) => null;

        public void StopSound(string? soundClip, bool immediate) { }

        public void StopSound(ModSound? modSound, bool immediate) { }

        public bool IsPlayingSound(ModSound? modSound) => false;
    }
}
