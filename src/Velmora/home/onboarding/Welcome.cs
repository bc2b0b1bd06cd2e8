/*
 * Takes a new player from the first look at the games to accepted terms. The agreement switch
 * decides through Refresh whether the start button works, and a tap on the button before that
 * shakes the terms instead. Starting runs two server steps in order: UpdateDetails stores a guest
 * name and robot picture, and only its success leads to AcceptTerms. The button stays busy across
 * both and is freed when either fails or the second ends.
 */
namespace Velmora;

/// <summary>The first screen for new players: a preview of the games, the terms, and a generated guest name.</summary>
[Screen("Account")]
public sealed class Welcome : AppPanel
{
    private const int Robots = 10;
    private static readonly BoxStyle Asking = Styles.Selected(Styles.Row);

    [Inject]
    private readonly IService _service = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly IConnectionManager _connectionManager = null!;

    [Inject]
    private readonly Config _config = null!;

    [Inject]
    private readonly ClientAnalytics _analytics = null!;

    [Inject]
    private readonly ISoundManager _soundManager = null!;

    private Toggle _agreement = null!,
        _sound = null!;
    private Box _terms = null!;
    private RaisedButton _start = null!;

    public MinigameCarouselWidget CarouselWidget { get; private set; } = null!;

    /// <summary>Runs after the player has accepted the terms.</summary>
    public Action? NotifyAcceptedTerms { get; set; }

    public override string AnalyticsName => "Welcome";
    public override bool wantsNavBar => false;
    public override bool wantsTopBar => false;

    protected override void OnShow()
    {
        // Only a return to this page through back navigation loads the carousel again from here.
        if (isOpenedFromBack)
            CarouselWidget.Preload();
    }

    protected override void OnStart()
    {
        _agreement.Changed += _ => Refresh();
        // Set before the handler below is attached, so restoring the stored choice does not write
        // the preferences again.
        _sound.SetSilently(VelmoraPrefs.EnableSoundFX);
        _sound.Changed += on =>
        {
            // One switch drives both preferences, though only EnableSoundFX is read to set it at
            // the start.
            VelmoraPrefs.EnableSoundFX = VelmoraPrefs.EnableMusic = on;
            _soundManager.RefreshSoundVolume();
        };
        _start.Clicked += OnClick_Start;
        Refresh();
    }

    private void Refresh()
    {
        _start.Interactable = _agreement.IsOn;
        // Highlight the terms until they are accepted.
        _terms.Style = _agreement.IsOn ? Styles.Row : Asking;
    }

    /// <summary>Shakes the terms when the player taps "Let's start" before accepting them.</summary>
    private void AskForAgreement()
    {
        // EarlyTap also reports taps on the working button, so those are filtered out here.
        if (_agreement.IsOn)
            return;
        _soundManager.PlayOneShot("error");
        // Finishes a shake that is still running. Otherwise quick taps would start the next one
        // from a shifted place and the row could drift.
        Tweens.Complete(_terms.Node);
        _terms.Node.PunchPlace(new(-16, 0), 0.4f, 6, 1);
    }

    private void OnClick_Start()
    {
        _analytics.SendFtueEvent("Welcome", "Let's Start");
        // Next(10) gives 0 to 9, so the name of the picture ends in 1000 to 1009.
        var photo = $"{Player.RobotPhoto}100{Random.Shared.Next(Robots)}";
        var name = GuestDetailsPanel.NameOfGuest(_localUser);
        (_localUser.photoUrl, _localUser.name) = (photo, name);
        // Blocks a second start while the requests run. Each way out has to reset it: the failure
        // callback below, or AcceptTerms after its reply.
        _start.Busy = true;
        _connectionManager.UpdateDetails(
            name,
            null,
            Gender.Unknown,
            photo,
            null,
            () => AcceptTerms(photo),
            why =>
            {
                _start.Busy = false;
                _signalBus.TellWhyNot(why, Error.NoReply.readableDescription);
            }
        );
    }

    /// <summary>
    /// Runs once the server has taken the details. If accepting fails, the player presses start
    /// again and the whole sequence repeats, with a newly drawn picture.
    /// </summary>
    private async void AcceptTerms(string photo)
    {
        Log.Info("Set the user details");
        // The player keeps this robot picture until they choose another one.
        _connectionManager.UploadPhotoUrl(_config.StockPhotoURL(photo), AnalyticsName);
        var accepted = await Terms.Accept(_service, _signalBus);
        // The page may have been destroyed while waiting for the reply, so nothing on it may be
        // used.
        if (!this.Exists())
            return;
        _start.Busy = false;
        if (accepted)
            NotifyAcceptedTerms?.Invoke();
    }

    [Template]
    private static Node Build()
    {
        var page = new Node("Welcome");
        page.Add<OpacityGroup>();
        page.Box.Stretch();
        page.Fill("Ground").AddBox(Styles.Ground(Pair.Dusk));
        page.Put("Glow", -175, 460, 1100, 700).Add<Lamp>().Tone = "#FFB36B";
        var welcome = page.Add<Welcome>();

        NameLights.On(page.Sprite("logo", 55, 98, 640, 164), scale: 640 / 900f);
        page.Text("Welcome to the fair", TextStyle.Hero, Look.Margin, 336, Look.Content, 90, Align.Middle).Shrink(48);
        var greeting = page.Text(
                "Quick games, good friends and a little rivalry.",
                TextStyle.Body.At(26),
                Look.Margin,
                428,
                Look.Content,
                40,
                Align.Middle
            )
            .Tone(Look.Mist);
        LoginContextDisplay.On(page.Put("Greeting", Look.Margin, 436, Look.Content, 92), greeting.Node);
        welcome.CarouselWidget = MinigameCarouselWidget.On(page.Put("Games", 0, 560, Look.Width, 360));

        var card = page.Put("Card", Look.Margin, 1080, Look.Content, 390);
        card.AddBox(Styles.Popup);
        var sound = card.AddRow("Sound", 20, 20, 660, 76);
        sound.Text("Sound and music", TextStyle.Strong, 20, 0, 480, 76);
        welcome._sound = sound.AddSwitch(556, 14).On(sound);
        var terms = card.AddRow("Terms", 20, 108, 660, 116);
        welcome._terms = terms.Get<Box>()!;
        // The replacement breaks the line before "and the", so the two links stand on separate
        // lines. It relies on the exact wording of Terms.Links.
        var agreement = TermsText.On(
            terms.Text("I agree to the " + Terms.Links.Replace(" and the", "\nand the"), TextStyle.Strong, 20, 16, 500, 84)
        );
        welcome._agreement = terms.AddSwitch(556, 34).On(terms);
        // A tap on the text beside the links works the switch, while a tap on a link opens its
        // page and leaves the agreement as it is.
        agreement.Missed += welcome._agreement.Click;
        welcome._start = card.AddButton("Let's start", ButtonKind.Primary, 20, 254, 660, 96);
        // Sits on the button's own node, next to the button's Clicked event, which alone starts
        // the game.
        welcome._start.Node.Add<EarlyTap>().Tapped += welcome.AskForAgreement;
        return page;
    }

    /// <summary>Reports taps on a disabled button.</summary>
    private sealed class EarlyTap : Component, IPointerClick
    {
        public event Action? Tapped;

        /// <summary>
        /// Passes on clicks without looking at the button's state; the listener has to check that.
        /// </summary>
        public void OnPointerClick(PointerEvent e) => Tapped?.Invoke();
    }
}
