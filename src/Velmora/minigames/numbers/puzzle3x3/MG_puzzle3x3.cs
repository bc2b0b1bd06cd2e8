/*
 * Runs a round in which the player fills three equations by tapping nine number tiles.
 * MG_startGame draws the puzzle and creates the tiles, and FadeIn then opens them for taps. Press
 * sends a tap to Place or TakeBack; a full row is checked in Place and ends in Refuse, Lock or
 * Solved, or stays open. These methods share _placed, which is filled from the left without gaps,
 * and _locked, the number of slots at its start that belong to solved rows. When time runs out,
 * MG_rest starts ShowSolution, which fills the open slots.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Sort nine numbers into three true equations.</summary>
public sealed class MG_puzzle3x3 : MiniGameController<MG_puzzle3x3.VelmoraConfig>
{
    private const int RowLength = EquationGridPuzzle.NumbersPerEquation;
    /// <summary>
    /// LandsAfter equals the flight time MoveTime in NumberTile. The hops of a solved row wait for
    /// it, because the row is locked when its third tile has just begun to fly.
    /// </summary>
    private const float TakeBackAfter = 0.5f,
        LandsAfter = 0.25f;

    /// <summary>A wrong row that was filled within these seconds counts as a guess.</summary>
    private const float GuessTime = 1.2f;

    /// <summary>Limit for the pause after a wrong row, as a multiple of `TakeBackAfter`. The pause grows with each guess.</summary>
    private const int LongestRefusal = 6;

    /// <summary>Seconds for "Time's up", and for the solution after it.</summary>
    private const float SignShown = 0.6f,
        SolutionShown = 3.8f;

    private const string LeadsNowhere = "True, but the rest won't fit",
        Solution = "It could go like this";

    public interface IModData : IBackgroundModData, IGameOptions;

    public sealed class VelmoraConfig : TimerGameConfig, IModData
    {
        /// <summary>Limit for the drawn numbers. Sums and products can be larger.</summary>
        public int numberRange = 10;

        /// <summary>Signs of the operators to draw from. With "?" each equation may have any operator.</summary>
        public string operatorTypes = "x+-/";

        /// <summary>Codes for the forms of numbers. Each code changes one number.</summary>
        public string numberTypes = "";

        public int equationScoreMin = 100;
        public int equationScoreMax = 1000;
        public int maxTimeBonus = 2000;

        public Gradient gradient { get; set; } = GameBoard.Numbers;

        public override void Clamp()
        {
            // ScoreRow and Solved divide by the timer, so it must not be zero.
            timer = Math.Max(timer, 1);
            numberRange = Math.Max(numberRange, 2);
            // For null the comparison is false, so null, an empty text and a text without a known
            // sign all become "+". One known sign is enough to keep the text as it is.
            operatorTypes = operatorTypes?.IndexOfAny(['+', '-', 'x', '/', '?']) >= 0 ? operatorTypes : "+";
            numberTypes ??= "";
        }
    }

    internal EquationRow[] rows = [];
    internal Node[] selectionSlots = [];
    internal Node tileParent = null!,
        intro = null!;
    internal ParticlesBurst particlesBurst = null!;
    internal Spectator owl = null!;

    internal Label speech = null!;

    /// <summary>Targets of the points, where they hide no number that is still needed.</summary>
    internal Node pointsPlace = null!,
        bonusPlace = null!;

    /// <summary>Appears where the numbers were.</summary>
    internal AnswerCelebrationWG answerCelebrationWG = null!;

    /// <summary>
    /// Slots 0 to 2 are the first equation, 3 to 5 the second and 6 to 8 the third. The filled
    /// slots stay at the front, so the first null is the slot for the next number.
    /// </summary>
    private readonly NumberTile?[] _placed = new NumberTile?[EquationGridPuzzle.Numbers];
    private NumberTile[] _tiles = [];
    private EquationGridPuzzle _puzzle = null!;
    private float _questionStartTime;
    private int _locked;
    private bool _pressEnabled,
        _late;

    // Index of the wrong row that is being shown; -1 for none.
    private int _refusedRow = -1;
    private Routine? _refusal;

    /// <summary>Number of guesses in a row.</summary>
    private int _guesses;
    private float _rowBegun;

    public override string MgKey => "puzzle3x3";

    protected override (int Right, int Of) MG_achieved => (_locked / RowLength, rows.Length);

    internal EquationGridPuzzle Puzzle => _puzzle;
    internal IReadOnlyList<NumberTile> Tiles => _tiles;

    private List<NumberTile> Left => [.. _tiles.Where(tile => !_placed.Contains(tile))];

    /// <summary>The tile in each slot of the equations; null for an empty slot.</summary>
    internal IReadOnlyList<NumberTile?> Placed => _placed;

    protected override void MG_initGame()
    {
        MG_tutorialText = "Tap the Numbers\nto solve the equations above!";
        MgCorrectAnswerDelay = 1;
        MG_defaultAnimationForCorrectAnswer = false;
        // The waits in ShowSolution add up to at most 0.6 + 0.3 + 9 × 0.07 + 0.25 = 1.78 seconds,
        // which leaves about two seconds for the full solution. Solved shortens the pause.
        MgEndPause = SolutionShown;
    }

    protected override IEnumerator<Wait> MG_startGame()
    {
        _puzzle = new EquationGridPuzzle(
            _gameConfig.operatorTypes,
            _gameConfig.numberRange,
            _gameConfig.numberTypes,
            MG_Random,
            MG_FormRandom
        );
        _tiles = _puzzle.Tiles.Select(tile => NumberTile.New(tileParent, tile, selectionSlots[tile.Slot], _puzzle.Operator)).ToArray();
        foreach (var tile in _tiles)
            tile.Click.Clicked += () => Press(tile);
        foreach (var row in rows)
            row.SetOperator(_puzzle.Operator);
        Say("");
        MarkNextSlot();
        Run(FadeIn());
        yield break;
    }

    private IEnumerator<Wait> FadeIn()
    {
        foreach (var tile in _tiles)
            tile.Node.Scale = Vector2.Zero;
        foreach (var row in rows)
            row.OperatorNode.Scale = Vector2.Zero;
        ShowOperator();
        // The large operator takes 0.66 + 0.33 = 0.99 seconds, so it arrives as the first
        // equation's own operator begins to grow.
        yield return Wait.Seconds(1);
        for (var i = 0; i < rows.Length; i++)
        {
            rows[i].OperatorNode.ScaleTo(1, 0.5f).Ease(Ease.Out(Ease.Back(10)));
            _soundManager.PlaySound(MiniGameSoundId.Bubble, 1 + 0.4f * i);
            yield return Wait.Seconds(0.1);
        }
        yield return Wait.Seconds(0.2);
        _soundManager.PlaySound(MiniGameSoundId.Shfff);
        foreach (var tile in _tiles)
            tile.Node.ScaleTo(1, 0.5f).Ease(Ease.OutBack);
        _pressEnabled = true;
        yield return Wait.Seconds(0.5);
        // The time for the first row starts here, so the intro costs no points.
        _questionStartTime = TimeRemaining;
    }

    /// <summary>Shows the operator in large and moves it to the first equation.</summary>
    private void ShowOperator()
    {
        intro.On = true;
        intro.FindChild<SpritePicture>()!.Key = OperatorSign.Of(_puzzle.Operator);
        intro.Scale = Vector2.Zero;
        var sequence = new Sequence(intro);
        sequence.Append(intro.ScaleTo(1, 0.66f).Ease(Ease.OutBack));
        sequence.Append(intro.MoveWorldTo(rows[0].OperatorNode.WorldPosition, 0.33f).Ease(Ease.InOutSine));
        sequence.Join(intro.ScaleTo(0.1f, 0.33f));
        sequence.Then(() => intro.On = false);
    }

    private void Press(NumberTile tile)
    {
        if (!_pressEnabled || !MG_playing)
            return;
        // Read before EndRefusal empties the wrong row. A tapped tile of that row thus still
        // counts as placed and just goes home, instead of being placed again at once.
        var slot = Array.IndexOf(_placed, tile);
        if (slot >= 0 && slot < _locked)
            return;
        // After a single mistake the player may continue at once. After several guesses the pause must end first.
        if (_refusedRow >= 0 && _guesses > 1)
            return;
        _soundManager.PlaySound(MiniGameSoundId.Shfff);
        if (_refusedRow >= 0)
        {
            _refusal?.Stop();
            EndRefusal();
        }
        if (slot >= 0)
            TakeBack(slot);
        else
            Place(tile);
    }

    /// <summary>Moves the tile in this slot and all later ones back to the selection.</summary>
    private void TakeBack(int from)
    {
        // Emptying the later slots too keeps the filled ones free of gaps. With slots 0 to 4
        // filled, a tap on the tile in slot 3 empties 3 and 4, and slot 3 is next.
        for (var i = from; i < _placed.Length; i++)
        {
            _placed[i]?.GoHome();
            _placed[i] = null;
        }
        // While the first open row stays full, the message still holds, so emptying a later row
        // keeps it. With _locked at 3, slots 3 to 5 clear it and slot 6 does not.
        if (from < _locked + RowLength)
            Say("");
        MarkNextSlot();
    }

    private void Place(NumberTile tile)
    {
        // There is a free slot, because a tile that isn't placed leaves one of the nine empty.
        // Slot 5, for example, is column 2 of row 1 and completes that row.
        var slot = Array.IndexOf(_placed, null);
        var row = slot / RowLength;
        if (slot % RowLength == 0)
            _rowBegun = TimeRemaining;
        owl.Nod();
        Put(tile, slot);
        if (slot % RowLength < RowLength - 1)
            return;

        var found = _puzzle.FittingOperator(_placed[slot - 2]!.Number, _placed[slot - 1]!.Number, tile.Number);
        // As a result, Any means that no operator fits, and the row then shows the operator of the
        // puzzle. In a mixed puzzle a true row shows the operator that was found.
        rows[row].SetOperatorDisplay(found == Equation.Operator.Any ? _puzzle.Operator : found);
        if (found == Equation.Operator.Any)
        {
            _refusedRow = row;
            _refusal = Run(Refuse());
        }
        else if (row == rows.Length - 1)
        {
            Run(Solved(row));
        }
        else if (_puzzle.Finish([.. Left.Select(left => left.Number)]) != null)
        {
            // Finish has found a way to use up the remaining numbers. ShowSolution relies on that
            // when it doesn't check for null.
            Lock(row);
            ScoreRow(row);
        }
        else
        {
            // The row is true but leaves no solution for the others. It stays open, and its numbers rock until they are taken back.
            owl.Pity();
            Say(LeadsNowhere);
            for (var i = slot - RowLength + 1; i <= slot; i++)
                _placed[i]!.label.Node.Rock(true, 9);
        }
    }

    private void Put(NumberTile tile, int slot)
    {
        _placed[slot] = tile;
        tile.PutInto(rows[slot / RowLength].Slot(slot % RowLength));
        MarkNextSlot();
    }

    private void Say(string text)
    {
        speech.Text = text;
        var bubble = speech.Node.Parent!;
        if (bubble.On = text != "")
            bubble.ScaleTo(1, 0.25f).From(new(0.7f)).Ease(Ease.OutBack);
    }

    private IEnumerator<Wait> Refuse()
    {
        MG_gamesController.Buzz();
        rows[_refusedRow].ShowVerdict(false);
        owl.Pity();
        _guesses = _rowBegun - TimeRemaining < GuessTime ? _guesses + 1 : 0;
        // Four guesses in a row give 0.5 × 4 = 2 seconds, and six or more give 3. A slow mistake
        // sets the count to 0, which is raised to 1, so the verdict still shows for 0.5 seconds.
        yield return Wait.Seconds(TakeBackAfter * Math.Clamp(_guesses, 1, LongestRefusal));
        EndRefusal();
    }

    /// <summary>
    /// Runs after the pause, or early from Press. Press must stop the routine first, or this would
    /// run a second time with _refusedRow at -1.
    /// </summary>
    private void EndRefusal()
    {
        var row = _refusedRow;
        _refusedRow = -1;
        rows[row].ShowVerdict(null);
        TakeBack(row * RowLength);
    }

    private void Lock(int row)
    {
        _locked = (row + 1) * RowLength;
        _guesses = 0;
        owl.Cheer();
        for (var i = 0; i <= row; i++)
            rows[i].ShowVerdict(true);
        Wave(_locked - RowLength, LandsAfter);
        particlesBurst.AnimateParticleFX(rows[row].Slot(RowLength - 1), 0, 0.3f, 160, true);
    }

    /// <summary>Lets the tiles of the solved equations hop one after another.</summary>
    private void Wave(int from, float delay)
    {
        for (var i = from; i < _locked; i++)
            _placed[i]!.Node.Hop(delay: delay + (i - from) * 0.08f);
    }

    protected override void MG_hurry(bool late)
    {
        _late = late;
        owl.Hurry(late);
        MarkNextSlot();
    }

    protected override void MG_rest(bool timeIsUp)
    {
        Wave(0, 0);
        if (timeIsUp)
            Run(ShowSolution());
    }

    /// <summary>Fills the open rows with the solution.</summary>
    private IEnumerator<Wait> ShowSolution()
    {
        yield return Wait.Seconds(SignShown);
        // A pause of up to 3 seconds may still be running. Its end would take tiles of the
        // solution back again.
        _refusal?.Stop();
        foreach (var row in rows[(_locked / RowLength)..])
            row.ShowVerdict(null);
        TakeBack(_locked);
        yield return Wait.Seconds(0.3);
        Say(Solution);
        // Kept in a list, because Finish returns positions in the list it was given, and Left
        // shrinks with each Put.
        var left = Left;
        foreach (var (i, place) in _puzzle.Finish([.. left.Select(tile => tile.Number)])!.Index())
        {
            _soundManager.PlaySound(MiniGameSoundId.Shfff);
            Put(left[place], _locked + i);
            yield return Wait.Seconds(0.07);
        }
        yield return Wait.Seconds(LandsAfter);
        foreach (var row in rows)
            row.ShowVerdict(true);
    }

    private IEnumerator<Wait> Solved(int row)
    {
        MG_playing = false;
        _gridTimer.StopTimer();
        var maxBonus = _gameConfig.maxTimeBonus;
        // With 2000 points and a quarter of the time used, the bonus is 1500. It is fixed here
        // with the timer stopped, and AddTimeBonus passes it on after the first wait.
        MG_pointsToCome = (int)MathF.Floor(maxBonus - maxBonus * Math.Clamp(_gridTimer.CurrentTime / _gameConfig.timer, 0, 1));
        MgEndPause = 0.4f;
        Lock(row);
        answerCelebrationWG.Animate(0.2f, stays: true);
        _soundManager.PlaySound("puzzleComplete");
        yield return Wait.Seconds((ScoreRow(row)?.Duration ?? 0) / 2);
        yield return Wait.Seconds(AddTimeBonus()?.Duration ?? 0);
        _gameIsCompleted = true;
    }

    private Sequence? ScoreRow(int row)
    {
        var duration = _questionStartTime - TimeRemaining;
        var (min, max) = (_gameConfig.equationScoreMin, _gameConfig.equationScoreMax);
        // Falls evenly from the maximum to the minimum over the whole timer. With 100 to 1000
        // points and a quarter of the time used, it is 0.25 × -900 + 1000 = 775.
        var points = (int)MathF.Floor(Math.Clamp(duration / _gameConfig.timer, 0, 1) * (min - max) + max);
        Log.Info($"Score Earned For Equation #{row + 1}: +{points}, (duration: {duration:F2}, Min-Max = [{min},{max}]");
        _questionStartTime = TimeRemaining;
        // Added apart from the effect: without a PointsManager the score still counts, and the
        // method returns null.
        ScoreEarned += points;
        var effect = PointsManager
            ?.GetPooledObject()
            ?.SetPointsValue(points)
            .SetStartPositionWorldSpace(rows[row].Slot(RowLength - 1).WorldPosition);
        return FlyTo(pointsPlace, effect);
    }

    private Sequence? AddTimeBonus()
    {
        var points = MG_pointsToCome;
        Log.Info(
            $"MG_CalculatePoints: scoreEarned += {points}  (time left: {TimeRemaining:F2} sec, maxEarned = {_gameConfig.maxTimeBonus}]"
        );
        MG_land(points);
        var effect = (PointsManager?.GetPooledObject(PointsDisplayManager.LabeledVfxKey) as LabeledPointsVfx)
            ?.SetLabel("Bonus score")
            .SetPointsValue(points)
            .SetStartPositionLocalSpace(Vector2.Zero);
        return FlyTo(bonusPlace, effect);
    }

    private static Sequence? FlyTo(Node place, DefaultPointsVfx? effect) =>
        effect?.SetMoveDistance(effect.Node.Parent!.ToLocal(place.WorldPosition) - effect.LocalSpaceStartLocation).Animate();

    private void MarkNextSlot()
    {
        var next = Array.IndexOf(_placed, null);
        for (var i = 0; i < rows.Length; i++)
        {
            // The column is counted from the start of the row, so it may lie outside it: with slot
            // 4 next, the rows get 4, 1 and -2. Once all slots are full, the rows get true and -1.
            rows[i]
                .SetHighlighted(
                    next < 0 || next >= i * RowLength,
                    next < 0 ? -1 : next - i * RowLength,
                    _placed[i * RowLength + RowLength - 1] is not null,
                    _late
                );
        }
    }
}
