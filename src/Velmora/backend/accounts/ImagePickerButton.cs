/*
 * Opens a picture popup on a click and passes the chosen path on through ImageSelectedEvent; a
 * cancelled or denied choice ends in a message instead. On attaches the component to an existing
 * button and gives it the tag that UploadReward writes to. On each show, OnShow reads the photo
 * achievement again and decides whether that tag is still visible.
 */
namespace Velmora;

/// <summary>Lets the player pick a photo from the device. It shows the reward for the first upload.</summary>
public sealed class ImagePickerButton : Component
{
    public const string Denied =
        "You have denied permission to access your photos.\n\nIf you change your mind, go to\nyour Android device Settings >\n"
        + "Apps & Notifications > ZingGames >\nPermissions > Storage (check on).";

    private const string PhotoAchievement = "Photo_Upload";

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly AchievementManager _achievementManager = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    /// <summary>Called with the path of the selected file.</summary>
    public event Action<string>? ImageSelectedEvent;

    public Label? UploadReward { get; set; }

    protected override void OnCreate()
    {
        if (Node.Get<ClickReaction>() is { } click)
            click.Clicked += OnClick;
    }

    protected override void OnShow()
    {
        if (UploadReward == null)
            return;
        // Without a config for the achievement the reward is null, and the tag is hidden below. It
        // also disappears once the player has a photo or the achievement is completed. Missing
        // progress counts as not completed.
        var reward = _achievementManager.getAchievementConfig(PhotoAchievement)?.details.rewards;
        UploadReward.Text = $"+{reward?.gems} {Wallet.Gems.TextSprite}";
        UploadReward.Node.Parent!.On =
            reward != null
            && !_localUser.hasPhoto
            && _achievementManager.getAchievementProgress(PhotoAchievement) is not { isCompleted: true };
    }

    public void OnClick() =>
        _displayManager
            .OpenPopup<PictureFilesPopup>()
            .Pick(OnPathReceived, () => _signalBus.Fire(new QueryAlertSignal(Denied, "Ok", "", null, popup => popup.SetDismissable())));

    public void OnPathReceived(string imagePath)
    {
        // An empty path stands for a cancelled choice. It ends here, so subscribers of the event
        // can rely on a path that is not empty.
        if (imagePath.Length == 0)
            _signalBus.Fire(new AlertSignal("You have cancelled your image selection.").SetTimer(2));
        else
            ImageSelectedEvent?.Invoke(imagePath);
    }

    public static ImagePickerButton On(RaisedButton button)
    {
        var picker = button.Node.Add<ImagePickerButton>();
        // On a button 554 wide, the tag starts at 444 and ends at 564, so it sticks out 10 to the
        // right and 18 above the top edge.
        var tag = button.Node.Put("Reward", button.Node.Box.Size.X - 110, -18, 120, 44);
        tag.AddBox(
            new BoxStyle
            {
                Fill = Look.Cream,
                Corner = 14,
                Shadow = Styles.ButtonShadow,
            }
        );
        tag.Angle = -5;
        picker.UploadReward = tag.Fill("Gems").Write("", TextStyle.SmallButton, Align.Middle).Tone(Look.Ink);
        picker.UploadReward.Rich = true;
        return picker;
    }
}
