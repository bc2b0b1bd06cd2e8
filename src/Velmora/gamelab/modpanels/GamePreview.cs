using System.Numerics;

namespace Velmora;

/// <summary>
/// A game in small, as the chosen options make it: its own board, alive, that nobody can touch or hear. Every game with options
/// has one without doing anything; one that needs another look marks a template with its preview's key.
/// </summary>
public sealed class GamePreview : ConfigurableMinigameAsset, IMiniGameHost
{
    /// <summary>Free around the board, in its units: an awning hangs over the upper edge.</summary>
    private const float Above = 125,
        Below = 40,
        BelowLast = 22,
        Beside = 40;

    /// <summary>Of the board's own size, unless all of it is shown.</summary>
    private const float MinScale = 0.6f;

    private static readonly Vector2 Screen = new(Look.Width, Look.Height);

    [Inject]
    private readonly Scope _scope = null!;

    /// <summary>So long each question of a game is shown that goes on by itself.</summary>
    private const double QuestionTime = 1.6;

    private const string UpperPart = "Upper part";

    private string _controller = "";
    private string? _options;
    private Scope? _quiet;
    private double _answerAt;
    private IMiniGameController? _game,
        _next;

    /// <summary>The game as it is before anybody changes it.</summary>
    public MinigameDetails? Details { get; set; }

    /// <summary>Not only its upper part, larger.</summary>
    public bool ShowsAll { get; set; }

    /// <summary>What is shown now.</summary>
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

    /// <summary>Begins the game anew with these options. The present one stays until everything is loaded.</summary>
    public override Task Setup(string? configJson)
    {
        _options = configJson ?? "";
        if (ActiveAndEnabled)
            Begin();
        return Task.CompletedTask;
    }

    // Whatever ran has stopped when its screen was hidden.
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
        // As in a tutorial: the same puzzle every time, and no end to it.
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

    /// <summary>All that games ask for, without a sound, and without changing what the next round deals.</summary>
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
        // Only now every game knows how many cells it has.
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

    /// <summary>What stands above the second of two sides becomes one part that can be moved.</summary>
    private static void SetApart(Node board)
    {
        if (SecondSide(board) is not { } second)
            return;
        var edge = AreaOn(board, second).Top;
        var parts = board.Children.Where(part => AreaOn(board, part).Y >= edge).ToList();
        var upper = board.Fill(UpperPart);
        // What comes from there lies on the other side, not under it.
        upper.Index = parts.Max(part => part.Index);
        foreach (var part in parts)
            part.SetParent(upper, Keep.Local);
    }

    /// <summary>It begins below the awning and runs out under the lower edge; its ground fills what is left at the sides.</summary>
    private void FitBoards()
    {
        foreach (var game in new[] { _game, _next })
        {
            if (game is not { Node: { Parent: { } place } board })
                continue;
            // Only scraps of the far fair would be seen.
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
            // From the middle of the screen to the point of the board that lies in the middle of the room.
            var middle = new Vector2(0, Look.Height / 2 - top + (Above * all - room.Y / 2) / scale);
            if (board.Find(UpperPart) is { } upper)
                (scale, middle) = PutBeside(upper, board, room, Above * all);
            place.Scale = new Vector2(scale);
            place.Box.Place = -middle * scale;
            // Half a face is worse than none; without its chin one looks over the edge.
            foreach (var onlooker in board.FindChildren<Spectator>(true).Where(onlooker => ChinOn(Node, onlooker.Node) < -room.Y / 2))
                onlooker.Node.On = false;
            if (board.FindChild<BoardGround>(true) is not { Node: var ground })
                continue;
            // As large as it is seen: a choice paints it anew, and most of a whole board's pixels would be for nothing.
            var less = (Screen - room) / 2;
            (ground.Box.InsetMin, ground.Box.InsetMax) = (middle + less, middle - less);
            ground.Scale = new Vector2(1 / scale);
        }
    }

    private static Node? SecondSide(Node board) =>
        board.FindChildren<PreviewSide>(true).Select(side => side.Node).MinBy(side => AreaOn(board, side).Top);

    /// <summary>Both sides fill the room below the awning.</summary>
    private static (float Scale, Vector2 Middle) PutBeside(Node upper, Node board, Vector2 room, float awning)
    {
        var beside = upper.FindChild<PreviewSide>(true)!;
        // Moved beside it, the upper one may end lower.
        var other = board.FindChildren<PreviewSide>(true).First(side => side != beside);
        var (first, second) = (AreaOn(upper, beside.Node), AreaOn(board, other.Node));
        var size = new Vector2(first.Width + Beside + second.Width, MathF.Max(first.Height, second.Height));
        var scale = MathF.Min(room.X / (size.X + 2 * Beside), (room.Y - awning) / (size.Y + 2 * BelowLast));
        var shift = new Vector2(second.X - Beside - first.Right, second.Center.Y - first.Center.Y);
        (upper.Box.InsetMin, upper.Box.InsetMax) = (shift, shift);
        return (scale, new(second.Right - size.X / 2, second.Center.Y + awning / 2 / scale));
    }

    /// <summary>With the corners of a tilted part.</summary>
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

    /// <summary>Where that part of the board ends, from the upper edge of the screen.</summary>
    private static float EndOf(Node part, Node place) => Look.Height / 2 - AreaOn(place, part).Y;

    /// <summary>Moves its sides to the same distance from the middle.</summary>
    private static void Widen(Node part, Node place, float width)
    {
        var area = AreaOn(place, part);
        part.Box.InsetMin -= new Vector2(area.X + width / 2, 0);
        part.Box.InsetMax += new Vector2(width / 2 - area.Right, 0);
    }

    /// <summary>Moves only that part's lower edge, to so far below the upper edge of the screen.</summary>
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

    /// <summary>What was shown before stays.</summary>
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
