using System.Numerics;

namespace Velmora;

/// <summary>Find the missing partner of each base in a strand, one after another.</summary>
public sealed class MG_dna2 : MiniGameController<MG_dna2.DnaConfig>
{
    internal const int dnaLength = 20;

    /// <summary>Number of pairs that are complete from the start.</summary>
    internal const int Begun = 5;

    /// <summary>Row at which the current pair stops, counted from 0 at the top.</summary>
    private const int RestingRow = 2;

    /// <summary>Speed of the strand in rows per second, for each row between the current pair and its resting row.</summary>
    private const float GlideSpeed = 8;

    private const float MarkerDistance = 1000,
        MarkerTime = 0.07f,
        FreezeTime = 1,
        MarkFading = 0.1f;

    public interface IModData : IBackgroundModData, IGameOptions;

    public sealed class DnaConfig : TimerGameConfig, IModData
    {
        public Gradient gradient { get; set; } = new("#0CCCAD", "#00548E");

        /// <summary>Points for a pair that took the whole time. The defaults reward slow pairs; the record of the game rewards fast ones.</summary>
        public int equationScoreMin = 1000;

        /// <summary>Points for a pair that took no time.</summary>
        public int equationScoreMax = 10;

        public int maxTimeBonus = 2000;

        public override void Clamp() => timer = Math.Max(timer, 1);

        public int PairPoints(float seconds) => SpeedPoints.Between(equationScoreMax, equationScoreMin, seconds / timer);

        public int TimeBonus(float seconds) => SpeedPoints.Between(maxTimeBonus, 0, seconds / timer);
    }

    internal DnaBase[] answerButtons = [];
    internal BasePairWG[] pairs = [];
    internal float rowHeight;

    /// <summary>Layers that move with the strand, behind and in front of the fog.</summary>
    internal Node dnaTF = null!,
        front = null!;

    /// <summary>Gold frame around the current pair.</summary>
    internal Node polymeraseSPT = null!;

    /// <summary>Fog at both ends of the window, and its position on the board from 0 (top) to 1 (bottom).</summary>
    internal (Box Strip, float Down)[] fog = [];
    internal AnswerPointerWG answerPointer = null!;

    private int currentPairI,
        _inARow;
    private float dnaY,
        questionStartTime;
    private double mistakeWaitUntil;

    public override string MgKey => "dna2";

    private bool IsFinished => currentPairI == dnaLength;

    protected override (int Right, int Of) MG_achieved => (currentPairI - Begun, dnaLength - Begun);
    protected override string MG_achievedWhat => "pairs";

    /// <summary>The right button for the current pair.</summary>
    internal DnaBase? Next =>
        IsFinished || pairs[0].First == 0
            ? null
            : answerButtons.First(button => button.Letter == DnaStrand.Partner(pairs[currentPairI].First));

    protected override void MG_awake()
    {
        foreach (var button in answerButtons)
            button.Node.Get<ClickReaction>()!.Clicked += () => OnClick(button);
    }

    protected override void MG_initGame()
    {
        MG_tutorialText = "Match A with T, C with G\nto complete the string";
        DressFog();
        currentPairI = Begun;
        (questionStartTime, _inARow) = (0, 0);
    }

    /// <summary>Colours the fog like the background, so that the ends of the strand fade into it.</summary>
    private void DressFog()
    {
        foreach (var (i, (strip, down)) in fog.Index())
        {
            // Slightly lighter, because the background has rays of light.
            var color = Rgba.Lerp(_gameConfig.gradient.At(down), Rgba.White, 0.04f);
            strip.Style = new() { Gradient = new([new(color, 0)], [new(1 - i, 0), new(i, 1)]) };
        }
    }

    protected override IEnumerator<Wait> MG_startGame()
    {
        foreach (var (i, acid) in DnaStrand.Make(dnaLength, MG_Random).Index())
            pairs[i].Show(acid, complete: i < Begun);
        dnaY = 0;
        polymeraseSPT.On = true;
        polymeraseSPT.Position = new(MarkerDistance, RowY(currentPairI));
        MarkDue();
        yield break;
    }

    private float RowY(int row) => pairs[row].Node.Position.Y;

    /// <summary>Draws the current pair and its frame above the fog, and the other pairs below it.</summary>
    private void MarkDue()
    {
        for (var i = 0; i < pairs.Length; i++)
        {
            var due = i == currentPairI;
            pairs[i].Group.Alpha = due ? 1 : 0.5f;
            pairs[i].Node.SetParent(due ? front : dnaTF, Keep.Local);
        }
    }

    protected override void OnFrame()
    {
        if (!polymeraseSPT.On || App.Clock.Time < mistakeWaitUntil || IsFinished)
            return;
        var goal = (currentPairI - RestingRow) * rowHeight;
        var away = MathF.Ceiling((goal - dnaY) / rowHeight);
        dnaY = MathF.Min(dnaY + GlideSpeed * away * rowHeight * App.Clock.Delta, goal);
        dnaTF.Position = dnaTF.Position with { Y = dnaY };
        front.Position = front.Position with { Y = dnaY };
        var left = MathF.Exp(-App.Clock.Delta / MarkerTime);
        var due = new Vector2(0, RowY(currentPairI));
        polymeraseSPT.Position = due + (polymeraseSPT.Position - due) * left;
    }

    private void OnClick(DnaBase button)
    {
        if (!MG_playing || App.Clock.Time < mistakeWaitUntil || IsFinished)
            return;
        _soundManager.PlaySound(MiniGameSoundId.Bubble);
        MG_pulseClickedButton(button.Node, 0.2f, 0.2f, resetScaleBefore: true);
        var pair = pairs[currentPairI];
        if (!pair.TryAcidMatch(button.Letter))
        {
            mistakeWaitUntil = App.Clock.Time + FreezeTime;
            _inARow = 0;
            answerPointer.Show(Next!.Body, button.Body);
            answerPointer.Hide(this, FreezeTime - MarkFading, MarkFading);
            MG_processWrongAnswer(false);
            return;
        }
        _scoreBubbleTarget = pair.scoreBubblePOS;
        var effect = ScoreEarnedPerCompletedPair();
        _soundManager.PlaySound(MiniGameSoundId.CorrectAnswer, MG_risingPitch(_inARow++));
        currentPairI++;
        if (IsFinished)
            Run(Finish(effect));
        else
            MarkDue();
    }

    private IEnumerator<Wait> Finish(Sequence? effect)
    {
        _gridTimer.StopTimer();
        MG_pointsToCome = _gameConfig.TimeBonus(_gridTimer.CurrentTime);
        LightUp();
        yield return Wait.Seconds((effect?.Duration ?? 0) / 2);
        yield return Wait.Seconds(ScoreForCompletion()?.Duration ?? 0);
        _gameIsCompleted = true;
        Log.Info("OnClick _gameIsCompleted = true");
    }

    /// <summary>Moves the finished strand back into view and lights up its pairs from the last to the first.</summary>
    private void LightUp()
    {
        foreach (var strand in (ReadOnlySpan<Node>)[dnaTF, front])
            strand.MoveYTo((dnaLength - 1 - Begun) * rowHeight, 0.6f).Ease(Ease.InOutSine);
        for (var i = 0; i < pairs.Length; i++)
        {
            var delay = 0.08f * (pairs.Length - 1 - i);
            pairs[i].Group.FadeTo(1, 0.2f).Delay(delay);
            pairs[i].Node.PunchScale(0.12f, 0.3f, 1, 0).Delay(delay);
        }
    }

    private Sequence? ScoreEarnedPerCompletedPair()
    {
        var (elapsed, min, max) = (questionStartTime - TimeRemaining, _gameConfig.equationScoreMin, _gameConfig.equationScoreMax);
        var points = _gameConfig.PairPoints(elapsed);
        Log.Info($"Score Earned For Pair #{currentPairI}: +{points}, (duration: {elapsed:F2}, Min-Max = [{min},{max}]");
        questionStartTime = TimeRemaining;
        ScoreEarned += points;
        return ShowPointVfx(points);
    }

    private Sequence? ScoreForCompletion()
    {
        var (bonus, max) = (MG_pointsToCome, _gameConfig.maxTimeBonus);
        Log.Info($"MG_CalculatePoints: scoreEarned += {bonus}  (time left: {TimeRemaining:F2} sec, maxEarned = {max}]");
        MG_land(bonus);
        if (PointsManager?.GetPooledObject(PointsDisplayManager.LabeledVfxKey) is not LabeledPointsVfx effect)
            return null;
        return effect.SetLabel("Bonus score").SetPointsValue(bonus).SetStartPositionLocalSpace(Vector2.Zero).Animate();
    }

    protected override void MG_hurry(bool late) => polymeraseSPT.Breathe(late);

    protected override void MG_rest(bool timeIsUp)
    {
        foreach (var strand in (ReadOnlySpan<Node>)[dnaTF, front])
            strand.PunchPlace(new(24, 0), 0.4f, 1, 0);
    }
}
