using Material.Icons;

namespace Velmora;

/// <summary>Everything around the game: score, time, progress, and where the effects live.</summary>
public sealed class GameControllerView : Component
{
    private const float LastQuarter = 0.75f;

    // Words on it are read while a race track runs by below.
    private static readonly Rgba Busy = Look.Ink.WithAlpha(0.84f);

    /// <summary>What stands on a game; a plain board gives it its own colour.</summary>
    internal static readonly BoxStyle Plate = new() { Fill = Busy, Corner = 26 };

    private static readonly BoxStyle Time = new()
    {
        Fill = Look.Gold,
        Corner = 7,
        TopLight = 4,
        TopLightAlpha = 0.3f,
    };
    private static readonly BoxStyle LittleTime = Time with { Fill = Look.Coral };

    /// <summary>The area of the game: the whole screen, below the chrome.</summary>
    public Node MinigameParent { get; private set; } = null!;

    /// <summary>Fades as one.</summary>
    public OpacityGroup Chrome { get; private set; } = null!;

    public RaisedButton BackButton { get; private set; } = null!;
    public BulbWire QuestionDotDisplay { get; private set; } = null!;
    public AnimatedCounter ScoreCounter { get; private set; } = null!;

    /// <summary>The bar with its dark edge.</summary>
    public Node Timer { get; private set; } = null!;

    /// <summary>0 to 1 while the time runs out.</summary>
    public Slider TimerBar { get; private set; } = null!;

    /// <summary>Parent of the points effects, above the game and the chrome.</summary>
    public Node OverlayUIParent { get; private set; } = null!;

    /// <summary>The flash of a correct answer.</summary>
    public OpacityGroup DefaultCorrectDisplay { get; private set; } = null!;

    /// <summary>The sign that ends a round against the clock.</summary>
    public Node TimeIsUp { get; private set; } = null!;

    private Gradient? _board;

    /// <summary>The board's own colour, in the dark, for all that stands on its head.</summary>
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

    /// <summary>Builds the view of a host that fills its parent.</summary>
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

        // Dark all round the gold: on a yellow board the time that is left would look like the time that is gone.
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
