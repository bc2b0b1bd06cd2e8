/*
 * Asks a player without a photo to add one when their level equals a stored one, at first 3. The
 * root panel must be the game selector exactly when gamesAreHome is set. Both buttons move the
 * stored level on through PutOff, and FTUE_Photo2 shares that level, so the two steps do not both
 * ask at the same one.
 */
namespace Velmora;

/// <summary>Asks the player every few levels to add a photo.</summary>
public sealed class FTUE_Photo : GuidedStep
{
    private const string Level = "IQtoShowPhotoUploadOverlay",
        Pointer = "ShowPhotoUploadPointer";
    private const float SecondsWithoutPopup = 15;
    private const int FirstLevel = 3,
        LastLevel = 7,
        LevelsBetween = 2;

    [Inject]
    private readonly ExperimentManager _experiments = null!;

    public FTUE_Photo() => overlayType = OverlayTypes.FTUE_UploadPhoto;

    // Wait for a time without rewards and other popups.
    public override bool shouldShow =>
        base.shouldShow
        && _displayManager.SinceLastPopup > SecondsWithoutPopup
        && IsDue(_localUser)
        && rootPanel is PvpGameSelectorPanel == _experiments.gamesAreHome;

    internal static bool IsDue(ILocalUser player) => !player.hasPhoto && player.iq == VelmoraPrefs.Store.GetInt(Level, FirstLevel);

    /// <param name="point">Show on the player's profile where to add a photo.</param>
    internal static void PutOff(ILocalUser player, bool point)
    {
        VelmoraPrefs.Store.Set(Pointer, point ? 1 : 0);
        // A player who puts it off at level 3 is asked again at 5, then at 7; there 7 < 7 fails
        // and -1 is stored, which ends the requests.
        VelmoraPrefs.Store.Set(Level, player.iq < LastLevel ? player.iq + LevelsBetween : -1);
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        Continue.Clicked += TakePhoto;
        Other.Clicked += OnClick_Later;
    }

    protected override void OnFrame()
    {
        if (HasSpoken)
            return;
        // A popup or a new level ends the step before it speaks, while a celebrating page only
        // delays it, since IsFree is then false but IsCovered is not.
        if (IsCovered)
            HidePanel();
        if (!IsFree)
            return;
        // The player has chosen a portrait in place of the robot picture.
        if (_localUser.photoUrl?.Contains(Player.RobotPhoto) == false)
            Say("How about a photo?", "Your friends know you by your own face.", "Add photo", "Later");
        else
            Say("Is that really you?", "Show the others your face!", "Add photo", "Later");
        if (_displayManager.FindPanel<TopNavBar>() is { ActiveAndEnabled: true } bar)
            PointAt(bar.Face, 20, -70);
    }

    private void TakePhoto()
    {
        // Moves the stored level on first, so the request counts as answered even if no photo is
        // added afterwards.
        OnClick_Later();
        if (!GuestDetailsPanel.IsUnnamed(_localUser))
        {
            _displayManager.PushGeneric<ChangePhotoPanel>();
            return;
        }
        _displayManager.FindPanel<GuestDetailsPanel>().FromHome = true;
        _displayManager.PushGeneric<GuestDetailsPanel>();
    }

    private void OnClick_Later()
    {
        PutOff(_localUser, point: false);
        HidePanel();
    }

    public static void On(Node page) => On<FTUE_Photo>(page);
}
