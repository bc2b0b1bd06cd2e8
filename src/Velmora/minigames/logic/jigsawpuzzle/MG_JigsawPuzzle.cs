using System.Numerics;

namespace Velmora;

/// <summary>Put the pieces of a picture together: drag each to its cell, or select it and tap the cell.</summary>
public sealed class MG_JigsawPuzzle : StepGameController<MG_JigsawPuzzle.JigsawPuzzleConfig>, IPreviewed
{
    private const int LongestRound = 600,
        MaxPoints = 10_000,
        MaxImages = 500;
    private const float WholeShown = 1,
        SpreadTime = 0.3f,
        TapFlight = 0.3f;

    /// <summary>Largest scale of the finished picture, and its distance from the edges of the screen.</summary>
    private const float MaxGrown = 1.5f,
        Margin = 12;

    /// <summary>Size of the pool in a preview, which has only half of the pieces.</summary>
    private static readonly Vector2 PreviewPool = new(430, 592);

    /// <summary>Distance that keeps the knobs inside the pool.</summary>
    private const float PoolEdge = 8;

    /// <summary>Seconds for which points are shown. Longer ones would hide free cells.</summary>
    private const float PointsTime = 1;

    /// <summary>Distance below the board at which a released piece still counts as above it.</summary>
    private const float Edge = 50;

    public interface IModData : IPictureModData, IGameOptions
    {
        bool rotatePieces { get; set; }
        int puzzleDimensions { get; set; }
    }

    public sealed class JigsawPuzzleConfig : StepGameConfig, IModData
    {
        public IModImage? modImage { get; set; }
        public Gradient gradient { get; set; } = new("#5648AF", "#7C67FC");
        public Rgba boardColor { get; set; } = Rgba.White;

        /// <summary>Pictures to draw from if no single picture is chosen.</summary>
        public IModImage[]? imageList;

        /// <summary>True: pieces are turned in the pool, and a tap turns them.</summary>
        public bool rotatePieces { get; set; }

        /// <summary>Number of pieces in each row and column.</summary>
        public int puzzleDimensions { get; set; } = 3;

        /// <summary>Old name of `puzzleDimensions` in stored games.</summary>
        public int x
        {
            set => puzzleDimensions = value;
        }

        // Makers can store any values in a level.
        public override void Clamp()
        {
            timer = Math.Clamp(timer, 1, LongestRound);
            (minSingleScore, maxSingleScore) = (Points(minSingleScore), Points(maxSingleScore));
            (minCompletionBonus, maxCompletionBonus) = (Points(minCompletionBonus), Points(maxCompletionBonus));
            puzzleDimensions = Math.Clamp(puzzleDimensions, 2, 7);
            if (boardColor == default)
                boardColor = Rgba.White;
            if (imageList?.Length > MaxImages)
                imageList = imageList[..MaxImages];

            static int Points(int wanted) => Math.Clamp(wanted, 0, MaxPoints);
        }
    }

    internal ParticlesBurst particlesBurst = null!;
    internal RoundPicture picture = null!;
    internal Box _gameBoardGraphic = null!;
    internal RaisedButton guideBT = null!;

    /// <summary>Parent of the frame, the board and the pieces, which grow together at the end.</summary>
    internal Node _canvasTF = null!;

    /// <summary>Parent of the cells, and a layer of the same size for the pieces.</summary>
    internal Node canvasWG = null!,
        piecesParent = null!,
        poolWG = null!,
        shimmerTF = null!;

    /// <summary>The whole picture, shown above the board.</summary>
    internal TexturePicture canvasGuideTXT = null!;

    private readonly List<JigsawPuzzleCellWG> _canvasCellButtons = [];
    private CutPicture[] _cut = [];
    private JigsawPuzzlePieceWG? _movingTile,
        _lastPiece;

    // State before the piece was lifted: whether it was selected, and its cell.
    private bool _wasSelected;
    private JigsawPuzzleCellWG? _liftedFrom;

    public bool IsPreview { private get; set; }

    public override string MgKey => "jigsawpuzzle";

    internal List<JigsawPuzzlePieceWG> PuzzleTiles { get; } = [];

    /// <summary>The selected piece; null if none is.</summary>
    internal JigsawPuzzlePieceWG? movingTile
    {
        get => _movingTile;
        private set
        {
            if (_movingTile is { isCorrect: false } last)
                last.State = PieceState.Loose;
            _movingTile = value;
            if (value != null)
                value.State = PieceState.Held;
        }
    }

    protected override (int Right, int Of) MG_achieved => (PuzzleTiles.Count(piece => piece.isCorrect), PuzzleTiles.Count);
    protected override string MG_achievedWhat => "pieces";

    protected override void MG_awake() => guideBT.Click.Held += held => canvasGuideTXT.Node.On = held && MG_playing;

    protected override void MG_initGame()
    {
        MG_tutorialText = "1. Select a tile,\n2. Tap its destination.\n3. Repeat until puzzle is complete.";
        (MgCorrectAnswerDelay, MgWrongAnswerDelay) = (3, 1.5f);
        _gameBoardGraphic.Style = _gameBoardGraphic.Style with { Fill = _gameConfig.boardColor };
        canvasGuideTXT.Node.On = shimmerTF.On = false;
        canvasGuideTXT.Color = Rgba.White.WithAlpha(0.5f);
        if (IsPreview)
            poolWG.Box.Size = PreviewPool;
    }

    protected override async Task PreloadAssetsRoutine()
    {
        var chosen = _gameConfig.modImage;
        if (string.IsNullOrEmpty(chosen?.fileName) && _gameConfig.imageList is { Length: > 0 } images)
            chosen = images[MG_Random.Range(0, images.Length)];
        var image = await picture.Load(chosen);
        canvasGuideTXT.Image = image;
        var shapes = new JigsawCut(_gameConfig.puzzleDimensions, MG_Random);
        _cut = await shapes.Cut(image, canvasWG.Box.Size.X / shapes.Columns);
    }

    protected override IEnumerator<Wait> MG_startGame()
    {
        var columns = _gameConfig.puzzleDimensions;
        var side = canvasWG.Box.Size.X / columns;
        foreach (var piece in PuzzleTiles)
            piece.Node.Destroy();
        foreach (var cell in _canvasCellButtons)
            cell.Node.Destroy();
        PuzzleTiles.Clear();
        _canvasCellButtons.Clear();
        _movingTile = _lastPiece = null;
        for (var i = 0; i < _cut.Length; i++)
            AddPiece(i, side);
        foreach (var piece in PuzzleTiles)
            piece.Drag.Places.AddRange(_canvasCellButtons.Select(cell => cell.Node));

        // A preview shows a half-finished puzzle.
        if (!IsPreview)
            yield return Wait.Seconds(WholeShown);
        var loose = PuzzleTiles.Where((_, i) => !IsPreview || i % 2 == 1).ToList();
        _soundManager.PlaySound(MiniGameSoundId.Shfff);
        var middle = canvasWG.ToLocal(poolWG.WorldPosition) - canvasWG.Box.Area.Min;
        foreach (var piece in loose)
        {
            piece.State = PieceState.Loose;
            piece.Resize(inPool: true, SpreadTime);
            if (_gameConfig.rotatePieces)
                piece.Turn(MG_Random.Range(0, 4), atOnce: true);
            else
                piece.Node.TurnTo(MG_Random.Range(-5, 5), SpreadTime);
            piece.Node.PlaceTo(middle, SpreadTime).Ease(Ease.InOutSine);
        }
        yield return Wait.Seconds(0.4f);
        _soundManager.PlaySound(MiniGameSoundId.Shfff);
        var places = JigsawPool.Spread(loose.Count, side, poolWG.Box.Size - new Vector2(2 * PoolEdge), MG_Random);
        foreach (var (i, piece) in loose.OrderBy(piece => piece.randomIndex).Index())
            piece.Node.PlaceTo(middle + places[i], SpreadTime).Ease(Ease.InOutSine);
        // Wait until all pieces lie still.
        yield return Wait.Seconds(SpreadTime);
    }

    private void AddPiece(int i, float side)
    {
        var (row, column) = Math.DivRem(i, _gameConfig.puzzleDimensions);
        var place = new Vector2(column + 0.5f, row + 0.5f) * side;
        var cell = JigsawPuzzleCellWG.New(canvasWG, $"Cell_{column}.{row}_{i:D2}", side, _gameConfig.boardColor, MathF.Round(side / 20));
        var piece = JigsawPuzzlePieceWG.New(piecesParent, $"Tile_{column}.{row}_{i:D2}", side, _cut[i]);
        foreach (var node in new[] { cell.Node, piece.Node })
            node.Box.Pin(0, 0, pivotToo: false).Place = place;
        piece.correctCell = cell;
        piece.randomIndex = MG_Random.Next(1f);
        PuzzleTiles.Add(piece);
        _canvasCellButtons.Add(cell);
        cell.Tapped += () => TapCell(cell);

        // Only one piece can be held at a time.
        piece.Drag.MayHold = () =>
            MG_playing && !piece.isCorrect && !canvasGuideTXT.Node.On && !PuzzleTiles.Exists(other => other != piece && other.Drag.IsHeld);
        piece.Drag.IsFree = place => CellOf(place).droppedTile == null && IsOverBoard(piece);
        piece.Drag.StaysHere = () => !IsOverBoard(piece);
        piece.Drag.Accepts = place => Drop(piece, CellOf(place));
        piece.Drag.Held += held =>
        {
            if (held)
                Lift(piece);
            else if (!IsOverBoard(piece))
                piece.Resize(inPool: true);
        };
        piece.Drag.Hovers += place =>
        {
            foreach (var other in _canvasCellButtons)
                other.IsOffered = other.Node == place;
        };
        piece.Drag.Tapped += () => Tap(piece);
        piece.Drag.Landed += _ => ShowVerdict(piece);
    }

    private static JigsawPuzzleCellWG CellOf(Node place) => place.Get<JigsawPuzzleCellWG>()!;

    private bool IsOverBoard(JigsawPuzzlePieceWG piece) => canvasWG.ToLocal(piece.Node.WorldPosition).Y >= canvasWG.Box.Area.Y - Edge;

    // ---- moving pieces

    private void Lift(JigsawPuzzlePieceWG piece)
    {
        (_wasSelected, _liftedFrom) = (movingTile == piece, piece.droppedCell);
        movingTile = piece;
        piece.Rock(false);
        piece.Resize(inPool: false);
        piece.PutInto(null);
        piece.Node.Index = PuzzleTiles.Count;
    }

    private void Tap(JigsawPuzzlePieceWG piece)
    {
        if (!_gameConfig.rotatePieces)
        {
            // The piece stays selected and returns to its cell. The next tap selects its new cell.
            piece.PutInto(_liftedFrom);
            return;
        }
        if (_wasSelected || _liftedFrom != null)
            piece.Turn(1);
        if (_liftedFrom != null)
            piece.Drag.PutOn(_liftedFrom.Node);
    }

    private void TapCell(JigsawPuzzleCellWG cell)
    {
        if (!MG_playing || canvasGuideTXT.Node.On || cell.droppedTile != null || movingTile is not { } piece)
            return;
        _soundManager.PlaySound(MiniGameSoundId.Shfff);
        piece.Drag.PutOn(cell.Node, TapFlight);
    }

    /// <summary>Puts the piece into the cell. The result counts at once, although the piece is still moving.</summary>
    private bool Drop(JigsawPuzzlePieceWG piece, JigsawPuzzleCellWG cell)
    {
        piece.PutInto(cell);
        piece.Resize(inPool: false);
        movingTile = null;
        if (!piece.isCorrect || PuzzleTiles.Exists(other => !other.isCorrect))
            return true;
        _lastPiece = piece;
        _gridTimer.StopTimer();
        MG_playing = false;
        return true;
    }

    private void ShowVerdict(JigsawPuzzlePieceWG piece)
    {
        if (!piece.isCorrect)
        {
            MG_processWrongAnswer(false);
            MG_wrongAnswerShake(piece.Face, 12);
            return;
        }
        piece.State = PieceState.Placed;
        // Loose pieces are above placed ones.
        piece.Node.Index = 0;
        particlesBurst.AnimateParticleFX(piece.Node, 0, 0.4f, 150, true);
        // The time for the most points grows with each mistake.
        var points = MG_addStepPoints(_gameConfig.timer / (2f * PuzzleTiles.Count - penaltyCount - 1));
        var effect = PointsManager
            ?.GetPooledObject()
            ?.SetPointsValue(points)
            .SetStartPositionWorldSpace(piece.Node.ToWorld(new(0, piece.Node.Box.Area.Top)))
            .SetMoveDistance(new(0, 40))
            .SetAnimationDuration(PointsTime)
            .Animate();
        // Only the last piece completes the puzzle: the previous one may land after the player has dropped the last.
        if (piece == _lastPiece)
            Run(Complete(effect));
    }

    private IEnumerator<Wait> Complete(Sequence? lastPiece)
    {
        MgEndPause = 0;
        var shown = MG_addCompletionBonus(lastPiece, effect => effect.SetStartPositionWorldSpace(poolWG.WorldPosition));
        _soundManager.PlaySound("puzzleComplete");
        guideBT.Node.ScaleTo(0, 0.15f);
        _canvasTF.Index = _canvasTF.Parent!.Children.Count;
        _canvasTF.MoveWorldTo(Node.WorldPosition, 0.3f).Ease(Ease.InOutSine).Delay(0.3f);
        // As large as the screen allows.
        var grown = MathF.Min(MaxGrown, (Node.Box.CurrentSize.X - 2 * Margin) / _canvasTF.Box.Size.X);
        _canvasTF.ScaleTo(grown, 0.3f).Ease(Ease.InOutSine).Delay(0.3f);
        shimmerTF.On = true;
        shimmerTF.MoveXTo(400, 2).From(-400).Delay(0.4f);
        canvasGuideTXT.Node.On = true;
        canvasGuideTXT.Color = Rgba.White.WithAlpha(0);
        canvasGuideTXT.FadeTo(1, 0.5f).Delay(1);
        yield return Wait.Seconds(MathF.Max(MgCorrectAnswerDelay, shown?.Length ?? 0));
        _gameIsCompleted = true;
    }

    // ---- time

    protected override void MG_hurry(bool late)
    {
        foreach (var piece in PuzzleTiles.Where(piece => piece.droppedCell == null && !piece.Drag.IsHeld))
            piece.Rock(late);
    }

    protected override async Task MG_TimerExpired()
    {
        canvasGuideTXT.Node.On = false;
        movingTile = null;
        foreach (var piece in PuzzleTiles.Where(piece => !piece.isCorrect))
            piece.MarkMisplaced();
        var seen = new TaskCompletionSource();
        CallLater(seen.SetResult, MgWrongAnswerDelay);
        await seen.Task;
        await base.MG_TimerExpired();
    }
}
