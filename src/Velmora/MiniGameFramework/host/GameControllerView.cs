using Material.Icons;

namespace Velmora;

/// <summary>Everything around the game: score, timer, progress and effects.</summary>
public sealed class GameControllerView : Component
{
    private const float LastQuarter = 0.75f;

    // Dark enough for texts to be readable above a moving race track.
    private static readonly Rgba Busy = Look.Ink.WithAlpha(0.84f);

    /// <summary>The dark plate behind controls on a game. A simple board gives it its own colour.</summary>
    internal static readonly BoxStyle Plate = new() { Fill = Busy, Corner = 26 };

    private static readonly BoxStyle Time = new()
    {
        Fill = Look.Gold,
        Corner = 7,
        TopLight = 4,
        TopLightAlpha = 0.3f,
    };
    private static readonly BoxStyle LittleTime = Time with { Fill = Look.Coral };

    /// <summary>Parent node of the game. It fills the screen below the controls.</summary>
    public Node MinigameParent { get; private set; } = null!;

    /// <summary>All controls around the game. They fade together.</summary>
    public OpacityGroup Chrome { get; private set; } = null!;

    public RaisedButton BackButton { get; private set; } = null!;
    public BulbWire QuestionDotDisplay { get; private set; } = null!;
    public AnimatedCounter ScoreCounter { get; private set; } = null!;

    /// <summary>The timer bar and its dark edge.</summary>
    public Node Timer { get; private set; } = null!;

    /// <summary>The elapsed part of the time, from 0 to 1.</summary>
    public Slider TimerBar { get; private set; } = null!;

    /// <summary>Parent node of the points effects, above the game and all controls.</summary>
    public Node OverlayUIParent { get; private set; } = null!;

    /// <summary>The flash after a correct answer.</summary>
    public OpacityGroup DefaultCorrectDisplay { get; private set; } = null!;

    /// <summary>The sign that appears when the time is up.</summary>
    public Node TimeIsUp { get; private set; } = null!;

    private Gradient? _board;

    /// <summary>Colours the plates of the controls like the board, but darker. If null, uses the default colour.</summary>
    internal void Match(Gradient? board)
    {
        if (ReferenceEquals(board, _board))
            return;
        _board = board;
        var fill = board == null ? Busy : BoardPlate.Tone(board, 0);
        foreach (var plate in Chrome.Node.Children.Select(child => child.Get<Box>()).OfType<Box>())
            plate.Style = plate.Style with { Fill = fill };
    }

    /// <summary>Fades out the score until the next round, because the game shows it itself.</summary>
    internal void HideScore(float seconds)
    {
        var score = ScoreCounter.Node.GetOrAdd<OpacityGroup>();
        score.FadeTo(0, seconds).OnEnd(() => (score.Node.On, score.Alpha) = (false, 1));
    }

    /// <summary>Builds the view and makes the host fill its parent.</summary>
    public static GameControllerView Build(Node host)
    {
        host.Box.Stretch();
        var view = host.Add<GameControllerView>();
        view.MinigameParent = host.Fill("Minigame");

        var chrome = host.Fill("Chrome");
        view.Chrome = chrome.Add<OpacityGroup>();
        view.BackButton = chrome.AddIconButton(MaterialIconKind.ChevronLeft, ButtonKind.Light, Look.Margin, 24);

        var score = chrome.Put("Score", 270, 24, 210, 72);
        score.AddBox(Plate).Hits = false;
        var row = score.Add<Row>();
        (row.Align, row.Spacing, row.Padding) = (Corner.Middle, 10, new(12, 16, 0, 0));
        score.Sign(MaterialIconKind.Star, Look.Gold, 0, 0, 40);
        view.ScoreCounter = score.Add<AnimatedCounter>();
        view.ScoreCounter.CounterText = new Node("Score", score).Write("0", TextStyle.BigNumber, Align.Middle).GiveWay(30);

        // Keep a dark edge around the gold bar. On a yellow board, the elapsed part would otherwise look like the remaining one.
        view.Timer = chrome.Put("Timer", Look.Margin, 120, Look.Content, 20);
        view.Timer.AddBox(Plate with { Corner = 10 }).Hits = false;
        var timer = view.TimerBar = view.Timer.AddBar(3, 3, Look.Content - 6, 14, Look.Gold);
        var fill = timer.Fill!.Get<Box>()!;
        timer.Changed += value => fill.Style = value >= LastQuarter ? LittleTime : Time;
        view.QuestionDotDisplay = chrome.Put("Questions", 0, 156, Look.Width, 70).Add<BulbWire>();

        var overlay = host.Fill("Overlay");
        view.OverlayUIParent = overlay.Put("Effects", 0, 505, Look.Width, 0);
        var correct = overlay.Put("Correct", 225, 620, 300, 300);
        view.DefaultCorrectDisplay = correct.Add<OpacityGroup>();
        view.DefaultCorrectDisplay.BlocksHits = false;
        correct
            .AddBox(
                new BoxStyle
                {
                    Fill = Look.Mint,
                    Corner = 150,
                    Lip = 12,
                    LipColor = Look.MintLip,
                    Shadow = Styles.CardShadow,
                }
            )
            .Hits = false;
        correct.Sign(MaterialIconKind.CheckBold, Look.Ink, 60, 54, 180);

        var sign = view.TimeIsUp = new Node("TimeIsUp", overlay) { On = false };
        sign.Box.Size = new(500, 190);
        sign.Add<ScoreSign>().Hits = false;
        sign.Text("Time's up", TextStyle.Title.At(76), 50, 44, 400, 96, Align.Middle).Shrink(40);
        return view;
    }
}
