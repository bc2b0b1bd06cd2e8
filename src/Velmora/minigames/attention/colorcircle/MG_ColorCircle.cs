using System.Numerics;

namespace Velmora;

/// <summary>Shoot the ball when the gate of its colour is at the bottom of the turning ring.</summary>
public sealed class MG_ColorCircle : MiniGameController<MG_ColorCircle.ColorCircleConfig>, IPreviewed, IPointerDown
{
    private const float radius = 140,
        ballTravelDuration = 0.2f;
    private const float NearestBall = 100,
        FarthestBall = 300,
        FastestSpin = 5;
    private const float RestTime = 0.5f,
        HopHeight = 30,
        HopPeriod = 0.5f,
        ShakeWidth = 20;

    /// <summary>Screen units for one unit of `radius` and of the ball's distance.</summary>
    internal const float Unit = 1.9f;

    public interface IModData : IGameOptions
    {
        ConfigurableMinigameAssetInfo ballInfo { get; set; }
        Rgba laneColor { get; set; }

        /// <summary>Colours of the four gates.</summary>
        Rgba[] colors { get; set; }
    }

    public sealed class ColorCircleConfig : QuestionGameConfig, IModData
    {
        private static readonly Rgba[] Stock = ["#AFC233", "#E17CF4", "#34BECE", "#FDB306"];

        public ConfigurableMinigameAssetInfo ballInfo { get; set; } = new() { key = Targets.Stock };
        public Rgba laneColor { get; set; } = "#FCF7FF";
        public Rgba[] colors { get; set; } = Stock;

        /// <summary>Time for a full turn, in tenths of a second.</summary>
        public float spinSpeed { get; set; } = 20;

        /// <summary>Distance from the ring to the ball.</summary>
        public float ballDistance { get; set; } = FarthestBall;

        /// <summary>
        /// Gates need different colours, and the ring must be fast enough for each gate to pass the bottom twice before the time
        /// is up.
        /// </summary>
        public override void Clamp()
        {
            questions = Math.Max(questions, 1);
            base.Clamp();
            if (colors is not { Length: ColorCircleQuestions.Gates } || colors.Distinct().Count() < colors.Length)
                colors = Stock;
            spinSpeed = float.IsNaN(spinSpeed) ? 20 : Math.Clamp(spinSpeed, FastestSpin, FastestSpin * timer);
            ballDistance = float.IsNaN(ballDistance) ? FarthestBall : Math.Clamp(ballDistance, NearestBall, FarthestBall);
        }
    }

    /// <summary>Backgrounds on which a ball of the given colour is easy to see.</summary>
    internal static readonly (Rgba srcColor, Gradient gradient)[] _bgGradientMappings =
    [
        ("#AFC233", new("#57D6B4", "#0F6C7C")),
        ("#E17CF4", new("#A99BFF", "#4A35A8")),
        ("#34BECE", new("#FF9FC4", "#A83A78")),
        ("#FDB306", new("#FFB27A", "#DE4A4A")),
    ];

    internal GateRing ring = null!;
    internal Box[] laneColorGraphics = [];
    internal Node middle = null!,
        lane = null!,
        ballTF = null!,
        gate = null!,
        ballStart = null!;
    internal SpritePicture _targetAsset = null!;
    internal ParticlesBurst particlesBurst = null!,
        particlesBurstARC = null!;
    internal Trail trail = null!;
    internal LaneArrows arrows = null!;

    /// <summary>Spectators that react to the answers and hop when the time is nearly up.</summary>
    internal Spectator[] crowd = [];

    private ConfigurableMinigameAsset? _ballAsset;
    private ColorCircleQuestions _questions = null!;
    private Rgba[] _colors = [];
    private int currentColorIndex,
        rotationDirection = 1,
        _question;
    private float _speed = 1;
    private bool _success;

    /// <summary>The wrong gate that the ball hit; null when it hit none.</summary>
    private int? _missed;

    public override string MgKey => "colorcircle";

    /// <summary>True if a ball that is shot now reaches the right gate.</summary>
    internal bool HitsNow
    {
        get
        {
            var now = ring.Turn;
            ring.Turn += TurnsPerSecond * 360 * FlightToRing;
            var hits = ring.GateBelow == currentColorIndex;
            ring.Turn = now;
            return hits;
        }
    }

    private float TurnsPerSecond => rotationDirection * _speed * 10 / _gameConfig.spinSpeed;
    public bool IsPreview { private get; set; }

    /// <summary>Distance from the ring to the ball. A preview uses the shortest, so that everything is larger.</summary>
    private float Distance => IsPreview ? NearestBall : _gameConfig.ballDistance;

    private float FlightToRing => ballTravelDuration * Distance / (Distance + radius);
    private float FlightInside => ballTravelDuration - FlightToRing;
    private Vector2 Start => new(0, -(Distance + radius) * Unit);

    protected override async Task PreloadAssetsRoutine()
    {
        _ballAsset?.Node.Destroy();
        _ballAsset = await GameItems.LoadOne(_assetManager, ballTF, _gameConfig.ballInfo, Targets.Stock);
        _ballAsset.Node.On = true;
    }

    protected override void MG_initGame()
    {
        MG_tutorialText = "Enter the circle\nthrough the correct color!";
        MG_defaultAnimationForCorrectAnswer = false;
        _questions = new(MG_Random);
        _speed = 1;
        var lane = _gameConfig.laneColor;
        foreach (var graphic in laneColorGraphics)
        {
            var style = graphic.Style;
            graphic.Style = style with { Fill = lane.WithAlpha(style.Fill.A), BorderColor = lane.WithAlpha(style.BorderColor.A) };
        }
        arrows.Color = lane;
        _colors = _gameConfig.colors;
        ring.Paint(_colors);
        particlesBurst.SetColors(_colors);
        ballStart.Box.Place = ballTF.Box.Place = Start;
        FillBoard();
    }

    /// <summary>Scales ring, lane and ball so that they fill the board at any ball distance.</summary>
    private void FillBoard()
    {
        const float ringReach = 312,
            side = ColorCircleTemplate.LaneWidth;
        var distance = -Start.Y;
        lane.At(-side / 2, -side / 2, side, distance + side);
        arrows.Node.At(-side / 2, ringReach, side, distance - ringReach - side / 2);
        var (room, height) = (GameBoard.Bottom - GameBoard.Top, ringReach + distance + side / 2);
        var scale = MathF.Min(Look.Content / 2 / ringReach, room / height);
        middle.Scale = new(scale);
        middle.At(Look.Width / 2, GameBoard.Top + (room - height * scale) / 2 + ringReach * scale, 0, 0);
    }

    protected override void OnFrame() => ring.Turn += App.Clock.Delta * TurnsPerSecond * 360;

    protected override void MG_prepareQuestion(int i)
    {
        var question = _questions.Next();
        _question = i;
        currentColorIndex = question.Gate;
        if (question.Turns)
            rotationDirection = -rotationDirection;
        (_success, _missed) = (false, null);
        ring.Mark(null, null);

        var color = _colors[currentColorIndex];
        (_ballAsset as TintableMinigameAsset)?.Setup(color);
        _targetAsset.Color = color;
        particlesBurstARC.SetColor(color);
        (trail.StartColor, trail.EndColor) = (Rgba.Lerp(color, Rgba.White, 0.35f).WithAlpha(0.85f), color.WithAlpha(0));
        var mapped = _bgGradientMappings.FirstOrDefault(mapping => mapping.srcColor == color).gradient;
        Ground.Gradient = mapped ?? GenerateProceduralGradient(color);

        Tweens.KillAll(ballTF);
        trail.Emitting = false;
        ballTF.Box.Place = Start;
        ballTF.On = true;
        ballTF.ScaleTo(1, 0.2f).From(default).Ease(Ease.OutBack);
    }

    /// <summary>A gradient in the hue of the colour, with a saturation that differs from it.</summary>
    internal static Gradient GenerateProceduralGradient(Rgba color)
    {
        var value = MathF.Max(color.R, MathF.Max(color.G, color.B));
        var saturation = value <= 0 ? 0 : 1 - MathF.Min(color.R, MathF.Min(color.G, color.B)) / value;
        var (from, to) = saturation switch
        {
            < 0.25f => (saturation + 0.3f, saturation),
            > 0.75f => (saturation, saturation + 0.15f),
            _ => (saturation + 0.15f, saturation - 0.15f),
        };
        return new(With(from), With(to));

        // A grey has no hue: use red.
        Rgba With(float strength) =>
            saturation <= 0
                ? new(value, value * (1 - strength), value * (1 - strength))
                : new(Channel(color.R, strength), Channel(color.G, strength), Channel(color.B, strength));

        float Channel(float channel, float strength) => value - (value - channel) * strength / saturation;
    }

    public void OnPointerDown(PointerEvent e) => ShootOnClick();

    /// <summary>
    /// Shoots the ball. A press during a flight starts it again from the beginning. Presses do nothing once a ball has passed its
    /// gate.
    /// </summary>
    private void ShootOnClick()
    {
        if (!MG_waitForAnswer || !MG_playing || _success)
            return;
        _soundManager.PlaySound("SFX_BubbleShoot");
        var question = _question;
        Tweens.KillAll(ballTF);
        ballTF.Scale = Vector2.One;
        ballTF.Box.Place = Start;
        trail.Emitting = true;
        ballTF.PlaceTo(new(0, -radius * Unit), FlightToRing).Ease(Ease.Linear);
        CallLater(() => Arrive(question), FlightToRing);
    }

    private void Arrive(int question)
    {
        if (question != _question || !MG_waitForAnswer || !MG_playing)
            return;
        _success = ring.GateBelow == currentColorIndex;
        Tweens.KillAll(ballTF);
        if (_success)
        {
            particlesBurstARC.AnimateParticleFX(gate, 0, 0.3f, 80 * Unit, true);
            ballTF.PlaceTo(Vector2.Zero, FlightInside).Ease(Ease.Linear).OnEnd(Enter);
            return;
        }
        _missed = ring.GateBelow;
        _soundManager.PlaySound("bubbleBounce");
        MG_wrongAnswerShake(ring.Node, ShakeWidth);
        MG_waitForAnswer = false;
        trail.Emitting = false;
        ballTF.PlaceTo(Start, FlightInside).Ease(Ease.OutCubic);
    }

    private void Enter()
    {
        trail.Emitting = false;
        ballTF.On = false;
        MG_pulseClickedButton(_targetAsset.Node, 0.2f, 0.2f, false);
        particlesBurst.AnimateParticleFX(_targetAsset.Node, 0, 0.3f, 80 * Unit, true);
        MG_waitForAnswer = false;
    }

    protected override bool MG_processAnswer()
    {
        if (_success)
        {
            foreach (var guest in crowd)
                guest.Cheer();
            return true;
        }
        ring.Mark(currentColorIndex, _missed);
        foreach (var guest in crowd)
            guest.Pity();
        return false;
    }

    protected override void MG_hurry(bool late)
    {
        ballStart.Breathe(late, 1.25f, HopPeriod);
        foreach (var guest in crowd)
            guest.Hurry(late);
        CancelCalls(Hop);
        if (late)
            CallLater(Hop, 0, HopPeriod);
    }

    private void Hop()
    {
        // A flying ball must not hop.
        if (Vector2.Distance(ballTF.Box.Place, Start) < 1)
            ballTF.Hop(HopHeight);
    }

    protected override void MG_rest(bool timeIsUp) => TweenExtensions.Value(this, () => _speed, speed => _speed = speed, 0, RestTime);
}
