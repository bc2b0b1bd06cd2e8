/*
 * Draws the common head of the tournament screens: coloured ground, picture, texts and time left.
 * A screen calls On, then AddPicture, and adds the labels and the timer it needs through Word and
 * AddTimer. Setting tournament or tournamentDescriptor leads to Show, which stores both values,
 * fills the labels and restarts the refresh of the time. That refresh runs each second only while
 * a room is set, the component is active and a timer label exists.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Shows a tournament, or the player's room in one. All tournament screens use it, each with the labels it needs.</summary>
public sealed class TournamentDisplay : Component
{
    private const float Depth = 0.45f;
    private static readonly Rgba LockedGround = "#3B4499";

    /// <summary>
    /// The labels made by Word, kept so that Paint can recolour them together with the ground.
    /// </summary>
    private readonly List<Label> _words = [];
    private IDisposable? _interval;
    private ITournament? _tournament;
    private ITournamentDescriptor? _tournamentDescriptor;
    private Node? _timerGroup;
    private Label? _timeLeft;
    private Box _background = null!;
    private RemoteTexture _icon = null!;
    private Rgba _tone = Rgba.White;

    public Label _nameLabel { get; set; } = null!;
    public Label? _playerLimit { get; set; }
    public Label? _description { get; set; }
    public Label? _playerRank { get; set; }
    public TournamentRewardDisplay? _rewardDisplay { get; set; }

    // ---- content

    public ITournamentDescriptor? tournamentDescriptor
    {
        get => _tournamentDescriptor;
        set => Show(value, null);
    }

    /// <summary>Also sets <see cref="tournamentDescriptor"/>, because a room includes its tournament.</summary>
    public ITournament? tournament
    {
        get => _tournament;
        set => Show(value, value);
    }

    /// <summary>
    /// Stores both values in one step, so a descriptor shown alone never keeps the room of an
    /// earlier tournament. The time label is refreshed directly because StartRefresh creates no
    /// timer without a room or while hidden, and an old text would remain.
    /// </summary>
    private void Show(ITournamentDescriptor? descriptor, ITournament? room)
    {
        (_tournamentDescriptor, _tournament) = (descriptor, room);
        Fill();
        RefreshExpirationLabel();
        StartRefresh();
    }

    /// <summary>The player cannot enter yet, so it is shown dark.</summary>
    public bool Locked
    {
        set => Paint(value);
    }

    /// <summary>
    /// Writes the texts, picture and colour. A null descriptor empties them, and labels that the
    /// screen has not added are skipped. _nameLabel and _icon are not checked, so both must exist
    /// before the first tournament is set.
    /// </summary>
    private void Fill()
    {
        var shown = _tournamentDescriptor;
        _nameLabel.Text = shown?.name ?? "";
        if (_playerLimit != null)
        {
            _playerLimit.Text =
                shown == null ? ""
                : shown.isSingleRoom ? "No player limit"
                : $"Max {shown.maximumPlayersPerRoom} players";
        }

        if (_description != null)
            _description.Text = shown?.description ?? "";
        _rewardDisplay?.Show(shown?.grandPrize);
        _icon.url = shown?.iconUrl;
        // Read the colour once: without one in the record each call returns another random colour.
        _tone = shown?.background ?? Rgba.White;
        // Setting a tournament removes the dark look, so Locked has to be set after it.
        Paint(false);
        if (_playerRank == null)
            return;
        _playerRank.Text =
            _tournament == null ? ""
            : _tournament.doesLocalPlayerHaveScore
                ? $"You are {_tournament.localPlayerRanking ?? 0} out of {_tournament.entryCount} players"
            // The server ranks players from the start, even without a score.
            : "You have not played yet";
    }

    /// <summary>
    /// Only the colours of the style change, while its corners and shadow stay as the screen chose
    /// them. _tone is left alone, so unlocking brings the same colour back.
    /// </summary>
    private void Paint(bool locked)
    {
        var tone = locked ? LockedGround : _tone;
        _background.Style = _background.Style with
        {
            Fill = tone,
            FillTo = Rgba.Lerp(tone, Shapes.Dusk(tone, 0.3f), Depth),
            LipColor = Shapes.Dusk(tone, 0.5f),
        };
        foreach (var word in _words)
            word.Color = locked ? Look.Cream : Look.Ink;
    }

    // ---- time left

    protected override void OnShow() => StartRefresh();

    protected override void OnHide() => StopRefresh();

    /// <summary>
    /// Stops the old timer first. Both OnShow and each new tournament come here, and otherwise
    /// several timers would run side by side with only the last one disposable.
    /// </summary>
    private void StartRefresh()
    {
        StopRefresh();
        if (_tournament == null || !ActiveAndEnabled || _timeLeft == null)
            return;
        _interval = App.Timers.Every(1, RefreshExpirationLabel);
    }

    /// <summary>
    /// Can be called repeatedly or before any start, because the field is null when no timer runs.
    /// </summary>
    private void StopRefresh()
    {
        _interval?.Dispose();
        _interval = null;
    }

    /// <summary>
    /// Hides the timer group for a completed room and also when there is no room, since the pattern
    /// does not match null.
    /// </summary>
    private void RefreshExpirationLabel()
    {
        if (_timerGroup != null)
            _timerGroup.On = _tournament is { status: not TournamentStatus.Complete };
        if (_timeLeft == null)
            return;
        _timeLeft.Text = _tournament?.status switch
        {
            TournamentStatus.WaitingForPlayers => "Starting soon",
            TournamentStatus.Active => _tournament.formattedExpiration,
            TournamentStatus.WaitingForResults => "Ending",
            _ => "",
        };
    }

    // ---- templates

    /// <summary>Adds the tournament's background with soft rings of light to the node.</summary>
    /// <param name="x">Centre of the rings.</param>
    public static TournamentDisplay On(Node node, BoxStyle ground, float x, float y, params ReadOnlySpan<float> rings)
    {
        var display = node.Add<TournamentDisplay>();
        display._background = node.AddBox(ground);
        var window = node.Fill("Light");
        window.Box.InsetMin = new(0, ground.Lip);
        window.Add<Mask>().Corner = ground.Corner;
        // Each value is the diameter of one ring, and half of it as corner makes the square a
        // circle. A ring of 520 around x = 600 reaches from 340 to 860, and the mask cuts off what
        // goes beyond the node.
        foreach (var ring in rings)
        {
            window
                .Put("Ring", x - ring / 2, y - ring / 2, ring, ring)
                .AddBox(new BoxStyle { Fill = Rgba.White.WithAlpha(0.14f), Corner = ring / 2 })
                .Hits = false;
        }
        return display;
    }

    /// <summary>
    /// Must be called before a tournament is set, because Fill writes the picture's address without
    /// a null check.
    /// </summary>
    public void AddPicture(float x, float y, float side)
    {
        _icon = Node.Put("Picture", x, y, side, side).Add<RemoteTexture>();
        (_icon.Fit, _icon.ReleaseOnDisable) = (true, false);
    }

    /// <summary>Adds a label whose colour fits the background.</summary>
    public Label Word(TextStyle style, float x, float y, float width, float height)
    {
        var word = Node.Text("", style, x, y, width, height).Tone(Look.Ink);
        _words.Add(word);
        return word;
    }

    /// <summary>
    /// Optional for a screen. Without it _timeLeft stays null, and StartRefresh creates no timer at
    /// all.
    /// </summary>
    public void AddTimer(float x, float y)
    {
        _timerGroup = Node.Put("Time", x, y, 226, 44);
        _timerGroup.AddBox(new BoxStyle { Fill = Look.Ink, Corner = 13 });
        _timerGroup.Sign(MaterialIconKind.ClockOutline, Look.Gold, 12, 9, 26);
        _timeLeft = _timerGroup.Text("", TextStyle.SmallButton, 44, 0, 172, 44, Align.Middle).Tone(Look.Gold).Shrink(20);
        _timeLeft.Wrap = false;
    }
}
