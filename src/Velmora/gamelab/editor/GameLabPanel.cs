using System.Text.RegularExpressions;
using Newtonsoft.Json;

namespace Velmora;

/// <summary>
/// Base class of all level editors. It builds the level, tracks unsaved changes, starts trial rounds and saves the game. A subclass
/// converts between the workspace and the configuration of its game.
/// </summary>
/// <typeparam name="T">The game's configuration.</typeparam>
public abstract partial class GameLabPanel<T> : GameLabBasePanel
    where T : BaseGameConfig, new()
{
    private const string GAMELAB_INTRO_PREF = "GameLabIntroPopup";
    private const string Music = "musicEditor";
    private const float ShortestLoading = 1.5f,
        Quiet = 0.4f,
        KeepEvery = 30,
        MusicFade = 1;

    [Inject]
    protected readonly GameLabManager _gameLabManager = null!;

    [Inject]
    protected readonly ISoundManager _sounds = null!;

    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    [Inject]
    private readonly PictureUpload _pictureUpload = null!;

    [Inject]
    private readonly IService _service = null!;

    [Inject]
    private readonly UnsavedLevel _unsavedLevel = null!;

    private LevelDraft<T>? _draft;
    private LevelCapacity _capacity = null!;
    private Routine? _setup;
    private bool _setupComplete,
        _thingsStand,
        _showsSaved,
        _hasShownTutorial;
    private bool _isToBeLookedAt,
        _isToBeKept;
    private double _touched,
        _kept = double.NegativeInfinity;

    private MinigameDetails? _gameLabDetails => _draft?.Game;

    private string _loadedConfig => _draft?.StoredGame ?? "";

    /// <summary>The level for which no trial round is needed any more. Empty when there is none.</summary>
    protected string _completedConfig
    {
        private get => _draft?.CompletedLevel ?? "";
        set => _draft!.CompletedLevel = value;
    }

    /// <summary>True when a game was just opened or got a theme. False when the player returns from a trial round.</summary>
    protected bool _isFreshSetup { get; private set; }

    protected GameLabWorkspace _workspace => Controls.Workspace;
    protected GameLabDrawer _gameLabDrawer => Controls.GameLabDrawer;
    protected DrawerPanel_GameInfo _gameInfoPanel => Controls.GameInfoPanel;
    protected DrawerViews _views => field ??= new(_workspace, LookAtLevelAgain);

    /// <summary>The level as it was last written to the game record.</summary>
    protected T StoredConfig => _draft?.Config ?? new();

    // ---- to override in an editor

    /// <summary>Whether a trial round must be completed before the level counts as complete.</summary>
    public virtual bool RequiresPreview => true;

    /// <summary>Runs before the items of the level are made. Sets up the fixed pieces and the panels of the drawer.</summary>
    protected virtual Task EarlySetupRoutine(T config) => Task.CompletedTask;

    /// <summary>Runs after all items of the level were made.</summary>
    protected virtual Task LateSetupRoutine(T config) => Task.CompletedTask;

    /// <summary>Brings the whole level into view.</summary>
    protected virtual void ResetCamera(bool animate) { }

    /// <summary>Brings the level back into view when the drawer closes, if one of its panels had moved the view.</summary>
    protected virtual void LookAtLevelAgain() { }

    /// <summary>Writes the contents of the workspace into <see cref="StoredConfig"/>.</summary>
    protected abstract T GenerateConfig(bool forPreview);

    /// <summary>The items of the level, as stored.</summary>
    protected abstract List<ConfigurableMinigameAssetInfo> GetLevelAssetsFromConfig();

    /// <summary>The assets whose files are listed in the stored game.</summary>
    protected virtual List<ConfigurableMinigameAsset> GenerateAssetListForManifest() => [.. Placed];

    protected virtual SegregatedAssetManifest GenerateAssetManifest()
    {
        var manifest = new SegregatedAssetManifest();
        foreach (var asset in GenerateAssetListForManifest())
            manifest.UnionWith(asset.GenerateAssetManifest());
        return manifest;
    }

    /// <summary>Changes the configuration for a trial round only. The stored level stays as it is.</summary>
    protected virtual T PrepareConfigForPreview(T config) => config;

    protected virtual void HandlePreviewFinished(T config) { }

    protected virtual void SetZPosForSorting(GameLabWorkspaceItem item) => item.Node.Z += item.Node.Index * GameLabWorkspaceItem.Step;

    /// <summary>
    /// The message that tells the player why the level is full. Null when another item fits. A level over the limit would lose items when
    /// it is stored.
    /// </summary>
    protected virtual string? WhyFull(ConfigurableMinigameAssetInfo info) =>
        _workspace.SpawnedItems.Count >= LevelLimits.ThingsOf(_gameLabDetails?.assetId) ? Full : null;

    private bool HasRoomFor(ConfigurableMinigameAssetInfo info)
    {
        // Items of the stored level are not refused, because they were counted when they were placed.
        if (!_thingsStand || WhyFull(info) is not { } reason)
            return true;
        Controls.ToolTips.SetToolTipText(reason);
        return false;
    }

    /// <summary>Number of items that a round leaves out because too many pictures cover the same spot.</summary>
    protected virtual int CountMissing() => OverdrawLimit.TooMuch(Things).Count(OverdrawLimit.IsSeen);

    /// <summary>The assets of the level in the order in which they were placed.</summary>
    protected IEnumerable<ConfigurableMinigameAsset> Things =>
        _workspace.SpawnedItems.Select(item => item.WorkspaceAsset).OfType<ConfigurableMinigameAsset>();

    /// <summary>The assets of the level in drawing order.</summary>
    private IEnumerable<ConfigurableMinigameAsset> Placed =>
        Things.OrderBy(asset => asset.Node.Parent!.Index).ThenBy(asset => asset.Node.Index);

    /// <summary>The records of all items, to be stored with the level.</summary>
    protected List<ConfigurableMinigameAssetInfo> PlacedAssets() => [.. Placed.Select(asset => asset.Info)];

    // ---- opening a game

    public override MinigameDetails? LabGameDetails
    {
        get => _gameLabDetails;
        set
        {
            if (value == null)
                return;
            // Another game may still be open in this editor.
            KeepUnsaved();
            _draft = new(value, _unsavedLevel);
            (_isFreshSetup, _hasShownTutorial) = (true, false);
            _workspace.PopulatePresetMapping(_draft.Game);
            Controls.GameLabSideMenu.currentMinigame = _draft.Game;
            if (ActiveAndEnabled)
                BeginSetup();
        }
    }

    protected override void OnStart()
    {
        _capacity = new(CountMissing, () => Controls.ToolTips.SetToolTipText(Full));
        (_workspace.Takes, _workspace.HasRoomThere) = (HasRoomFor, _capacity.HasRoomFor);
        _workspace.OnItemSelected += _capacity.Select;
        Controls.ResetCameraButton.Clicked += () => ResetCamera(true);
        Controls.PreviewButton.Clicked += () => PreviewGame();
        Controls.ExitButton.Clicked += () => ConfirmAndExit(ExitPanel);
        Controls.SideMenuButton.Clicked += () =>
        {
            UpdateConfig(false);
            Controls.GameLabSideMenu.Open();
        };
        Controls.SaveButton.Clicked += OnClick_Save;
        Controls.DuelButton.Clicked += OnClick_StartDuel;
        Controls.PublishButton.Clicked += OnClick_Publish;
        Controls.TutorialButton.Clicked += ShowTutorial;
        if (Controls.ThemesButton is { } themes)
            themes.Clicked += ShowThemePopup;
        // After a long pause the whole app restarts and closes the editor.
        _signalBus.Subscribe<ZingwellReloadSignal>(KeepUnsaved).In(UntilDestroyed);
    }

    protected override void OnShow()
    {
        base.OnShow();
        _sounds.CrossFade(Music, MusicFade, syncTime: false);
        if (_gameLabDetails != null)
            BeginSetup();
        else if (isOpenedFromBack)
            Frames.Next(LeaveIfEmpty);
    }

    /// <summary>Closes the editor when the player returns from a round but the game is no longer open.</summary>
    private void LeaveIfEmpty()
    {
        if (_gameLabDetails == null && _displayManager.CurrentPanel == this)
            _displayManager.Pop(animate: false);
    }

    protected override void OnHide()
    {
        // For example, a link can close the editor without asking the player to save.
        if (!_displayManager.IsOpen(this))
        {
            KeepUnsaved();
            _draft = null;
        }
        _setupComplete = false;
        _sounds.CrossFade(null, MusicFade, syncTime: false);
        base.OnHide();
    }

    private void BeginSetup()
    {
        _setupComplete = _thingsStand = false;
        _setup?.Stop();
        _setup = Run(SetupPanel());
    }

    /// <summary>Builds the stored level in the workspace. An override can remove its own pieces first.</summary>
    protected virtual IEnumerator<Wait> SetupPanel()
    {
        var fresh = _isFreshSetup;
        var earliest = App.Clock.RawTime + (fresh ? ShortestLoading : 0);
        if (fresh)
        {
            Controls.Block("Loading...");
            // Wait for the page to slide in. Building the level at the same time would make the slide stutter.
            do yield return Wait.Frame;
            while (Tweens.Any(Node));
        }
        _workspace.ClearWorkspace();
        if (fresh)
        {
            _gameInfoPanel.Setup(_gameLabDetails!, this);
            Frames.EndOfNext(() => ResetCamera(false));
        }
        _gameLabDrawer.Setup(fresh, _workspace);
        if (fresh)
        {
            var pieces = PiecesNamed(_gameLabDetails!.GetGameConfigJson());
            yield return Wait.For(Logged(Task.WhenAll(pieces.Select(key => _assetManager.PreloadAsset(new() { key = key })))));
        }
        var config = StoredConfig;
        // The level may come from another player, or be older than the limits.
        config.Clamp();
        yield return Wait.For(Logged(EarlySetupRoutine(config)));
        if (fresh)
        {
            for (var trying = _gameLabDrawer.TryPanels(); trying.MoveNext(); )
                yield return trying.Current;
        }

        var begun = new List<Task<GameLabWorkspaceItem?>>();
        foreach (var info in GetLevelAssetsFromConfig())
        {
            begun.Add(_workspace.SpawnWorkspaceItem(info, waits: fresh));
            // Spread the work over several frames, but not after a trial round: then the whole level must be back at once.
            if (fresh && (begun.Count == 1 || begun.Count % GameLabLevelSpawner.Batch == 0))
                yield return Wait.Frame;
        }
        yield return Wait.For(Logged(Task.WhenAll(begun)));
        // Items finish loading in any order, so restore the drawing order of the list.
        var items = begun.Where(one => one.IsCompletedSuccessfully).Select(one => one.Result).OfType<GameLabWorkspaceItem>().ToList();
        if (
            fresh
            && _draft is { Game: { remixHistory.Length: > 0 } game, WasLeft: false }
            && game.modified == game.created
            && !_gameLabManager.IsDuplicate(game.key)
        )
        {
            TidyUp(items);
        }
        foreach (var item in items)
        {
            OverdrawLimit.Show(item.WorkspaceAsset!);
            item.Node.Index = int.MaxValue;
        }
        foreach (var item in items)
        {
            item.ResetZPos();
            SetZPosForSorting(item);
        }
        _thingsStand = true;
        _capacity.Begin();
        _workspace.SetupDefaultItems();
        yield return Wait.For(Logged(LateSetupRoutine(config)));

        while (App.Clock.RawTime < earliest)
            yield return Wait.Frame;
        Controls.Unblock();
        _setupComplete = true;
        _isFreshSetup = false;
        ShowWhetherSaved();
        if (fresh)
            _draft!.MarkBuilt();
    }

    /// <summary>
    /// Removes items that no round shows and that the player cannot reach, because they use up space in the level. Runs only when the
    /// player opens a new remix for the first time: items that the player has saved always stay.
    /// </summary>
    private void TidyUp(List<GameLabWorkspaceItem> items)
    {
        Remove(item => !_workspace.CameraPanZoom.Reaches(WorldRoot.Of(item.Node).PlaceOf(item.Node)));
        // An item with a longer text could not be read again after saving.
        Remove(item => item.AssetInfo!.configJson!.Length > LevelLimits.Text);
        var tooMuch = OverdrawLimit.TooMuch(items.Select(item => item.WorkspaceAsset!)).ToHashSet();
        Remove(item => tooMuch.Contains(item.WorkspaceAsset!));
        // Leave a quarter of the space for what the player adds.
        var room = LevelLimits.Record * 3 / 4;
        var tooLong = items
            .OrderBy(item => item.WorkspaceAsset is IDecorationAsset)
            .Where(item => (room -= JsonConvert.ToString(Json.Write(item.AssetInfo)).Length) < 0)
            .ToHashSet();
        Remove(tooLong.Contains);

        void Remove(Predicate<GameLabWorkspaceItem> isNeedless)
        {
            items.FindAll(isNeedless).ForEach(item => _workspace.DestroyWorkspaceItem(item));
            items.RemoveAll(item => !item.Exists());
        }
    }

    /// <summary>Keys of all assets in the level, at any depth. Stored levels contain JSON texts within JSON texts.</summary>
    private static IEnumerable<string> PiecesNamed(string? level) =>
        PieceKey().Matches(level ?? "").Select(found => found.Groups[1].Value).Distinct().Where(Templates.Has);

    [GeneratedRegex("""key\\*":\s*\\*"([^"\\]+)""", RegexOptions.IgnoreCase)]
    private static partial Regex PieceKey();

    // An asset that cannot be made must not stop the rest of the level from loading.
    private static async Task Logged(Task work)
    {
        try
        {
            await work;
        }
        catch (Exception e)
        {
            Log.Error("A part of the level could not be set up", e);
        }
    }

    // ---- unsaved changes

    /// <summary>
    /// Writes the contents of the workspace into the open game. Until the level is fully built, it returns the stored level and changes
    /// nothing.
    /// </summary>
    protected T UpdateConfig(bool forPreview)
    {
        if (_draft is not { Game: var game } || !_setupComplete)
            return StoredConfig;
        var config = _draft.Config = GenerateConfig(forPreview);
        game.presetMapping = _workspace.PresetMapping;
        game.favoritePresets = _workspace.FavoritePresets;
        var manifest = GenerateAssetManifest();
        // Sort the files: assets load in any order, and a game that was only opened must not look changed.
        string[] files =
        [
            .. manifest.assetKeys.Select(key => "asset:" + key),
            .. manifest.imageURLs.Select(url => "image:" + url),
            .. manifest.audio.Select(sound => (sound.isCustom ? "customSound:" : "sound:") + sound.fileName),
        ];
        game.assetManifest = [.. files.Order(StringComparer.Ordinal)];
        if (!forPreview)
            return config;
        _draft.ForgetConfig();
        return PrepareConfigForPreview(config);
    }

    public override bool HasUnsavedChanges()
    {
        if (_gameLabDetails == null)
            return false;
        UpdateConfig(false);
        // A new game was never saved, even if it has a level from a theme or another game.
        return _gameLabDetails.state == MinigameState.Modified
            || _gameLabDetails.JSON != _loadedConfig
            || _gameInfoPanel.HasModifiedTextures;
    }

    protected override void OnQuit()
    {
        // Ends typing, so that a name in an open text field is kept too.
        App.Host.Keyboard.SetFocus(null);
        KeepUnsaved();
    }

    protected override void OnPause(bool paused)
    {
        if (paused)
            KeepUnsaved();
    }

    /// <summary>Keeps a copy on this device. The player is offered it if the editor closes without saving.</summary>
    private void KeepUnsaved()
    {
        _isToBeKept = false;
        UpdateConfig(false);
        if (_draft?.Keep() == true)
            _kept = App.Clock.RawTime;
    }

    /// <summary>
    /// After the player has stopped touching the screen for a moment, updates the saved mark at the top and keeps a copy.
    /// </summary>
    protected override void OnFrame()
    {
        if (!_setupComplete)
        {
            // Let the player leave a level whose setup has failed.
            if (_setup is { Running: false })
                Controls.Unblock();
            return;
        }
        var now = App.Clock.RawTime;
        if (App.Host.Pointers.Touches.Count > 0)
            (_touched, _isToBeLookedAt, _isToBeKept) = (now, true, true);
        if (now - _touched < Quiet || _workspace.ItemIsDragging)
            return;
        if (_isToBeLookedAt)
            _capacity.PutBackIfFull();
        // An unsaved level needs no new comparison, but its name may have changed.
        if (_isToBeLookedAt && _showsSaved)
            ShowWhetherSaved();
        else if (_isToBeLookedAt && _gameLabDetails is { } game)
            Controls.ShowGame(game.ShownTitle, saved: false);
        _isToBeLookedAt = false;
        if (_isToBeKept && !_showsSaved && now - _kept >= KeepEvery)
            KeepUnsaved();
    }

    private void ShowWhetherSaved()
    {
        if (_gameLabDetails != null)
            Controls.ShowGame(_gameLabDetails.ShownTitle, _showsSaved = !HasUnsavedChanges());
    }

    // ---- trial round

    public override void PreviewGame(Action<bool>? onPreviewComplete = null)
    {
        if (_draft is not { } draft)
            return;
        KeepUnsaved();
        var config = UpdateConfig(true);
        _displayManager.PushGeneric<PreviewModeGameController>(
            animate: false,
            host =>
            {
                host!.SetPlacement("GameLabPreview");
                host.customConfigJson = draft.Level;
                host.Run(
                    draft.Game.key,
                    screenshots =>
                    {
                        _gameInfoPanel.SetTextureOptions(screenshots);
                        Log.Info($"Round Complete: {host.Completed}");
                        draft.MarkTried(host.Completed);
                        HandlePreviewFinished(config);
                        onPreviewComplete?.Invoke(host.Completed);
                    },
                    _gameInfoPanel.UsesPreviewScreenshots
                );
            }
        );
    }

    // ---- help and themes

    private IReadOnlyList<TutorialPageData> TutorialPages =>
        _gameLabDetails == null ? [] : _gameLabManager.GetTemplate(_gameLabDetails.assetId)?.tutorialPages ?? [];

    private void ShowTutorial()
    {
        if (TutorialPages is { Count: > 0 } pages)
            _displayManager.OpenPopup<TutorialSwipePopup>().Setup(pages, null, null, showDismissButton: true, fromInGame: false);
        else
            Log.Info($"Game Template {_gameLabDetails?.assetId} has no tutorial pages!");
    }

    public override void PresentOverlaysAndPopups()
    {
        base.PresentOverlaysAndPopups();
        if (_hasShownTutorial || TutorialPages is not { Count: > 0 } pages || !ShouldShowTutorial())
            return;
        // Don't show it again after a trial round.
        _hasShownTutorial = true;
        ShowConditionalPopup<TutorialSwipePopup>(popup => popup.Setup(pages, null, null, showDismissButton: true, fromInGame: false));
    }

    /// <summary>True until the player has saved a first game.</summary>
    private bool ShouldShowTutorial() =>
        _gameLabManager.PlayerGames.All(game => game.state == MinigameState.Modified)
        && VelmoraPrefs.IsFirstTimeFor(GAMELAB_INTRO_PREF, increment: false);

    private void ShowThemePopup()
    {
        if (_draft is not { Game: { assetId: { } template } game } draft)
            return;
        _displayManager
            .OpenPopup<SelectThemePopup>()
            .Setup(
                template,
                "Apply Theme",
                theme =>
                {
                    UpdateConfig(false);
                    if (draft.IsUntouched)
                        Apply(theme);
                    else
                        AskBefore(() => Apply(theme));
                }
            );

        void Apply(GameLabTemplateTheme theme)
        {
            game.ApplyTheme(theme);
            draft.ForgetConfig();
            _workspace.PopulatePresetMapping(game);
            _isFreshSetup = true;
            BeginSetup();
        }
    }

    private void AskBefore(Action replace) =>
        _signalBus.Fire(
            new QueryAlertSignal(
                "The theme takes the place of everything that you have built since you last saved.",
                "Replace my level",
                "Keep my level",
                answer =>
                {
                    if (answer == 0)
                        replace();
                },
                popup => popup.Warn()
            )
        );
}
