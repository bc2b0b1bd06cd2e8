using System.Text.RegularExpressions;
using Newtonsoft.Json;

namespace Velmora;

/// <summary>
/// The base of every level editor: it builds the level of a game up, knows what is not saved yet, lets the player try the level, and
/// stores it. An editor says how its workspace becomes a configuration and back.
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

    /// <summary>The level that needs no further trial round. Empty when there is none.</summary>
    protected string _completedConfig
    {
        private get => _draft?.CompletedLevel ?? "";
        set => _draft!.CompletedLevel = value;
    }

    /// <summary>The game has just been given; a return from a round is no fresh set-up.</summary>
    protected bool _isFreshSetup { get; private set; }

    protected GameLabWorkspace _workspace => Controls.Workspace;
    protected GameLabDrawer _gameLabDrawer => Controls.GameLabDrawer;
    protected DrawerPanel_GameInfo _gameInfoPanel => Controls.GameInfoPanel;
    protected DrawerViews _views => field ??= new(_workspace, LookAtLevelAgain);

    /// <summary>The level as it is stored with the game.</summary>
    protected T StoredConfig => _draft?.Config ?? new();

    // ---- what an editor says

    /// <summary>A level counts as complete only after it has been played to its end.</summary>
    public virtual bool RequiresPreview => true;

    /// <summary>Before the things of the level are made: the pieces that every level has, and the drawer's panels.</summary>
    protected virtual Task EarlySetupRoutine(T config) => Task.CompletedTask;

    /// <summary>When the things of the level stand.</summary>
    protected virtual Task LateSetupRoutine(T config) => Task.CompletedTask;

    /// <summary>Brings the whole level into view.</summary>
    protected virtual void ResetCamera(bool animate) { }

    /// <summary>Brings the level back into view when the drawer closes, if one of its panels had moved the view.</summary>
    protected virtual void LookAtLevelAgain() { }

    /// <summary>Writes what stands in the workspace over <see cref="StoredConfig"/>.</summary>
    protected abstract T GenerateConfig(bool forPreview);

    /// <summary>The things of the level, as they are stored.</summary>
    protected abstract List<ConfigurableMinigameAssetInfo> GetLevelAssetsFromConfig();

    /// <summary>Everything whose files a stored game needs.</summary>
    protected virtual List<ConfigurableMinigameAsset> GenerateAssetListForManifest() => [.. Placed];

    protected virtual SegregatedAssetManifest GenerateAssetManifest()
    {
        var manifest = new SegregatedAssetManifest();
        foreach (var asset in GenerateAssetListForManifest())
            manifest.UnionWith(asset.GenerateAssetManifest());
        return manifest;
    }

    /// <summary>For the round only; the stored level stays as it is.</summary>
    protected virtual T PrepareConfigForPreview(T config) => config;

    protected virtual void HandlePreviewFinished(T config) { }

    protected virtual void SetZPosForSorting(GameLabWorkspaceItem item) => item.Node.Z += item.Node.Index * GameLabWorkspaceItem.Step;

    /// <summary>Why the level takes no more of these; nothing when it does. More would be lost when it is stored.</summary>
    protected virtual string? WhyFull(ConfigurableMinigameAssetInfo info) =>
        _workspace.SpawnedItems.Count >= LevelLimits.ThingsOf(_gameLabDetails?.assetId) ? Full : null;

    private bool HasRoomFor(ConfigurableMinigameAssetInfo info)
    {
        // What is stored was counted already.
        if (!_thingsStand || WhyFull(info) is not { } reason)
            return true;
        Controls.ToolTips.SetToolTipText(reason);
        return false;
    }

    /// <summary>How many things a round leaves out, because too much lies there already.</summary>
    protected virtual int CountMissing() => OverdrawLimit.TooMuch(Things).Count(OverdrawLimit.IsSeen);

    /// <summary>What stands in the level, in the order in which it was placed.</summary>
    protected IEnumerable<ConfigurableMinigameAsset> Things =>
        _workspace.SpawnedItems.Select(item => item.WorkspaceAsset).OfType<ConfigurableMinigameAsset>();

    /// <summary>The things of the level in the order in which they are drawn, whatever was placed first.</summary>
    private IEnumerable<ConfigurableMinigameAsset> Placed =>
        Things.OrderBy(asset => asset.Node.Parent!.Index).ThenBy(asset => asset.Node.Index);

    /// <summary>The things of the level, to be stored.</summary>
    protected List<ConfigurableMinigameAssetInfo> PlacedAssets() => [.. Placed.Select(asset => asset.Info)];

    // ---- a game is opened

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
        // Who comes back after a long pause finds the whole app begun anew.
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

    /// <summary>Its game went when it was left, and somebody comes back from a round that still lay above.</summary>
    private void LeaveIfEmpty()
    {
        if (_gameLabDetails == null && _displayManager.CurrentPanel == this)
            _displayManager.Pop(animate: false);
    }

    protected override void OnHide()
    {
        // A link, for example, leads away and closes the editor without a question.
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

    /// <summary>Builds the level up from what is stored. An editor may clear pieces of its own away first.</summary>
    protected virtual IEnumerator<Wait> SetupPanel()
    {
        var fresh = _isFreshSetup;
        var earliest = App.Clock.RawTime + (fresh ? ShortestLoading : 0);
        if (fresh)
        {
            Controls.Block("Loading...");
            // The page slides in smoothly first.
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
        // It may come from elsewhere, or from before there were limits.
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
            // Whoever comes back from a round finds the whole level there at once.
            if (fresh && (begun.Count == 1 || begun.Count % GameLabLevelSpawner.Batch == 0))
                yield return Wait.Frame;
        }
        yield return Wait.For(Logged(Task.WhenAll(begun)));
        // The order of the list is the order in which they are drawn, whatever was finished first.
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
    /// Whoever begins to build on a stranger's level is rid of what no round shows and no finger reaches: it would only take up the room.
    /// What he has saved himself stays, whatever it is.
    /// </summary>
    private void TidyUp(List<GameLabWorkspaceItem> items)
    {
        Remove(item => !_workspace.CameraPanZoom.Reaches(WorldRoot.Of(item.Node).PlaceOf(item.Node)));
        // It could not be read again.
        Remove(item => item.AssetInfo!.configJson!.Length > LevelLimits.Text);
        var tooMuch = OverdrawLimit.TooMuch(items.Select(item => item.WorkspaceAsset!)).ToHashSet();
        Remove(item => tooMuch.Contains(item.WorkspaceAsset!));
        // The rest is for what he adds.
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

    /// <summary>Every piece that a level names, at any depth: texts lie within texts.</summary>
    private static IEnumerable<string> PiecesNamed(string? level) =>
        PieceKey().Matches(level ?? "").Select(found => found.Groups[1].Value).Distinct().Where(Templates.Has);

    [GeneratedRegex("""key\\*":\s*\\*"([^"\\]+)""", RegexOptions.IgnoreCase)]
    private static partial Regex PieceKey();

    // One piece that cannot be made must not keep the player from the rest.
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

    // ---- what is not saved yet

    /// <summary>
    /// Takes what stands in the workspace over into the edited game. While the level is still built up, what is stored counts.
    /// </summary>
    protected T UpdateConfig(bool forPreview)
    {
        if (_draft is not { Game: var game } || !_setupComplete)
            return StoredConfig;
        var config = _draft.Config = GenerateConfig(forPreview);
        game.presetMapping = _workspace.PresetMapping;
        game.favoritePresets = _workspace.FavoritePresets;
        var manifest = GenerateAssetManifest();
        // In an order of their own: pieces are ready sooner or later, and a game that was only opened has not changed.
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
        // A new game was never saved, however it came to its level.
        return _gameLabDetails.state == MinigameState.Modified
            || _gameLabDetails.JSON != _loadedConfig
            || _gameInfoPanel.HasModifiedTextures;
    }

    protected override void OnQuit()
    {
        // With a name that is still being typed.
        App.Host.Keyboard.SetFocus(null);
        KeepUnsaved();
    }

    protected override void OnPause(bool paused)
    {
        if (paused)
            KeepUnsaved();
    }

    /// <summary>Keeps a copy on this device, which is offered again if the editor ends without a save.</summary>
    private void KeepUnsaved()
    {
        _isToBeKept = false;
        UpdateConfig(false);
        if (_draft?.Keep() == true)
            _kept = App.Clock.RawTime;
    }

    /// <summary>Once a touch may have changed something and the hand rests, the head of the page tells it, and a copy is kept.</summary>
    protected override void OnFrame()
    {
        if (!_setupComplete)
        {
            // A level that cannot be set up can still be left.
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
        // A level that is not saved stays so; its name may be new.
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

    // ---- trying the level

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
        // Who comes back from a round knows it.
        _hasShownTutorial = true;
        ShowConditionalPopup<TutorialSwipePopup>(popup => popup.Setup(pages, null, null, showDismissButton: true, fromInGame: false));
    }

    /// <summary>Only before the first game has been saved.</summary>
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
