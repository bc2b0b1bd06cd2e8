using Material.Icons;

namespace Velmora;

/// <summary>Lets the player choose a stock portrait or a photo of their own. It is also the last step of the sign-up.</summary>
[Screen("Account")]
public sealed class ChangePhotoPanel : AccountPanel
{
    private const string StockPhotos = "stockPhotos";

    [Inject]
    private readonly IConnectionManager _connectionManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    private BrowseStockPhotoWidget _stockPhotoBrowser = null!;
    private ImagePickerButton _imagePickerButton = null!;
    private RaisedButton _stockPhotoButton = null!,
        _continueButton = null!;
    private OpacityGroup _currentDisplay = null!;
    private Avatar _currentImage = null!;
    private Node _bottomBar = null!;
    private Label _introLabel = null!;

    /// <summary>
    /// Opens the screen as a step of the sign-up: without a back button, and followed by the welcome. Set it before opening.
    /// </summary>
    public bool CreatingAccount { get; set; }

    protected override void OnCreate()
    {
        LoadStockPhotos();
        base.OnCreate();
    }

    public void LoadStockPhotos() => _stockPhotoBrowser.profileStockIcons.AddRange(App.Content.Under(StockPhotos));

    protected override void OnStart()
    {
        _continueButton.Clicked += OnClick_Continue;
        _imagePickerButton.ImageSelectedEvent += HandleImageSelected;
        _stockPhotoButton.Clicked += () =>
        {
            _continueButton.Node.On = true;
            _stockPhotoButton.Node.On = false;
            ShowStockPhotoBrowser(true);
        };
    }

    protected override void OnShow() => UpdateUI();

    protected override void OnHide()
    {
        base.OnHide();
        // Keep the flag while this screen is only covered: after uploading a photo, the player returns to the same step.
        if (!_displayManager.IsOpen(this))
            CreatingAccount = false;
    }

    public void UpdateUI()
    {
        ShowStockPhotoBrowser(false);
        _continueButton.Text = CreatingAccount ? "Start Playing" : "Continue";
        _continueButton.Node.On = _localUser.hasPhoto && CreatingAccount;
        RefreshCurrentImage();
        _stockPhotoButton.Node.On = !_localUser.hasPhoto;
        _bottomBar.On = !CreatingAccount;
        _introLabel.Node.Parent!.On = CreatingAccount;
        _introLabel.Text = _localUser.name + "!";
    }

    public void RefreshCurrentImage() => _currentImage.Show(_localUser);

    public void ShowStockPhotoBrowser(bool display)
    {
        _currentDisplay.Alpha = display ? 0 : 1;
        _stockPhotoBrowser.Node.On = display;
    }

    public void HandleImageSelected(string imagePath) =>
        _displayManager
            .PushGeneric<ImageUploadPanel>()
            .LoadImage(
                imagePath,
                done =>
                {
                    if (done && CreatingAccount)
                        OnClick_Continue();
                }
            );

    public void OnClick_Continue()
    {
        var before = _localUser.photoUrl;
        if (_stockPhotoBrowser.Node.On)
            _localUser.photoUrl = _stockPhotoBrowser.selectedURL;
        if (string.IsNullOrEmpty(_localUser.photoUrl))
        {
            Tell("Choose Photo");
            return;
        }
        if (_stockPhotoBrowser.Node.On)
            Store(_localUser.photoUrl, before);
        if (CreatingAccount)
            _displayManager.SetRootPanelGeneric<CreateProfilePanel>();
        else
            _displayManager.Pop();
    }

    /// <summary>Shows the portrait at once and restores the previous one if the server refuses.</summary>
    private void Store(string portrait, string? before) =>
        _connectionManager.UploadPhotoUrl(
            portrait,
            "",
            whyNot: why =>
            {
                // The player may have chosen another portrait meanwhile.
                if (_localUser.photoUrl == portrait)
                    _localUser.photoUrl = before;
                _signalBus.TellWhyNot(why);
            }
        );

    [Template]
    private static Node Build()
    {
        var page = Sky("ChangePhotoPanel");
        page.Put("Glow", -125, 310, 1000, 800).Add<Lamp>().Tone = "#FFB36B";
        var panel = page.Add<ChangePhotoPanel>();
        panel._bottomBar = page.Fill("Back");
        AddBack(panel._bottomBar);

        // The name is hidden while the player browses the portraits.
        var heads = page.Put("Heads", Look.Margin, 110, Look.Content, 230);
        heads.Add<Column>().Align = Corner.Middle;
        var intro = heads.Put("Intro", 0, 0, Look.Content, 90);
        panel._introLabel = intro.Fill("Name").Write("", TextStyle.Hero, Align.Middle).Shrink(40);
        heads.Text("Show your best face", TextStyle.Title, 0, 90, Look.Content, 76, Align.Middle);

        var current = page.Put("Current", 95, 400, 560, 560);
        panel._currentDisplay = current.Add<OpacityGroup>();
        panel._currentImage = Avatar.On(current, "avatars/default-player");
        panel._stockPhotoBrowser = BrowseStockPhotoWidget.On(page.Put("Browser", 0, 340, Look.Width, 680));
        panel._stockPhotoBrowser.Node.On = false;

        // The card is as high as its visible buttons.
        var card = new Node("Card", page);
        card.Box.Pin(0.5f, 0);
        (card.Box.Size, card.Box.Place) = (new(Look.Content, 300), new(0, 50));
        card.AddBox(Styles.Popup);
        var buttons = card.Add<Column>();
        (buttons.Spacing, buttons.Padding) = (28, new(36, 36, 44, 44));
        card.Add<FitContent>();
        panel._stockPhotoButton = card.AddButton("Pick a portrait", ButtonKind.Primary, 36, 44, 628, 96);
        panel._continueButton = card.AddButton("Start Playing", ButtonKind.Primary, 36, 44, 628, 96);
        panel._imagePickerButton = ImagePickerButton.On(
            card.AddButton("Use a photo of mine", ButtonKind.Secondary, 36, 172, 628, 88, MaterialIconKind.Camera)
        );
        return page;
    }
}
