/*
 * Runs a timed word hunt on one grid. LetterBoard reports the cells under the finger, DrawLine
 * marks the line from _start to _end and compares its letters with the open words, and Find and
 * Score handle a hit. _start is null when no swipe is active, and _animatingFoundWord holds back
 * new lines during the effects. The round ends through Complete once all words are found, or
 * through MG_TimerExpired, which first reveals the missing ones. The letter cells are made in
 * MG_awake, and MG_startGame fills them from the new grid.
 */
namespace Velmora;

/// <summary>Find hidden words in a grid of letters and draw a line along each.</summary>
public sealed class MG_WordSearch : MiniGameController<MG_WordSearch.WordSearchConfig>
{
    private const int MaxWords = 8,
        wordSelectionForgiveness = 1;
    private const float WordAppears = 0.37f,
        WordTurns = 0.3f;

    public interface IModData : IBackgroundModData, IGameOptions
    {
        string[]? words { get; set; }
        Rgba boardColor { get; set; }
    }

    public sealed class WordSearchConfig : TimerGameConfig, IModData
    {
        /// <summary>Words chosen by the maker, which replace the drawn ones; null for none.</summary>
        public string[]? words { get; set; }
        public Gradient gradient { get; set; } = new("#0CCCAD", "#00548E");
        public Rgba boardColor { get; set; } = Rgba.White;
        public int wordCount;
        public bool allowReversedWords;
        public bool allowDiagonalWords;
        public int minSingleScore = 50;
        public int maxSingleScore = 500;
        public int minCompletionBonus = 500;
        public int maxCompletionBonus = 2500;

        public override void Clamp()
        {
            // Both score formulas divide by the timer, so it must not be zero.
            timer = Math.Max(timer, 1);
            wordCount = Math.Clamp(wordCount, 1, MaxWords);
        }

        /// <summary>Points for a word: the most if it was found at once, the fewest after an even share of the round's time.</summary>
        /// <param name="seconds">Seconds since the previous word.</param>
        /// <param name="toFind">Number of words that were not yet found, including this one.</param>
        public int WordPoints(float seconds, int toFind)
        {
            // With a timer of 120 and 8 words to find, an even share is 15 seconds. A word found
            // after 7.5 seconds is half late and earns 500 - 0.5 * 450 = 275 points with the
            // default scores.
            var late = Math.Clamp(seconds * toFind / timer, 0, 1);
            return (int)MathF.Floor(late * (minSingleScore - maxSingleScore) + maxSingleScore);
        }

        /// <summary>
        /// With the default limits, half of the time left gives 0.5 * 2000 + 500 = 1500.
        /// </summary>
        public int CompletionBonus(float secondsLeft) =>
            (int)MathF.Floor(Math.Clamp(secondsLeft / timer, 0, 1) * (maxCompletionBonus - minCompletionBonus) + minCompletionBonus);
    }

    internal LetterBoard lettersGRID = null!;
    internal Node wordList = null!;
    internal Box gridBG = null!;
    internal ParticlesBurst particlesBurst = null!;

    private readonly List<MG_wordSearchLetterCELL> letterCells = [];
    private readonly List<WordCell> wordCells = [];
    private WordGrid _grid = null!;
    /// <summary>
    /// Cell where the swipe began, or null when there is none. Find clears it too, so it can be
    /// null while the finger is still down.
    /// </summary>
    private int? _start;
    private int _end;
    private int _colorIndex;
    /// <summary>
    /// Holds the timer's reading at the last found word, not a duration. Score subtracts it from
    /// the present reading.
    /// </summary>
    private float _timeSinceFoundWord;
    private bool _animatingFoundWord,
        _timerExpired;

    public override string MgKey => "wordsearch";

    internal WordGrid Puzzle => _grid;
    internal IReadOnlyList<WordCell> Words => wordCells;

    /// <summary>
    /// Counted from the cells each time, so isDiscovered is the only record of progress and must be
    /// set before Score runs.
    /// </summary>
    private int Found => wordCells.Count(word => word.isDiscovered);

    protected override (int Right, int Of) MG_achieved => (Found, wordCells.Count);
    protected override string MG_achievedWhat => "words";

    private bool IsOpen => MG_playing && !_timerExpired && Found < wordCells.Count;

    private Rgba Color => WordColors.All[_colorIndex];

    protected override void MG_awake()
    {
        lettersGRID.Pressed += LetterCell_onPress;
        lettersGRID.Entered += LetterCell_onDragOver;
        lettersGRID.Released += LetterCell_onDePress;
        // The index in this list is the cell number that LetterBoard reports and that the grid
        // uses for its letters, so the order must stay.
        for (var i = 0; i < WordGrid.Size * WordGrid.Size; i++)
        {
            var cell = MG_wordSearchLetterCELL.New(lettersGRID.Node);
            cell.Node.Name = $"letterCell_{i:D3}";
            letterCells.Add(cell);
        }
    }

    protected override void MG_initGame()
    {
        MG_defaultAnimationForCorrectAnswer = false;
        MG_tutorialText = "Find the words\nin the grid!";
        MgWrongAnswerDelay = 3;
        _colorIndex = MG_Random.Next(WordColors.All.Length);
        var board = _gameConfig.boardColor == default ? Rgba.White : _gameConfig.boardColor;
        gridBG.Style = gridBG.Style with { Fill = board, LipColor = RaisedButton.Shade(board) };
    }

    protected override IEnumerator<Wait> MG_startGame()
    {
        _grid = new(_gameConfig.wordCount, _gameConfig.words, _gameConfig.allowReversedWords, _gameConfig.allowDiagonalWords, MG_Random);
        // The three channels add up to at most 3, so an average below 0.6 counts as dark: a grey
        // of 0.5 gives 1.5 and gets the white plate.
        var dark = gridBG.Style.Fill is var board && board.R + board.G + board.B < 1.8f;
        // A plate behind the letters keeps them readable on any board colour.
        var plate = new BoxStyle { Fill = dark ? Rgba.White.WithAlpha(0.8f) : Look.Ink.WithAlpha(0.05f), Corner = 16 };
        foreach (var (place, cell) in letterCells.Index())
            cell.Init(_grid.Letters[place], plate);
        ListWords();
        yield return Wait.Frame;
    }

    private void ListWords()
    {
        const int columns = 2,
            gap = 16;
        // Rounds up, so five words need (5 + 1) / 2 = 3 rows.
        var rows = (_grid.Words.Count + columns - 1) / columns;
        var (wide, high) = ((wordList.Box.Size.X - gap) / columns, (wordList.Box.Size.Y - (rows - 1) * gap) / rows);
        foreach (var (place, text) in _grid.Words.Index())
        {
            // A single word in the last row takes the whole width.
            var alone = place % columns == 0 && place == _grid.Words.Count - 1;
            var node = wordList.Put(
                $"wordCell_{place}",
                place % columns * (wide + gap),
                place / columns * (high + gap),
                alone ? wordList.Box.Size.X : wide,
                high
            );
            wordCells.Add(WordCell.New(node, text ?? ""));
        }
    }

    private void LetterCell_onPress(int cell)
    {
        if (!IsOpen)
            return;
        (_start, _end) = (cell, cell);
        DrawLine();
    }

    private void LetterCell_onDePress()
    {
        // After a found word there is no swipe left to end, so lifting the finger does not clear
        // the marks or play the sound.
        if (_start == null)
            return;
        _start = null;
        foreach (var cell in letterCells)
            cell.Swiped = null;
        if (IsOpen)
            _soundManager.PlaySound(MiniGameSoundId.Bubble);
    }

    private void LetterCell_onDragOver(int entered)
    {
        // Stored even when DrawLine refuses to draw, so that the line can catch up with the finger
        // after the effects.
        _end = entered;
        DrawLine();
    }

    /// <summary>Draws the line under the finger. During the effects of a found word the line waits.</summary>
    private void DrawLine()
    {
        if (_start is not { } start || !IsOpen || _animatingFoundWord)
            return;
        var line = WordGrid.Line(start, _end);
        for (var i = 0; i < letterCells.Count; i++)
            letterCells[i].Swiped = line.Contains(i) ? WordColors.Lighter(Color) : default(Rgba?);
        _soundManager.PlaySound(MiniGameSoundId.Bubble);
        // A single cell is marked but not compared with the words.
        if (line.Count < 2)
            return;
        var forwards = string.Concat(line.Select(cell => _grid.Letters[cell]));
        // Finds words swiped from their end. On the line TACS, the word CAT is in the reversed
        // SCAT, and its first cell is where TAC begins in the original line, at 0.
        var backwards = WordGrid.Reversed(forwards);
        foreach (var word in wordCells)
        {
            // A swipe may be one cell too long: a word of five letters accepts a line of six.
            // Empty words are left out, because every string contains them.
            if (word.isDiscovered || word.Text.Length == 0 || line.Count > word.Text.Length + wordSelectionForgiveness)
                continue;
            if (forwards.Contains(word.Text, StringComparison.Ordinal))
                Find(word, line, forwards.IndexOf(word.Text, StringComparison.Ordinal));
            else if (backwards.Contains(word.Text, StringComparison.Ordinal))
                Find(word, line, forwards.IndexOf(WordGrid.Reversed(word.Text), StringComparison.Ordinal));
        }
    }

    private void Find(WordCell word, List<int> line, int first)
    {
        _animatingFoundWord = true;
        // Ends the swipe although the finger may still be down. Moving on then draws nothing until
        // the next press.
        _start = null;
        _soundManager.PlaySound("wordFound", 1.5f);
        for (var i = 0; i < line.Count; i++)
        {
            var cell = letterCells[line[i]];
            // The letters light up in turn: on a line of six cells, the third letter waits 2 * 0.3
            // / 6 = 0.1 seconds. A surplus cell loses its mark instead.
            if (i >= first && i < first + word.Text.Length)
                cell.Discover(Color, (i - first) * 0.3f / line.Count);
            else
                cell.Swiped = null;
        }
        // Copied before the index moves on, because the delayed callback would otherwise paint the
        // word in the next colour.
        var color = Color;
        _colorIndex = (_colorIndex + 1) % WordColors.All.Length;
        word.isDiscovered = true;
        word.Node.Breathe(false);
        word.Node.ScaleTo(1.15f, 0.2f)
            .Ease(Ease.InOutSine)
            .Loops(2, Loop.BackAndForth)
            .Delay(WordAppears)
            .OnStart(() =>
            {
                word.Paint(color, found: true);
                _soundManager.PlaySound(MiniGameSoundId.CorrectAnswer, MG_risingPitch(Found - 1));
                particlesBurst.SetColors([color, WordColors.Lighter(color), Look.Cream]);
                particlesBurst.AnimateParticleFX(word.Node, 0, 0.4f, 80, true);
            });
        // Lines are allowed again after 0.37 + 0.3 = 0.67 seconds. Drawing at once shows and
        // checks a swipe that began during the effects.
        CallLater(
            () =>
            {
                _animatingFoundWord = false;
                DrawLine();
            },
            WordAppears + WordTurns
        );
        Score();
    }

    private void Score()
    {
        var now = _gridTimer.CurrentTime;
        // Found already includes this word, so 1 is added to count it among those still to find.
        var points = _gameConfig.WordPoints(MathF.Max(now - _timeSinceFoundWord, 0), wordCells.Count - Found + 1);
        _timeSinceFoundWord = now;
        ScoreEarned += points;
        var effect = ShowPointVfx(points);
        effect?.Delay(0.5f);
        if (Found == wordCells.Count)
            Run(Complete(effect));
    }

    private IEnumerator<Wait> Complete(Sequence? lastWord)
    {
        // Stopped first, so that the bonus is worked out from a clock at rest.
        _gridTimer.StopTimer();
        MgEndPause = 0;
        var bonus = _gameConfig.CompletionBonus(MathF.Max(TimeRemaining, 0));
        ScoreEarned += bonus;
        var shown = lastWord;
        // Only the display depends on the pooled effect. Without it the bonus still counts, and
        // the wait below follows the points of the last word.
        if (PointsManager?.GetPooledObject(PointsDisplayManager.LabeledVfxKey) is LabeledPointsVfx effect)
        {
            shown = effect
                .SetLabel("Bonus score")
                .SetPointsValue(bonus)
                .SetStartPositionWorldSpace(lettersGRID.Node.WorldPosition)
                .Animate();
            // Starts the bonus halfway through the points of the last word.
            shown.Delay((lastWord?.Duration ?? 0) / 2);
        }
        // Waits one second if there is no effect to show, and only then marks the game as
        // completed.
        yield return Wait.Seconds(shown?.Length ?? 1);
        _gameIsCompleted = true;
    }

    protected override async Task MG_TimerExpired()
    {
        // Set before the swipe is ended, so that IsOpen is false and no sound plays.
        _timerExpired = true;
        LetterCell_onDePress();
        var colors = new Dictionary<int, Rgba>();
        foreach (var (place, word) in wordCells.Index())
        {
            if (word.isDiscovered)
                continue;
            // Each missing word gets its own colour, kept under its number so that its letters in
            // the grid can match the list.
            colors[place] = WordColors.Lighter(Color);
            word.Paint(colors[place], found: false);
            _colorIndex = (_colorIndex + 1) % WordColors.All.Length;
        }
        foreach (var (place, cell) in letterCells.Index())
        {
            // Cells whose word number has no entry, such as those of found words, stay as they
            // are.
            if (colors.TryGetValue(_grid.WordOf(place), out var color))
                cell.Reveal(color);
        }

        // Holds back the base method for MgWrongAnswerDelay, so that the player can look at the
        // revealed words.
        var seen = new TaskCompletionSource();
        CallLater(seen.SetResult, MgWrongAnswerDelay);
        await seen.Task;
        await base.MG_TimerExpired();
    }

    protected override void MG_hurry(bool late)
    {
        foreach (var word in wordCells.Where(word => !word.isDiscovered))
            word.Node.Breathe(late);
    }
}
