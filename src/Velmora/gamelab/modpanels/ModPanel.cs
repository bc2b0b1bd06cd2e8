using System.Numerics;
using Material.Icons;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Velmora;

/// <summary>
/// The panel on which a player changes the options of a game before playing it. The Play button passes the options to the screen that
/// opened the panel. If the player leaves in another way, that screen is informed too.
/// </summary>
[Screen("GameLab", Ahead = true)]
public sealed class ModPanel : AppPanel
{
    private const float ContentTop = 790,
        TicketTop = 1290,
        FooterTop = 1410;

    [Inject]
    private readonly AddressableAssetPool _assetPool = null!;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly Scope _container = null!;

    private readonly Latest _setup;

    private OpacityGroup _canvasGroup = null!;
    private Label _gameTitleText = null!;
    private RaisedButton _playButton = null!,
        _resetButton = null!;
    private ToggleGroup _toggleGroup = null!;
    private Node _tabContentParent = null!,
        _previewParent = null!,
        _waiting = null!;
    private LivePicture _previewRawImage = null!;
    private ModPanelCheckoutWidget _checkoutWidget = null!;

    private string? _minigameKey;
    private Action<string>? _callback;
    private Action? _left;
    private ModPanelTabBuilder? _tabBuilder;
    private ConfigurableMinigameAsset? _preview;
    private ModPanelBuilder? _builder;
    private bool _isSetup,
        _hasBeenModded,
        _isCovered;
    private string? _lockedItemSelection,
        _lastValidConfigJson;

    public ModPanel() => _setup = new(this);

    public override string AnalyticsName => "ModPanel";
    public override bool wantsNavBar => false;
    public override bool wantsTopBar => false;

    /// <summary>True while the screen that received the options asks the server whether the round may begin.</summary>
    public bool Busy
    {
        set => _playButton.Busy = value;
    }

    /// <param name="callback">Receives the changed options each time the player taps Play; an empty string for the original game.</param>
    /// <param name="left">Called when the player leaves the panel without a round. No more options will follow.</param>
    public void Setup(string minigame, Action<string> callback, Action? left = null)
    {
        Leave();
        (_minigameKey, _callback, _left) = (minigame, callback, left);
        _hasBeenModded = false;
        // Otherwise the setup starts when the panel is shown.
        if (ActiveAndEnabled)
            SetupGame(minigame);
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        _playButton.Clicked += OnClick_Play;
        _resetButton.Clicked += OnClick_Reset;
        _checkoutWidget.Shown += MakeRoom;
        _signalBus
            .Subscribe<PanelWasPresentedSignal>(_ =>
            {
                if (!_displayManager.IsOpen(this))
                    Leave();
            })
            .In(UntilDestroyed);
        // The pickers must handle the signal first.
        _signalBus.Subscribe<PlayerAssetRemovedSignal>(signal => Frames.Next(() => Forget(signal.RemovedAsset))).In(UntilDestroyed);
    }

    // When the player returns from another screen, the earlier choices are restored.
    protected override void OnShow()
    {
        if (_minigameKey != null)
            SetupGame(_minigameKey, _hasBeenModded ? _lastValidConfigJson : null);
    }

    protected override void OnHide()
    {
        base.OnHide();
        Clear();
    }

    protected override void OnFrame()
    {
        if (App.Host.Keyboard.Pressed(Key.Escape) && !_isCovered && _displayManager.CurrentPanel == this)
            GoBack();
    }

    // Remember popups of this frame: an Escape that closes a popup must not also leave the panel.
    protected override void OnLate() => _isCovered = _displayManager.CurrentPopup != null;

    private void GoBack()
    {
        _displayManager.Pop();
        // The receiver can prepare the page below while it slides in.
        Leave();
    }

    private void Leave()
    {
        var left = _left;
        (_minigameKey, _callback, _left) = (null, null, null);
        left?.Invoke();
    }

    private void Clear()
    {
        _setup.Dispose();
        _isSetup = _playButton.Busy = false;
        _tabBuilder?.ClearTabs();
        _builder?.Dispose();
        (_tabBuilder, _builder, _preview) = (null, null, null);
        _lockedItemSelection = null;
        _checkoutWidget.Close();
    }

    // ---- set-up

    /// <param name="choices">The player's earlier choices; null for the original options.</param>
    private async void SetupGame(string key, string? choices = null)
    {
        Clear();
        _hasBeenModded = choices != null;
        _canvasGroup.Alpha = 0;
        _waiting.On = true;
        var token = _setup.Begin();
        try
        {
            await Build(key, choices, token);
        }
        catch (Exception error)
        {
            if (token.Stale)
                return;
            Log.Error($"The options of {key} cannot be shown: {error}");
            GoBack();
            _signalBus.Fire(new AlertSignal("This game cannot be changed right now.\nPlease try again later.").SetTimer(2.5f));
        }
    }

    // Distributed over several frames, because the panel is sliding in meanwhile.
    private async Task Build(string key, string? choices, Latest.Token token)
    {
        await Frames.Pass();
        var details = await _miniGameManager.GetMinigameDetails(key);
        if (token.Stale)
            return;
        if (details == null)
        {
            GoBack();
            _signalBus.Fire(new AlertSignal("This game is gone.").SetTimer(2));
            return;
        }
        _gameTitleText.Text = details.ShownTitle;
        // The pickers need the details to know what the player owns.
        await _miniGameManager.GetMinigameDynamicDetails(key);
        if (token.Stale)
            return;
        var builder =
            await _miniGameManager.GetModPanelBuilder(key) ?? throw new InvalidOperationException($"The game {key} has no ModPanelBuilder");
        if (token.Stale)
            return;
        _builder = builder;
        _container.Inject(builder);
        builder.Setup(details, OnConfigUpdated);
        if (choices != null)
            builder.SetModdedConfigJson(choices);
        _lastValidConfigJson = builder.GetModdedConfigJson();
        _checkoutWidget.SetGameKey(key);
        await Frames.Pass();
        if (token.Stale)
            return;
        var preview = await builder.BuildPreview(_previewParent, _previewRawImage);
        if (token.Stale)
            return;
        _preview = preview;
        _tabBuilder = new(_assetPool, _toggleGroup, _tabContentParent, ModListWidgetPreSetup);
        await builder.BuildTabs(_tabBuilder);
        if (token.Stale)
            return;
        _tabBuilder.VerifyTabOrder();
        _tabBuilder.SelectFirstTab();
        _isSetup = true;
        _canvasGroup.Alpha = 1;
        _waiting.On = false;
    }

    private void ModListWidgetPreSetup(IModListWidget modListWidget)
    {
        modListWidget.SetMinigameKey(_minigameKey);
        modListWidget.SetLockedItemSelectionCallback(OnLockedItemSelected);
        modListWidget.SetNoLastUnlockedSectionCallback(RevertToLastValidConfig);
    }

    // ---- choices

    private void OnConfigUpdated()
    {
        if (_builder == null)
            return;
        _hasBeenModded = true;
        var json = _builder.GetModdedConfigJson();
        if (_lockedItemSelection == null)
            _lastValidConfigJson = json;
        _preview?.Setup(json);
    }

    // Called before OnConfigUpdated, so that a locked option is previewed but not played.
    private void OnLockedItemSelected(string? assetKey, AbstractInjectableWidget? listItem)
    {
        _lockedItemSelection = string.IsNullOrEmpty(assetKey) ? null : assetKey;
        var forSale = _lockedItemSelection != null && listItem != null;
        _checkoutWidget.Show(forSale);
        if (forSale)
            _checkoutWidget.SetSelectedAsset(assetKey!, listItem!);
    }

    /// <summary>The checkout ticket covers the end of the options: shorten them, and scroll the selected one into view.</summary>
    private void MakeRoom(bool forTicket)
    {
        _tabContentParent.Box.InsetMin = new(0, Look.Height - (forTicket ? TicketTop - 16 : FooterTop));
        if (!forTicket)
            return;
        Frames.Next(() =>
        {
            if (_tabContentParent.FindChildren<PickerCell>().Find(cell => cell.IsSelected) is not { } chosen)
                return;
            if (chosen.Node.FindParent<ScrollView>() is not { } list)
                return;
            var hidden = list.Viewport.Box.Area.Y - list.Viewport.ToLocal(chosen.Node.ToWorld(new(0, chosen.Node.Box.Area.Y))).Y;
            if (hidden > 0)
                list.Offset += new Vector2(0, hidden + 12);
        });
    }

    /// <summary>Resets all options that use a removed asset to those of the original game.</summary>
    private void Forget(PlayerAsset removed)
    {
        if (_builder == null || _lastValidConfigJson?.Contains(removed.id) != true)
            return;
        var choices = JObject.Parse(_lastValidConfigJson);
        foreach (var choice in choices.Properties().Where(choice => IsGone(choice.Value)).ToList())
            choice.Remove();
        _builder.SetModdedConfigJson(choices.ToString(Formatting.None));
        _lastValidConfigJson = _builder.GetModdedConfigJson();
        // Keep the preview of a locked option.
        if (_lockedItemSelection == null)
            _preview?.Setup(_lastValidConfigJson);

        // A stored card collection keeps a deleted picture until the player edits the collection.
        bool IsGone(JToken choice) =>
            choice.ToString().Contains(removed.id) && (removed is not PlayerImageAsset || (choice as JObject)?["fileNames"] == null);
    }

    private void RevertToLastValidConfig()
    {
        if (_builder == null || string.IsNullOrEmpty(_lastValidConfigJson))
            return;
        _builder.SetModdedConfigJson(_lastValidConfigJson);
        _preview?.Setup(_lastValidConfigJson);
    }

    private void OnClick_Play()
    {
        if (!_isSetup || _builder == null)
            return;
        if (!_hasBeenModded)
        {
            OnClick_Skip();
            return;
        }
        if (_lockedItemSelection != null)
        {
            _checkoutWidget.Nudge();
            return;
        }
        if (_builder.ValidateConfig() is { Length: > 0 } message)
        {
            _signalBus.Fire(new AlertSignal(message, referenceCallback: alert => alert.SetDismissable()));
            return;
        }
        foreach (var asset in _builder.GetUsedPlayerAssets())
            asset.used = App.Clock.UtcNow.UtcDateTime;
        _callback?.Invoke(_builder.GetModdedConfigJson());
    }

    public void OnClick_Skip() => _callback?.Invoke("");

    private void OnClick_Reset()
    {
        if (!_isSetup || _minigameKey == null)
            return;
        SetupGame(_minigameKey);
        _hasBeenModded = true;
    }

    // ---- looks

    [Template]
    private static Node Build()
    {
        var page = new Node("ModPanel");
        var panel = page.Add<ModPanel>();
        panel._chrome = page.Add<OpacityGroup>();
        // No picture in the background, because the options cover it.
        page.Box.Stretch();
        page.Fill("Ground").AddBox(Styles.Night);
        page.AddIconButton(MaterialIconKind.ChevronLeft, ButtonKind.Secondary, Look.Margin, 24).Clicked += panel.GoBack;
        panel._gameTitleText = page.Text("", TextStyle.SmallTitle, 113, 20, 330, 48).Shrink(26);
        page.Text("Make it yours", TextStyle.Label.At(22), 113, 68, 330, 30).Tone(Look.Mist);
        CurrencyCounter.On<CurrencyCounter>(page.Put("Coins", 469, 38, 132, 44), Wallet.CurrencyType.Coins, "icons/coin-1");
        CurrencyCounter.On<CurrencyCounter>(page.Put("Gems", 619, 38, 106, 44), Wallet.CurrencyType.Gems, "icons/gem-1");

        var card = Stage(page, "Preview");
        card.AddBox(
            new BoxStyle
            {
                Fill = Look.Night7,
                Corner = 44,
                Shadow = Styles.CardShadow,
            }
        );
        panel._waiting = new Node("Waiting", card);
        panel._waiting.Box.Size = new(300, 60);
        panel._waiting.AddLoading();

        var content = page.Fill("Content");
        panel._canvasGroup = content.Add<OpacityGroup>();
        panel._previewParent = Stage(content, "Game");
        panel._previewParent.Add<Mask>().Corner = 44;
        panel._previewRawImage = panel._previewParent.Fill("Picture").Add<LivePicture>();
        var tabs = content.Put("Tabs", Look.Margin, 712, Look.Content, 64);
        tabs.Add<Row>().Spacing = 12;
        panel._toggleGroup = tabs.Add<ToggleGroup>();
        var options = panel._tabContentParent = content.Fill("Options");
        (options.Box.InsetMin, options.Box.InsetMax) = (new(0, Look.Height - FooterTop), new(0, -ContentTop));
        Awning.Over(Stage(page, "Roof"), AwningSize.Wide, Look.Coral);

        panel._checkoutWidget = ModPanelCheckoutWidget.On(page.Put("Checkout", Look.Margin, TicketTop, Look.Content, 108));
        page.Put("Footer", 0, FooterTop, Look.Width, Look.Height - FooterTop).AddBox(new BoxStyle { Fill = Look.Night9 }).Hits = false;
        var reset = page.Put("Reset", Look.Margin, Kit.MainTop, 202, 88);
        panel._resetButton = RaisedButton.On(reset, ButtonKind.Secondary, "Reset", TextStyle.Button, MaterialIconKind.Refresh);
        panel._playButton = page.AddButton("Play", ButtonKind.Primary, 241, Kit.MainTop, 484, 88, MaterialIconKind.Play);
        return page;

        static Node Stage(Node on, string name) => on.Put(name, Look.Margin, 128, Look.Content, 562);
    }
}
