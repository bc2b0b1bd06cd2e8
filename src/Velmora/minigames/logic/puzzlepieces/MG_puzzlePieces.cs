/*
 * Asks which of a few similar pieces fits into the gap of a picture of 3 x 3 pieces.
 * PreloadAssetsRoutine loads the picture and has CutNext start on the first question.
 * MG_prepareQuestion then takes _next, shows gap and candidates, passes them the cut pieces
 * through Fill and starts cutting the following question, so _next must be set before each
 * question. After the verdict FlyHome moves the fitting piece into the gap, whether the answer was
 * right or wrong.
 */
using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>Which of some similar pieces fits into the gap of a picture?</summary>
public sealed class MG_puzzlePieces : TapAnswerController<MG_puzzlePieces.puzzlePiecesConfig>
{
    private const float SlideIn = 0.3f,
        PopIn = 0.2f,
        Flight = 0.2f,
        Lesson = 0.25f;

    /// <summary>Share of the card's size that the largest piece takes, including its knobs.</summary>
    private const float OnCard = 0.8f;

    public interface IModData : IPictureModData, IGameOptions;

    public sealed class puzzlePiecesConfig : LegacyGameConfig, IModData
    {
        public IModImage? modImage { get; set; }
        public Gradient gradient { get; set; } = GameBoard.Numbers;
        public Rgba boardColor { get; set; } = Rgba.White;

        public override void Clamp()
        {
            questions = Math.Max(questions, 1);
            base.Clamp();
            // Four wrong pieces at most: a fifth would look like the first.
            x = Math.Clamp(x, 2, 5);
            if (boardColor == default)
                boardColor = Rgba.White;
        }
    }

    internal RoundPicture picture = null!;
    internal Box _gameBoardGraphic = null!;
    internal Shape gap = null!;

    internal Spectator fox = null!;

    /// <summary>Parent of the picture's pieces, which slide in together.</summary>
    internal Node _puzzleGrid = null!;
    internal PicturePiece[] puzzleGridPieces = [];

    /// <summary>
    /// In the order of Question.Candidates and answerButtons, so that Question.Fitting is the index
    /// of the right piece in all three.
    /// </summary>
    private readonly List<PicturePiece> _candidates = [];
    private SKImage _image = null!;

    // The next question. Its pieces are cut during the current one.
    private (PieceQuestion Question, Task<CutPicture[]> Pieces) _next;

    public override string MgKey => "puzzlepieces";

    internal PieceQuestion Question { get; private set; } = null!;

    private float Side => _puzzleGrid.Box.Size.X / PieceQuestion.Columns;

    protected override void MG_initGame()
    {
        var color = _gameConfig.boardColor;
        _gameBoardGraphic.Style = _gameBoardGraphic.Style with { Fill = color, LipColor = RaisedButton.Shade(color) };
        MG_tutorialText = "Tap the missing piece!";
        MG_defaultAnimationForCorrectAnswer = false;
        (MgCorrectAnswerDelay, MgWrongAnswerDelay) = (0.5f, 0.6f);
        MgBurstRadius = 200;
        Answers.Init(0);
        _puzzleGrid.On = false;
    }

    protected override async Task PreloadAssetsRoutine()
    {
        Log.Info(_gameConfig.modImage is { } chosen ? $"_currentModImage.fileName = {chosen.fileName}" : "_currentModImage = NULL");
        _image = await picture.Load(_gameConfig.modImage);
        CutNext();
        await _next.Pieces;
    }

    /// <summary>
    /// Needs _image and draws from MG_Random one question ahead. The cutting isn't awaited here, so
    /// the current question goes on meanwhile.
    /// </summary>
    private void CutNext()
    {
        var question = new PieceQuestion(_gameConfig.x, MG_Random);
        _next = (question, question.Cut(_image, Side));
    }

    protected override void MG_prepareQuestion(int i)
    {
        (Question, var pieces) = _next;
        for (var place = 0; place < puzzleGridPieces.Length; place++)
            puzzleGridPieces[place].Node.On = place != Question.Missing;
        gap.Node.Position = puzzleGridPieces[Question.Missing].Node.Position;
        gap.Outline = Question[Question.Missing].Path;
        _puzzleGrid.On = true;
        var home = _puzzleGrid.Box.Size / 2 * new Vector2(1, -1);
        _puzzleGrid.PlaceTo(home, SlideIn).From(home with { X = -700 }).Ease(Ease.OutBack);
        _soundManager.PlaySound(MiniGameSoundId.Shfff);
        AddCandidates();
        // Has to follow AddCandidates: if the cutting is already done, Fill runs through at once
        // and needs the new candidates in the list.
        Fill(Question, pieces);
        if (i + 1 < _gameConfig.questions)
            CutNext();
    }

    private void AddCandidates()
    {
        foreach (var old in _candidates)
            old.Node.Destroy();
        _candidates.Clear();
        Answers.Init(Question.Candidates.Count, 2);
        var seen = Question.Candidates.Select(outline => outline.Path(Side, Side).Bounds).ToArray();
        // One scale for all candidates, set by the one with the least room, so that they keep
        // their relative sizes. Bounds of 250 x 186 in a cell of 200 x 200 give min(0.8, 1.08) *
        // 0.8 = 0.64.
        var scale = OnCard * seen.Min(bounds => MathF.Min(Answers.Cell.X / bounds.Width, Answers.Cell.Y / bounds.Height));
        foreach (var (tile, bounds) in answerButtons.Zip(seen))
        {
            tile.Color = _gameConfig.boardColor;
            // Offset of the outline's middle from the cell's middle, with y turned upwards. With
            // Side 186 and a knob that reaches to y = -40, MidY is 73 and the offset 93 - 73 = 20;
            // the piece moves down by that, scaled, to sit centred on its tile.
            var middle = new Vector2(bounds.MidX - Side / 2, Side / 2 - bounds.MidY);
            var node = new Node("Piece", tile.Face) { Scale = new(scale), Position = -middle * scale };
            node.Box.Size = new(Side);
            var piece = node.Add<PicturePiece>();
            (piece.State, piece.Hits) = (PieceState.Loose, false);
            _candidates.Add(piece);
        }
        Answers.PopIn(0.2f, PopIn);
        _correctBT = answerButtons[Question.Fitting].Node;
    }

    /// <summary>Shows the pieces. They were cut during the previous question, so they are usually ready at once.</summary>
    private async void Fill(PieceQuestion question, Task<CutPicture[]> cutting)
    {
        var pieces = await cutting;
        // The next question may have begun or the game may be gone after the wait; these pieces
        // would then be wrong or have no place.
        if (question != Question || !Node.Exists())
            return;
        // Cut returns the nine pieces of the picture first, then the candidates. The hidden piece
        // gets its image too, which keeps the order intact.
        foreach (var (shown, piece) in puzzleGridPieces.Concat(_candidates).Zip(pieces))
            shown.Piece = piece;
    }

    protected override void MG_showVerdict(bool isCorrect)
    {
        base.MG_showVerdict(isCorrect);
        fox.React(isCorrect);
        // After a mistake the right piece is marked first, then moves into the gap.
        CallLater(FlyHome, isCorrect ? 0 : Lesson);
    }

    private void FlyHome()
    {
        var piece = _candidates[Question.Fitting];
        // Takes the piece out of its tile without a visible jump, so that the flight and the scale
        // of 1, the size of the gap, no longer depend on the tile.
        piece.Node.SetParent(Node, Keep.Place);
        piece.Node.MoveWorldTo(gap.Node.WorldPosition, Flight).Ease(Ease.InOutSine).OnEnd(() => piece.State = PieceState.Placed);
        piece.Node.ScaleTo(1, Flight);
    }

    protected override void MG_hurry(bool late)
    {
        gap.Node.Breathe(late);
        fox.Hurry(late);
    }
}
