/*
 * Runs a round in which each question is one knife thrown at a turning wheel. PreloadAssetsRoutine
 * clones one knife per question, MG_prepareQuestion moves the queue up and draws a new direction,
 * a tap starts the flight, and Land decides between a hit and a clash. MG_processAnswer then
 * reports whether the knife sticks, and after the last one it stops the wheel and schedules Burst.
 * The state of a knife lies in its angle, which Land and Fall write and the clash tests read. A
 * knife changes its parent on the way: queue, wheel, then the fallen or the bursting pieces.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Throw knives at a turning wheel, one after another. None may hit a knife that already sticks.</summary>
public sealed class MG_KnivesOut : MiniGameController<MG_KnivesOut.KnivesOutConfig>, IPointerDown, IPreviewScreenshotTaker
{
    private const float _radius = 200,
        QueueStep = 60,
        FlightTime = 0.1f,
        Standstill = 1,
        LastLook = 0.7f,
        BurstTime = 0.8f;
    private const int Fragments = 7,
        SweetsForKnife = 3,
        SweetsForStreak = 8;

    /// <summary>Hits in a row that shake sweets out of the wheel.</summary>
    private const int Streak = 5;

    /// <summary>Degrees of free space up to which a hit is a close call.</summary>
    private const float CloseCall = 8;

    /// <summary>On the hub, where the text covers neither the gaps nor the flying dart.</summary>
    private static readonly Vector2 PraisePlace = new(0, 120);
    private const float ShortestTurn = 0.5f,
        LongestTurn = 60;

    /// <summary>Colours of the light behind the wheel, which changes with every knife.</summary>
    private static readonly Rgba[] Lights = ["#FFE9B0", "#FFD0E4", "#C9FFF1", "#CFEFFF"];

    public interface IModData : IPictureGround, IGameOptions
    {
        ConfigurableMinigameAssetInfo wheelInfo { get; set; }
        ConfigurableMinigameAssetInfo projectileInfo { get; set; }

        /// <summary>Seconds for a full turn of the wheel.</summary>
        float period { get; set; }
    }

    public sealed class KnivesOutConfig : QuestionGameConfig, IModData
    {
        public ConfigurableMinigameAssetInfo wheelInfo { get; set; } = new() { key = KnivesOutAssets.StockWheel };
        public ConfigurableMinigameAssetInfo projectileInfo { get; set; } = new() { key = KnivesOutAssets.StockKnife };
        public ConfigurableMinigameAssetInfo? backgroundInfo { get; set; }
        public Gradient gradient { get; set; } = new("#1877F2", "#33CCCC");
        public float period { get; set; } = 2;

        /// <summary>
        /// At least one question guarantees a knife to throw, and the lower limit of the period
        /// keeps the speed of the wheel from dividing by zero. NaN is tested first because
        /// Math.Clamp would pass it through.
        /// </summary>
        public override void Clamp()
        {
            questions = Math.Max(questions, 1);
            period = float.IsNaN(period) ? 2 : Math.Clamp(period, ShortestTurn, LongestTurn);
            base.Clamp();
        }
    }

    internal KnifeWG knifeSPTtempate = null!;

    /// <summary>Area that the wheel has to fit into.</summary>
    internal Node _circleParent = null!;

    /// <summary>Holds the thrown knives, and jumps when one hits.</summary>
    internal Node _circleCenter = null!;

    internal Node _circleRotation = null!;
    internal Node wheelGRP = null!;
    internal Lamp lamp = null!;
    internal SpritePicture explosionTFtemplate = null!;
    internal Node explosionParentTF = null!;
    internal string explosionSFX = "";

    /// <summary>Holds the knives that fall off.</summary>
    internal Node _canvas = null!;

    internal Emitter sparks = null!;

    /// <summary>Sweets that fly out of the wheel.</summary>
    internal Emitter sweets = null!;
    internal Praise praise = null!;
    internal Spectator penguin = null!;
    internal Camera _camera = null!;

    /// <summary>Degrees of the wheel that a knife takes up.</summary>
    public float knifeAngleSpan = 30;

    /// <summary>
    /// The position in the list equals both the index of the knife and the number of its question.
    /// Fallen knives stay in it.
    /// </summary>
    private readonly List<KnifeWG> knives = [];
    private KnifeWG _currentKnife = null!;
    /// <summary>
    /// A direction of 0 stops the wheel for the burst; the next question draws 1 or -1 again.
    /// </summary>
    private int rotationDirection = 1,
        currentColorIndex,
        _inARow;
    private float angle = 1,
        circleRotationDuration = 2;
    /// <summary>
    /// Time until which the wheel pauses after a clash. Negative infinity means no pause.
    /// </summary>
    private double rotationStartTime = double.NegativeInfinity;

    public override string MgKey => "knivesout";
    public List<MinigameScreenshot> Screenshots { get; } = [];
    public bool ScreenshotsEnabled { get; set; }

    internal IReadOnlyList<KnifeWG> Knives => knives;
    /// <summary>
    /// Brings the angle into 0 to 360 for both directions. An angle of -30 stays -30 after the
    /// first remainder, and adding 360 makes it 330.
    /// </summary>
    internal float WheelAngle => (_circleRotation.Angle % 360 + 360) % 360;

    /// <summary>Whether a knife thrown now would stick. The wheel turns on while it flies.</summary>
    internal bool IsFree(float margin = 0)
    {
        // Degrees that the wheel turns during the flight. With a period of 2 seconds this is 360 /
        // 2 * 0.1 = 18.
        var turn = Stands ? 0 : rotationDirection * 360 / circleRotationDuration * FlightTime;
        return !knives.Exists(knife => knife.Sticks && KnifeWheel.Clash(WheelAngle + turn, knife.angle, knifeAngleSpan + 2 * margin));
    }

    private bool Stands => rotationDirection == 0 || App.Clock.Time < rotationStartTime;
    private Node Holder => knifeSPTtempate.Node.Parent!;

    protected override void MG_awake()
    {
        knifeSPTtempate.Node.On = false;
        explosionTFtemplate.Node.On = false;
    }

    protected override void MG_initGame()
    {
        _circleRotation.Angle = 0;
        explosionParentTF.Position = Vector2.Zero;
        MG_tutorialText = "Tap to throw knives.\nAvoid collisions!";
        MG_defaultAnimationForCorrectAnswer = false;
        // Both delays are set anew for each round, because MG_processAnswer raises them at the
        // last knife. The 1.1 seconds outlast the fall and the standstill, which take 1 second
        // each.
        MgCorrectAnswerDelay = 0;
        MgWrongAnswerDelay = 1.1f;
        // No pause, because the bursting wheel already ends the round.
        MgEndPause = 0;
        circleRotationDuration = _gameConfig.period;
        Screenshots.Clear();
        _inARow = 0;
        FitWheel();
    }

    private void FitWheel()
    {
        var room = _circleParent.Box.Size;
        // The queue gets the same scale as the wheel, so a knife keeps its size when it changes
        // from one to the other. An area of 490 and a height of 400 give 1.225.
        _circleCenter.Scale = Holder.Scale = new(MathF.Min(room.X, room.Y) / _circleCenter.Box.Height);
    }

    protected override async Task PreloadAssetsRoutine()
    {
        // Knives may hang in the queue, the wheel or the fallen pieces, so they are collected from
        // the list and not from one parent. ToList makes a copy before anything is destroyed.
        foreach (var old in wheelGRP.Children.Concat(knifeSPTtempate.art.Children).Concat(knives.Select(knife => knife.Node)).ToList())
            old.Destroy();
        knives.Clear();
        await Task.WhenAll(
            GameItems.LoadOne(_assetManager, wheelGRP, _gameConfig.wheelInfo, KnivesOutAssets.StockWheel),
            GameItems.LoadOne(_assetManager, knifeSPTtempate.art, _gameConfig.projectileInfo, KnivesOutAssets.StockKnife),
            GameItems.LoadBackground(_assetManager, Ground.Node, _gameConfig.backgroundInfo)
        );
        // Cloning has to wait for the loading above, since each knife copies the art from the
        // template.
        for (var i = 0; i < _gameConfig.questions; i++)
        {
            var node = knifeSPTtempate.Node.Clone(Holder);
            (node.Name, node.Position, node.On) = ($"Knife{i:D2}", new(-1000, 0), true);
            // Far to the left of the tray, from where the first question lets the knives slide in.
            // They are switched on because the template is off.
            var knife = node.Get<KnifeWG>()!;
            knife.index = i;
            knives.Add(knife);
        }
        wheelGRP.On = true;
    }

    protected override void MG_prepareQuestion(int qi)
    {
        FitWheel();
        (var nextLight, rotationDirection) = KnifeWheel.Turn(MG_Random);
        // A step of 1 or 2 among four lights never gives the same light twice in a row. From 3, a
        // step of 2 leads to 5 % 4 = 1.
        currentColorIndex = (currentColorIndex + nextLight) % Lights.Length;
        lamp.ColorTo(Lights[currentColorIndex], 0.3f);
        // The current knife goes to 0, the next ones to -60, -120 and so on. Knives already thrown
        // are left where they are.
        for (var i = qi; i < knives.Count; i++)
            knives[i].Node.MoveTo(new(-QueueStep * (i - qi), 0), FlightTime);
        _currentKnife = knives[qi];
        // The streak equals qi only if all earlier knives hit. With five knives this is question 4
        // after four hits; games of one or two knives get no such call.
        if (qi > 1 && qi == knives.Count - 1 && _inARow == qi)
            praise.Show("One more!", PraisePlace, 1);
    }

    protected override void OnFrame()
    {
        if (Stands)
            return;
        // Grows without limit, and WheelAngle does the wrapping. While the wheel stands nothing is
        // added, so it later goes on from the same place.
        angle += rotationDirection * 360 / circleRotationDuration * App.Clock.Delta;
        _circleRotation.Angle = angle;
    }

    void IPointerDown.OnPointerDown(PointerEvent e)
    {
        // A second tap during the flight is ignored, because waiting ends only when the knife
        // lands.
        if (!MG_waitForAnswer || _currentKnife.thrown)
            return;
        var node = _currentKnife.Node;
        // The knife may still be sliding up the queue. That movement would disturb the flight, so
        // it is ended and the knife put exactly at the start.
        Tweens.KillAll(node);
        _currentKnife.art.Rock(false);
        node.Position = Vector2.Zero;
        // This node does not turn, so the knife flies straight. Land hands it to the turning node.
        node.SetParent(_circleCenter, Keep.Place);
        node.Index = 0;
        _currentKnife.thrown = _currentKnife.wind.On = true;
        _soundManager.PlaySound(MiniGameSoundId.Shfff);
        node.MoveYTo(-_radius, FlightTime).Ease(Ease.Linear).OnEnd(Land);
    }

    private void Land()
    {
        var knife = _currentKnife;
        knife.wind.On = false;
        knife.Node.SetParent(_circleRotation, Keep.Place);
        // Behind the wheel, so that only its end is visible.
        knife.Node.Index = 0;
        // From here on the knife counts as sticking, until Fall marks it otherwise.
        knife.angle = WheelAngle;
        MG_waitForAnswer = false;
        Tweens.KillAll(_circleCenter);
        _circleCenter.MoveYTo(0, 0.4f).From(20).Ease(Ease.OutElastic);
        sparks.Burst(10);

        // Take leaves out the knife itself, which would clash with its own angle. With a span of
        // 34, angles of 10 and 355 are 15 degrees apart and clash, while 10 and 350 do not.
        var hit = knives
            .Take(knife.index)
            .FirstOrDefault(earlier => earlier.Sticks && KnifeWheel.Clash(knife.angle, earlier.angle, knifeAngleSpan));
        if (hit == null)
        {
            _soundManager.PlaySound(MiniGameSoundId.Bubble, MG_risingPitch(knives.Count(other => other.Sticks) - 1));
            // Raised before Shine and CheerStreak, which both read it.
            _inARow++;
            Shine(1.25f);
            CheerCloseCall(knife);
            if (_inARow % Streak == 0)
                CheerStreak();
            else
                penguin.Nod();
            return;
        }
        _inARow = 0;
        penguin.Pity();
        Fall(knife, 1);
        // The knife that was hit falls too, to the other side, and its place on the wheel becomes
        // free.
        Fall(hit, -1);
        _soundManager.PlaySound(MiniGameSoundId.WrongAnswer);
        _camera.Shake(0.3f, 9);
        Shine(0);
        rotationStartTime = App.Clock.Time + Standstill;
    }

    /// <summary>Praises a knife that just fitted in. The knives beside it tremble.</summary>
    private void CheerCloseCall(KnifeWG knife)
    {
        // Land has already ruled out anything closer than 17 degrees, so the wider span of 34 + 16
        // = 50 finds knives 17 to 25 degrees away. Two such neighbours mean that the knife went in
        // between them.
        var near = knives.FindAll(other =>
            other != knife && other.Sticks && KnifeWheel.Clash(knife.angle, other.angle, knifeAngleSpan + 2 * CloseCall)
        );
        if (near.Count == 0)
            return;
        foreach (var other in near.Append(knife))
            other.art.PunchAngle(9, 0.5f);
        sparks.Burst(24);
        praise.Show(near.Count > 1 ? "What a shot!" : "Close!", PraisePlace, 0.9f);
    }

    private void CheerStreak()
    {
        penguin.Cheer();
        praise.Show($"{_inARow} in a row!", PraisePlace, 1.1f);
        // The sweets fall beside the wheel, so that the next gap stays visible.
        for (var i = 0; i < SweetsForStreak; i++)
        {
            var side = i % 2 == 0 ? -1 : 1;
            // Even sweets go left, odd ones right, with a growing push from (-100, 200) for the
            // first to (205, 760) for the last, so that they spread out.
            sweets.Throw(new(side * 215, 0), new(side * (100 + 15 * i), 200 + 80 * i));
        }
        _soundManager.PlaySound("checkpoint", MG_risingPitch(_inARow / Streak));
    }

    /// <summary>Lets the light flare up, or go out for a moment. It grows with the hits in a row.</summary>
    private void Shine(float scale)
    {
        var size = 1 + 0.05f * _inARow;
        Tweens.KillAll(lamp.Node);
        // After five hits the size is 1.25, and a flare of 1.25 starts at about 1.56 and shrinks
        // to it. A scale of 0 starts dark and returns during the standstill.
        lamp.Node.ScaleTo(size, scale > 0 ? 0.4f : Standstill).From(new(scale * size)).Ease(scale > 0 ? Ease.OutQuad : Ease.InQuint);
    }

    protected override bool MG_processAnswer()
    {
        // The answer came before the knife landed. It is taken out of the queue or the flight and
        // dropped here; after a clash the angle is already Fallen, so it does not fall twice.
        if (_currentKnife.angle == KnifeWG.NotStuck)
        {
            Tweens.KillAll(_currentKnife.Node);
            _currentKnife.thrown = true;
            _inARow = 0;
            penguin.Pity();
            Fall(_currentKnife, 1);
        }
        if (_currentKnife.index + 1 == knives.Count)
        {
            // Show the last knife on the wheel before the wheel bursts.
            rotationDirection = 0;
            if (knives.TrueForAll(knife => knife.Sticks))
                praise.Show("All of them!", PraisePlace, LastLook + 0.6f);
            // Burst starts after 0.7 seconds and its longest animation takes 0.9, so 1.7 seconds
            // let it finish.
            MgCorrectAnswerDelay = MgWrongAnswerDelay = LastLook + 1;
            CallLater(Burst, LastLook);
        }
        return _currentKnife.Sticks;
    }

    private void Fall(KnifeWG knife, int direction)
    {
        var node = knife.Node;
        // Ends Sticks, so the knife no longer blocks a gap or counts as a hit.
        knife.angle = KnifeWG.Fallen;
        knife.wind.On = false;
        node.SetParent(_canvas, Keep.Place);
        node.SpinTo(direction * MG_Random.Range(100, 300), 1);
        node.MoveYTo(-1000, 1).Ease(Ease.OutSine);
        // Hidden rather than destroyed, because the list still refers to it until the next
        // loading.
        node.MoveXTo(direction * MG_Random.Range(100, 600), 1).OnEnd(() => node.On = false);
    }

    private void Burst()
    {
        _soundManager.PlaySound(explosionSFX);
        _camera.Shake(0.5f, 12);
        sweets.Burst(SweetsForKnife * knives.Count(knife => knife.Sticks));
        foreach (var knife in knives.Where(knife => knife.Sticks))
        {
            knife.Node.SetParent(explosionParentTF, Keep.Place);
            // Positions are measured from the middle of the burst, so multiplying them drives the
            // knives straight outwards.
            knife.Node.MoveTo(4 * knife.Node.Position, BurstTime).Ease(Ease.OutQuad);
            knife.Node.ScaleTo(0, 0.9f).Ease(Ease.InQuad);
        }
        for (var i = 0; i < Fragments; i++)
        {
            // Seven pieces lie about 51 degrees apart. The random shift of 0.3 radians, about 17
            // degrees, is less than half of that, so they keep their order around the circle.
            var direction = i * MathF.Tau / Fragments + MG_Random.Range(-0.3f, 0.3f);
            var (sin, cos) = MathF.SinCos(direction);
            var piece = explosionTFtemplate.Node.Clone(explosionParentTF);
            (piece.Position, piece.Angle) = (100 * new Vector2(cos, sin), direction * 360 / MathF.Tau);
            piece.Scale = new(MG_Random.Range(0.7f, 1.3f));
            piece.On = true;
            piece.MoveTo(6 * piece.Position, BurstTime).Ease(Ease.OutQuad);
            piece.ScaleTo(0, 0.9f).Ease(Ease.OutQuad).OnEnd(piece.Destroy);
        }
        // Sinks the whole group while its pieces fly apart. MG_initGame puts it back.
        explosionParentTF.MoveYTo(-600, BurstTime).Ease(Ease.InQuad);
        wheelGRP.On = false;
        // Stop an animation that a clash may have started.
        Tweens.KillAll(lamp.Node);
        lamp.Node.ScaleTo(0, BurstTime);
    }

    protected override void MG_hurry(bool late)
    {
        // A thrown knife is left alone, as the tap has already ended its rocking.
        if (!_currentKnife.thrown)
            _currentKnife.art.Rock(late, 5, period: 0.2f);
    }
}
