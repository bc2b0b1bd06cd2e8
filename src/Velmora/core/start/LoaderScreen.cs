namespace Velmora;

/// <summary>The splash screen with its light bulbs, and messages that can stop the start.</summary>
public sealed class LoaderScreen : Component
{
    /// <summary>Above all screens, popups and bars of the main scene.</summary>
    private const int OnTop = 20000;
    private const int BulbCount = 11;
    private const float BarSeconds = 20;
    private const float FadeSeconds = 0.5f,
        LastBulbs = 0.3f;

    private OpacityGroup _splash = null!;
    private BulbWire _bar = null!;
    private Label _word = null!;
    private Tween? _progress;
    private float _reached;
    private Node? _notice;

    protected override void OnCreate()
    {
        Node.Box.Size = new(Look.Width, Look.Height);
        Node.Add<CanvasLayer>().Order = OnTop;
        _splash = Node.Add<OpacityGroup>();
        var picture = Node.Fill("Picture").Add<SpritePicture>();
        picture.Key = "splash";
        NameLights.On(picture, scale: 1, letters: 0.75f);
        _bar = Node.Put("LoadingBar", 135, 1392, 480, 60).Add<BulbWire>();
        _bar.Count = BulbCount;
        _word = Node.Text("", TextStyle.Body, Look.Margin, 1472, Look.Content, 40, Align.Middle).Tone(Look.Mist).OneLine();
    }

    /// <summary>Shows below the bulbs what the start waits for.</summary>
    public void Say(string text) => _word.Text = text;

    /// <summary>Lights up the bulbs over a fixed time. They do not show real progress.</summary>
    public void ShowSplash()
    {
        _notice?.Destroy();
        _progress?.Kill();
        Say("");
        IsOnTheWay = true;
        _bar.Count = BulbCount;
        _progress = TweenExtensions
            .Value(_bar, () => 0f, Light, BulbCount, BarSeconds)
            .Ease(Ease.OutQuad)
            .OnEnd(() =>
            {
                if (_word.Text.Length == 0)
                    Say("Still on the way. One moment, please.");
            });
    }

    /// <summary>The start is running. While a message is shown, the bulbs stop and are hidden.</summary>
    private bool IsOnTheWay
    {
        set
        {
            _bar.Node.On = _word.Node.On = value;
            if (_progress != null)
                _progress.Paused = !value;
        }
    }

    private void Light(float reached)
    {
        _reached = reached;
        for (var i = 0; i < BulbCount; i++)
            _bar[i] = i < reached ? Shapes.Bulb.Warm : Shapes.Bulb.Unlit;
    }

    public void ShowUpgrade(Action openStore) =>
        Notice(
            "critters/fox",
            "Time for an update",
            "There is a new version of the fair. Please get it to keep playing.",
            "Update",
            openStore
        );

    public void ShowService(string title, string message, Action retry) =>
        Notice("critters/panda-sorry", title, message, "Try again", retry);

    /// <summary>Says that the game or its built-in server could not start.</summary>
    public void ShowClosed(Exception failure, Action retry) => ShowService("The fair is closed", WhyClosed(failure), retry);

    // Recognise the causes by the error texts of the operating systems and the database.
    private static string WhyClosed(Exception failure)
    {
        var cause = failure.GetBaseException();
        bool Says(params string[] words) => words.Any(word => cause.Message.Contains(word, StringComparison.OrdinalIgnoreCase));
        if (Says("no space left", "disk is full", "disk was full", "not enough space", "quota exceeded"))
            return "The disk is full. Please make some room and try again.";
        // The database reports only this if the disk has no space for its temporary files.
        if (Says("disk i/o"))
            return "Nothing can be saved on this disk. Perhaps it is full.";
        if (cause is UnauthorizedAccessException or DirectoryNotFoundException || Says("read-only", "readonly", "unable to open database"))
        {
            return "The game cannot save anything on this computer. Please check your data folder.";
        }

        return "Its lights would not go on: " + cause.Message;
    }

    public void ShowSunset(string title, string message, Action dismissed) =>
        Notice(
            "critters/bunny",
            title,
            message,
            "OK",
            () =>
            {
                _notice!.Destroy();
                IsOnTheWay = true;
                dismissed();
            }
        );

    private void Notice(string face, string title, string message, string button, Action pressed)
    {
        _notice?.Destroy();
        IsOnTheWay = false;
        _notice = Node.Fill("Notice");
        _notice.AddBox(Styles.Dimmer);
        const float maxHeight = 520;
        var card = _notice.Put("Card", 50, 500, 650, 540);
        card.Put("Light", 175, 10, 300, 300).Add<Lamp>().Strength = 0.2f;
        card.Sprite(face, 235, 50, 180, 180);
        card.Text(title, TextStyle.Head, 40, 246, 570, 50, Align.Middle).Shrink(28);
        var window = card.Put("Words", 50, 306, 550, 100);
        window.Add<Mask>();
        window.Add<TapArea>();
        var words = new Node("All", window).Write(message, TextStyle.Body, Align.Middle).Tone(Look.Mist).FromTop();
        var height = MathF.Ceiling(words.Measure(550).Y) + 8;
        words.Node.At(0, 0, 550, height);
        // Make a long message scroll.
        var shown = Math.Clamp(height, 100, maxHeight);
        window.At(50, 306, 550, shown);
        if (height > shown)
        {
            words.Node.At(0, 0, 550, height + Kit.ListEnd);
            window.Add<ScrollView>().Content = words.Node;
            window.AddListEnd();
        }
        card.At(50, (Look.Height - shown - 440) / 2, 650, shown + 440);
        card.AddBox(Styles.Popup);
        card.AddButton(button, ButtonKind.Primary, 48, shown + 322, 554, 88).Clicked += pressed;
    }

    /// <summary>Lights up the remaining bulbs and fades out the splash screen. Completes when it is invisible.</summary>
    public Task FadeOut()
    {
        _progress?.Kill();
        TweenExtensions.Value(_bar, () => _reached, Light, BulbCount, LastBulbs).Ease(Ease.Linear);
        return _splash.FadeTo(0, FadeSeconds).Ease(Ease.InQuart).Finished;
    }
}
