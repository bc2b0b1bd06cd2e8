/*
 * Leads the player from editing a game's details to publishing it. The field _state holds the open
 * page and decides what the close and back buttons do and which drawer heights are allowed. The
 * editor calls Setup with a game before the panel can show anything. Edited words go into that
 * game at once, while new pictures wait in ModifiedIconTexture and ModifiedPreviewTexture until
 * they are cleared. Publishing passes from the publish page to the confirmation card, which
 * requires a saved level, and then to Publish, which ends on the game's details page.
 */
using Material.Icons;
using SkiaSharp;
using DrawerMode = Velmora.GameLabDrawer.DrawerMode;
using NavDirection = Velmora.GroupNavController.NavDirection;

namespace Velmora;

/// <summary>The panel for a game's name, description and pictures, and for publishing it.</summary>
[DrawerTab(typeof(GameLabBasePanel), 100, "Info", MaterialIconKind.Information)]
public sealed partial class DrawerPanel_GameInfo : DrawerPanel
{
    public enum InfoPanelState
    {
        Info = 0,
        Publish = 5,
        Icon = 10,
        PublishConfirmation = 15,
    }

    private const float FadeTime = 0.25f;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly GameLabManager _gameLabManager = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    private GameLabBasePanel _panel = null!;
    private MinigameDetails? _details;
    /// <summary>
    /// AllowsDrawerMode answers by this field, so each page sets it before asking the drawer for a
    /// height.
    /// </summary>
    private InfoPanelState _state;
    /// <summary>
    /// The player's choice on the publish page. It starts as the game's own value at each
    /// activation and is passed to PublishGame; the switch does not change the game itself.
    /// </summary>
    private bool _isRemixable;

    /// <summary>The new icon, until it is saved; null without a change.</summary>
    public SKImage? ModifiedIconTexture { get; private set; }
    public SKImage? ModifiedPreviewTexture { get; private set; }

    public bool HasModifiedTextures => ModifiedIconTexture != null || ModifiedPreviewTexture != null;

    private GameLabDrawer Drawer => _workspace.Drawer;

    // ---- for the editor

    public void Setup(MinigameDetails details, GameLabBasePanel panel)
    {
        (_details, _panel) = (details, panel);
        // Pictures made for the game before would otherwise appear on this one, because
        // SetupDetails puts them over the stored icon.
        ClearModifiedTextures();
        _iconCreator.SetPreviewScreenshots([]);
    }

    public bool UsesPreviewScreenshots => _iconCreator.UsesPreviewScreenshots;

    public void SetTextureOptions(List<MinigameScreenshot> screenshots) => _iconCreator.SetPreviewScreenshots(screenshots);

    /// <param name="callback">Receives an icon and a preview; null when the game has not been played yet.</param>
    public void GetDefaultTextures(Action<SKImage?, SKImage?> callback) =>
        _iconCreator.CreateDefaultTextures(made => callback(made.icon, made.preview));

    public void DestroyTextureOptions() => _iconCreator.DestroyPreviewScreenshots();

    public void ClearModifiedTextures() => (ModifiedIconTexture, ModifiedPreviewTexture) = (null, null);

    // ---- life

    protected override void OnCreate()
    {
        // Attached once, to controls that Build must have created before.
        _editDetailsWidget.Edited += () => TakeWords(_editDetailsWidget);
        _editDetailsWidgetFinal.Edited += () => TakeWords(_editDetailsWidgetFinal);
        _iconButton.Clicked += OpenIconGroup;
        _saveButton.Clicked += () => _panel.OnClick_Save();
        // This button asks the editor to publish, while the one on the publish page opens the
        // confirmation card directly.
        _publishButton.Clicked += () => _panel.OnClick_Publish();
        _generateIconsButton.Clicked += OnClick_GenerateIcons;
        _iconButtonFinal.Clicked += OpenIconGroup;
        _publishButtonNext.Clicked += OpenPublishConfirmationGroup;
        _publishConfirmButton.Clicked += Publish;
        _confirmCloseButton.Clicked += OnCloseClicked;
        _remixToggle.Changed += on => _isRemixable = on;
    }

    protected override void OnActivate()
    {
        if (_details == null)
            return;
        // Only the widget of the publish page is filled here, because OpenInfoGroup fills the
        // other one.
        SetupDetails(_editDetailsWidgetFinal);
        _isRemixable = _details.isRemixable;
        OpenInfoGroup();
    }

    private void SetupDetails(EditGameDetailsWidget widget, string? title = null, string? description = null)
    {
        widget.Setup(_details!, title, description);
        // Must follow Setup, so that the unsaved icon replaces the one that Setup shows for the
        // game.
        if (ModifiedIconTexture != null)
            widget.SetIconTexture(ModifiedIconTexture);
    }

    // Update the game at each change: the tap that ends the input may already be on the publish button.
    private void TakeWords(EditGameDetailsWidget widget)
    {
        if (_details != null)
            (_details.title, _details.description) = (widget.DraftTitle, widget.DraftDescription);
    }

    /// <summary>On the full-screen pages, the drawer cannot be lowered. They have buttons to go back.</summary>
    public override bool AllowsDrawerMode(DrawerMode mode) =>
        _state == InfoPanelState.Info ? base.AllowsDrawerMode(mode) : mode == DrawerMode.Full;

    // ---- pages

    private void OpenInfoGroup()
    {
        // The words may have been changed on the publish page. They are in the game by now, so
        // filling the widget again brings them here.
        SetupDetails(_editDetailsWidget);
        Drawer.SetBackButtonActive(false);
        _publishConfirmationGroup.Node.On = false;
        _state = InfoPanelState.Info;
        Drawer.SetDrawerMode(DefaultDrawerMode);
        _groupNavController.NavigateToGroup(_infoGroup, NavDirection.None);
    }

    private void OpenIconGroup()
    {
        // Reads _state while it is still the page the player comes from. From the Info page there
        // is no back button, since back leads to the publish page.
        Drawer.SetBackButtonActive(_state != InfoPanelState.Info);
        if (_iconCreator.RequiresPreview)
        {
            OnClick_GenerateIcons();
            return;
        }
        // Remembered for the direction of the transition and for the callback below, which runs
        // when _state is already Icon.
        var from = _state;
        _state = InfoPanelState.Icon;
        ShowFull(
            "Custom Game Icon",
            _iconGroup,
            from switch
            {
                InfoPanelState.Info => NavDirection.None,
                InfoPanelState.PublishConfirmation => NavDirection.Backward,
                _ => NavDirection.Forward,
            }
        );
        _iconCreator.RegisterCallbacks(
            icon =>
            {
                // Set before the page changes, because the next page reads it to show the new
                // icon.
                ModifiedIconTexture = icon;
                if (from == InfoPanelState.Info)
                    OpenInfoGroup();
                else
                    OpenPublishGroup();
            },
            preview => ModifiedPreviewTexture = preview
        );
    }

    private void ShowFull(string header, Node group, NavDirection direction)
    {
        Drawer.SetHeaderText(header);
        Drawer.SetDrawerMode(DrawerMode.Full);
        _groupNavController.NavigateToGroup(group, direction);
    }

    /// <summary>The pictures are taken from a round that the maker plays.</summary>
    public void OnClick_GenerateIcons() =>
        _signalBus.Fire(
            new QueryAlertSignal(
                "Preview your game to generate Icon options.",
                "Preview",
                "",
                answer =>
                {
                    // Zero is the first answer, "Preview". Any other answer leaves the page as it
                    // is.
                    if (answer == 0)
                        PreviewForIcons();
                },
                alert => alert.SetDismissable()
            )
        );

    private void PreviewForIcons()
    {
        // Taken before the round starts, because the drawer and the page may be different when it
        // ends.
        var (height, state) = (Drawer.NormalizedHeight, _state);
        var (title, description) = (_editDetailsWidget.DraftTitle, _editDetailsWidget.DraftDescription);
        _panel.PreviewGame(_ =>
        {
            // The round gave no pictures to choose from, so there is no icon page to return to.
            if (_iconCreator.RequiresPreview)
                return;
            Frames.EndOfNext(() =>
            {
                Drawer.SetNormalizedPosition(height);
                _workspace.OpenToolPanel(this);
                // Opening the panel can activate it, which opens the Info page and fills the
                // widgets from the game. The drafts are therefore put back only afterwards.
                SetupDetails(_editDetailsWidget, title, description);
                SetupDetails(_editDetailsWidgetFinal, title, description);
                // Passing through the publish page makes OpenIconGroup see it as the origin, so
                // choosing an icon leads back there and not to the Info page.
                if (state == InfoPanelState.Publish)
                    OpenPublishGroup();
                OpenIconGroup();
            });
        });
    }

    /// <summary>Shows the game as other players will see it.</summary>
    public void OpenPublishGroup()
    {
        if (_details == null)
            return;
        var from = _state;
        _state = InfoPanelState.Publish;
        // The card lies over a publish page that is still set up, so it only has to fade out.
        if (from == InfoPanelState.PublishConfirmation)
        {
            Tweens.Kill(_publishConfirmationGroup);
            // The node stays on until the fade ends, or the card would vanish at once.
            _publishConfirmationGroup.FadeTo(0, FadeTime).OnEnd(() => _publishConfirmationGroup.Node.On = false);
            Drawer.SetHeaderText(PublishHeader);
            return;
        }
        _publishConfirmationGroup.Node.On = false;
        SetupDetails(_editDetailsWidgetFinal);
        _previewImageWidget.Setup(_details, ModifiedIconTexture, ModifiedPreviewTexture);
        _creatorLabel.Text = "by " + _localUser.name;
        _creatorFace.Show(_localUser);
        // Shows the kept choice, so that a visit to the icon page does not lose it. Silent,
        // because nothing has been changed by the player.
        _remixToggle.SetSilently(_isRemixable);
        Drawer.SetBackButtonActive(false);
        ShowFull(PublishHeader, _publishGroup, from == InfoPanelState.Info ? NavDirection.None : NavDirection.Backward);
    }

    private const string PublishHeader = "Preview of Your Game";

    private void OpenPublishConfirmationGroup()
    {
        // Save gets this method as its callback. On the second pass there are no unsaved changes
        // left, and the card opens.
        if (_panel.HasUnsavedChanges())
        {
            // Continue only after the level is saved.
            _panel.Save(OpenPublishConfirmationGroup);
            return;
        }
        _customImageTermsGroup.On = _panel.ContainsCustomImageAsset;
        _confirmPicture.Setup(_details!, ModifiedIconTexture);
        _state = InfoPanelState.PublishConfirmation;
        Drawer.SetBackButtonActive(false);
        Drawer.SetHeaderText("Ready to Launch?");
        Drawer.SetDrawerMode(DrawerMode.Full);
        // Stops a fade-out that is still running, whose end would switch the card off again. Alpha
        // and On are set after that, so the new fade starts from an invisible card that is on.
        Tweens.Kill(_publishConfirmationGroup);
        (_publishConfirmationGroup.Alpha, _publishConfirmationGroup.Node.On) = (0, true);
        _publishConfirmationGroup.FadeTo(1, FadeTime);
    }

    /// <summary>
    /// Closing goes one step back from the card to the publish page, from the publish or icon page
    /// to the Info page, and from there it closes the drawer.
    /// </summary>
    public override void OnCloseClicked()
    {
        if (_state == InfoPanelState.PublishConfirmation)
            OpenPublishGroup();
        else if (_state == InfoPanelState.Info)
            base.OnCloseClicked();
        else
            OpenInfoGroup();
    }

    public override void OnBackClicked()
    {
        if (_state is InfoPanelState.Icon or InfoPanelState.PublishConfirmation)
            OpenPublishGroup();
        else
            OpenInfoGroup();
    }

    // ---- publishing

    private async void Publish()
    {
        // Does nothing without a game or its key. The local copy keeps referring to this game if
        // Setup brings another one during the wait.
        if (_details is not { key: { } key } details)
            return;
        var published = false;
        Error? why = null;
        // The function runs when the alert closes and reads published and why, which it shares
        // with the code below.
        var alert = _displayManager.OpenAlert(
            "Publishing...",
            () =>
            {
                if (published)
                {
                    ShowPublished(details);
                }
                else
                {
                    _signalBus.TellWhyNot(
                        why,
                        "Error: There was an unexpected error when attempting to publish your game",
                        told: () => CheckPublished(details, why)
                    );
                }
            }
        );
        // Both results have to be stored before the alert is closed, because closing it leads to
        // the success page or to the error.
        published = await _gameLabManager.PublishGame(key, _isRemixable, reason => why = reason);
        alert.Close();
    }

    /// <summary>When publishing got no answer, asks the server whether it succeeded. Publishing again would create a second game.</summary>
    private async void CheckPublished(MinigameDetails details, Error? why)
    {
        // The server is asked only after a missing reply. With any other error, or none, the check
        // ends before the call.
        if (why is not { IsNoReply: true } || !await _gameLabManager.IsPublished(details.key))
            return;
        // The player may have left the editor or changed the level meanwhile.
        if (_displayManager.CurrentPanel == _panel && _details == details && !_panel.HasUnsavedChanges())
            ShowPublished(details);
    }

    private void ShowPublished(MinigameDetails details)
    {
        _signalBus.Fire(new GameSelectionSourceSignal { PlacementId = "GameLab" });
        // The popup waits for the swap to complete, so it opens over the details page and not over
        // the editor.
        var page = _displayManager.SwapGeneric<GameDetailsPanel>(completion: _ =>
            _displayManager.OpenPopup<PublishGameSuccessPopup>().Setup(details)
        );
        page.Setup(details.key, MiniGameContext.Discover);
    }
}
