/*
 * Shows one player's profile: the decorated face, league, name and follow state above four tabs,
 * with buttons that differ for the local player and others. Build creates the page, then AddPages
 * and AddButtons fill the fields that the rest relies on. Setting Player stores the player,
 * requests a refresh and calls UpdateUI, which passes the player to all parts; update signals with
 * the same ID call it again. Tabs without content are hidden, and a request for the creations tab
 * waits in _focusesCreations until there are games to show.
 */
using Material.Icons;

namespace Velmora;

/// <summary>The full profile of a player. The local player can edit photo, name and flag here.</summary>
[Screen("Stats")]
public sealed class FullPlayerProfilePanel : AppPanel
{
    /// <summary>
    /// Indices into both _tabs.Members and _pages. They must match the order in AddPages, where the
    /// games tab is number 1.
    /// </summary>
    private const int StatsTab = 0,
        BadgesTab = 2,
        CreationsTab = 3;
    /// <summary>
    /// TabsTop and Top are measured within the sheet, SheetTop within the page.
    /// </summary>
    private const float TabsTop = 168,
        Top = 252,
        SheetTop = 470;
    /// <summary>
    /// Preference key. The value 1 shows the dot on the camera button, and opening the photo panel
    /// sets it to 0.
    /// </summary>
    private const string PhotoPointer = "ShowPhotoUploadPointer";

    [Inject]
    private readonly Leagues _leagues = null!;

    [Inject]
    private readonly ISocial _social = null!;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly IConnectionManager _connectionManager = null!;

    [Inject]
    private readonly PlayerContact _contact = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    private PlayerScene _scene = null!;
    private LeagueLampWidget _leagueLampWidget = null!;
    private Label _leagueLabel = null!;
    private Node _editPicturePointer = null!,
        _emailMissingGroup = null!;
    private FollowButton _followToggle = null!;
    private ChallengeButton _playButton = null!;
    private RaisedButton _optionsButton = null!;
    private ToggleGroup _tabs = null!;
    /// <summary>
    /// _pages runs parallel to the tabs. Of the two groups, UpdateUI shows one and hides the other,
    /// depending on isLocalPlayer.
    /// </summary>
    private Node[] _pages = [],
        _localPlayerGroups = [],
        _otherPlayerGroups = [];
    private MiniGameProfileList _favoriteGamesList = null!,
        _gameCollectionList = null!;
    private AchievementBadgesList _achievementBadgesList = null!;
    private IPlayer? _player;
    /// <summary>
    /// A request to open the creations tab that has not been met yet.
    /// </summary>
    private bool _focusesCreations;

    public override string AnalyticsName => "FullPlayerProfilePanel";
    public override bool wantsNavBar => false;
    public override bool wantsTopBar => false;

    public IPlayer? Player
    {
        get => _player;
        set
        {
            // Another player starts on the first tab and drops an open request, so FocusCreations
            // has to be called after Player is set. Setting the same player again keeps the tab
            // but still refreshes the data.
            if (_player != value)
            {
                _focusesCreations = false;
                ShowTab(StatsTab);
            }
            _player = value;
            if (value == null)
                return;
            UpdateUI();
            // Not awaited: the page first shows what is already known, and a
            // PlayerProfileUpdateSignal for this player draws it again.
            _ = value.RefreshPlayer(true);
            _social.AddRecentlyViewedPlayerId(value.velmoraID);
        }
    }

    /// <summary>Opens the tab with the games that the player has made.</summary>
    public void FocusCreations()
    {
        // Those games may still be loading.
        _focusesCreations = true;
        // Has no effect while that tab is hidden. The flag then lets UpdateCollection open it
        // later.
        ShowTab(CreationsTab);
    }

    protected override void OnShow()
    {
        _signalBus
            .Subscribe<PlayerProfileUpdateSignal>(update =>
            {
                // Compares IDs, not objects, so an update that carries another instance of the
                // same player counts too.
                if (update.player.velmoraID == _player?.velmoraID)
                    UpdateUI();
            })
            .In(UntilHidden);
        // Draws a player who was set before the panel became active. With no player yet it does
        // nothing.
        UpdateUI();
        // The opener sets the player right after this. Otherwise show the local player.
        Frames.NextLate(() =>
        {
            // The panel may have been closed by the time this runs, hence the second check.
            if (_player == null && ActiveAndEnabled)
                Player = _localUser;
        });
    }

    protected internal override void OnCloseComplete()
    {
        base.OnCloseComplete();
        // Forgetting the player makes the next opening count as a change, which resets the tab,
        // and lets OnShow fall back to the local player again.
        Player = null;
    }

    private void ShowTab(int index)
    {
        var tab = _tabs.Members[index];
        // A hidden tab is never selected, as its page would open with no tab visible for it.
        if (tab.Node.On)
            tab.IsOn = true;
    }

    // ---- the player

    private void UpdateUI()
    {
        // A player set while the panel is inactive is only stored; OnShow draws the page later.
        if (_player is not { } player || !ActiveAndEnabled)
            return;
        _scene.Show(player);
        // Hidden parts are included because they lie on closed tabs or, like PlayerCountry, switch
        // their own node off and need this call to come back.
        foreach (var part in Node.FindChildren<IPlayerContextual>(inactiveToo: true))
            part.ApplyContext(player);
        _followToggle.Player = player;
        _playButton.Player = player;
        (_optionsButton.Kind, _optionsButton.Sign!.Kind) = player.IsChatGeneralBlocked
            ? (ButtonKind.Destructive, MaterialIconKind.Cancel)
            : (ButtonKind.OnBright, MaterialIconKind.DotsHorizontal);
        // The groups must stay complementary, since some of their buttons share a place: options
        // and account both sit at 653, 24.
        foreach (var own in _localPlayerGroups)
            own.On = player.isLocalPlayer;
        foreach (var other in _otherPlayerGroups)
            other.On = !player.isLocalPlayer;
        _editPicturePointer.On = VelmoraPrefs.Store.GetInt(PhotoPointer) == 1;
        // This dot is a child of the account button, so it shows up for the local player only.
        _emailMissingGroup.On = string.IsNullOrEmpty(_connectionManager.emailAddress);

        // A negative division means no league, and the lamp is hidden with an empty name.
        var division = player.leaguesDivision >= 0 ? _leagues.getLeagueDivisionInfo(player.leaguesDivision) : null;
        _leagueLampWidget.Node.On = division != null;
        _leagueLampWidget.division = division;
        _leagueLabel.Text = division?.name ?? "";

        _ = _favoriteGamesList.Init(player);
        _achievementBadgesList.Init(player);
        ShowOnlyIf(_achievementBadgesList.Any, BadgesTab);
        UpdateCollection(player);
    }

    /// <summary>
    /// Shows or hides a tab depending on whether it has content, then spreads the tabs over the row
    /// again.
    /// </summary>
    private void ShowOnlyIf(bool any, int index)
    {
        var tab = _tabs.Members[index];
        // Must come before the tab is hidden, or the selection would stay on a tab that can no
        // longer be seen.
        if (!any && tab.IsOn)
            ShowTab(StatsTab);
        tab.Node.On = any;
        _tabs.Members.ConvertAll(member => member.Node).Spread(686, 8);
    }

    private void UpdateCollection(IPlayer player)
    {
        // For the local player only published games count, so someone with nothing but drafts gets
        // no creations tab. For others the list of published IDs decides.
        var any = player.isLocalPlayer
            ? _miniGameManager.PlayerGameDetails.Any(game => game.state == MinigameState.Published)
            : player.publishedGameIds.Count > 0;
        ShowOnlyIf(any, CreationsTab);
        // Leaves _focusesCreations set, so a later update that brings the first games can still
        // open the tab.
        if (!any)
            return;
        _ = _gameCollectionList.Init(player);
        // The request is met once and then cleared. Otherwise each profile update would pull the
        // viewer back to this tab.
        if (_focusesCreations)
            ShowTab(CreationsTab);
        _focusesCreations = false;
    }

    private void OnClick_EditPicture()
    {
        VelmoraPrefs.Store.Set(PhotoPointer, 0);
        _displayManager.PushGeneric<ChangePhotoPanel>();
    }

    private void OnClick_Photo()
    {
        // The local player's own photo opens the editor, another player's the big picture. Without
        // a player the tap does nothing.
        if (_player is { isLocalPlayer: true })
            OnClick_EditPicture();
        else if (_player != null)
            _displayManager.ShowPicture(_player);
    }

    // ---- template

    [Template]
    private static Node Build()
    {
        var page = new Node("FullPlayerProfilePanel");
        page.Add<OpacityGroup>();
        page.Ground(view: FarView.Balloons);
        var panel = page.Add<FullPlayerProfilePanel>();
        panel._scene = PlayerScene.On(page.Put("Scene", 0, 0, Look.Width, 600), 0, Look.Night7, (250, 172, 250));
        panel._scene.Face.Clicked += panel.OnClick_Photo;
        var lamp = page.Put("League", 56, 300, 116, 116);
        panel._leagueLampWidget = LeagueLampWidget.On(lamp, tells: true);
        var league = lamp.Put("Name", -16, 112, 148, 36);
        league.AddBox(Styles.Capsule);
        panel._leagueLabel = league.Fill("Text").Write("", TextStyle.Strong.At(22), Align.Middle).OneLine();
        page.AddIconButton(MaterialIconKind.ChevronLeft, ButtonKind.OnBright, Look.Margin, 24).Clicked += () => panel._displayManager.Pop();

        var sheet = page.PutSheet(SheetTop, FarView.Balloons);
        PlayerCountry.On(PlayerEditDisplayNameWidget.On(sheet.Put("Name", 32, 32, 440, 72)));
        // Same place and size as the dress-up button in AddButtons. FollowButton hides itself for
        // the local player, so the two don't overlap and it needs no entry in _otherPlayerGroups.
        panel._followToggle = FollowButton.On(sheet, 484, 34, 234);
        PlayerFollowCount.On(sheet.Put("Followers", 32, 106, 220, 48), FollowListType.FOLLOWERS);
        PlayerFollowCount.On(sheet.Put("Following", 262, 106, 220, 48), FollowListType.FOLLOWING);
        panel.AddPages(sheet);
        panel.AddButtons(page, sheet);
        return page;
    }

    private void AddPages(Node sheet)
    {
        // What remains of the screen below the top edge of the tab pages.
        const float height = Look.Height - SheetTop - Top;
        _tabs = sheet.AddTabs(32, TabsTop, 686, ("Stats", null), ("Games", null), ("Badges", null), ("Creations", null));
        var stats = sheet.Put("Stats", 32, Top, 686, height);
        RelationshipWinsWidget.On(stats.AddRow("Wins", 0, 0, 686, 112));
        PlayerLevel.On(stats.AddRow("Level", 0, 0, 686, 112));
        PlayerFacts.On(stats.Put("Facts", 0, 124, 686, 536));
        _favoriteGamesList = Games("Games", MiniGameProfileList.ListMode.Favorites);
        _gameCollectionList = Games("Creations", MiniGameProfileList.ListMode.Published);
        var badges = sheet.Put("Badges", 32, Top + 20, 686, height);
        _achievementBadgesList = badges.Add<AchievementBadgesList>();
        // Same order as the tabs above. The two game pages are found by the names that Games gives
        // them, so the strings must match.
        _pages = [stats, sheet.Find("GamesPage")!, badges, sheet.Find("CreationsPage")!];
        for (var i = 0; i < _pages.Length; i++)
        {
            // Declared inside the loop so that each handler captures its own page.
            var shown = _pages[i];
            shown.On = i == StatsTab;
            _tabs.Members[i].Shown += on => shown.On = on;
        }

        MiniGameProfileList Games(string name, MiniGameProfileList.ListMode mode)
        {
            var window = sheet.Put(name + "Page", 18, Top, 714, height);
            window.Add<TapArea>();
            window.Add<Mask>();
            var content = new Node("Content", window);
            content.Box.Pin(0, 1);
            content.Box.Size = new(714, 100);
            var list = MiniGameProfileList.On(content, mode);
            // Leave space for roofs and faces that are wider than their tiles.
            content.Get<Grid>()!.Padding = new(14, 14, 8, 190);
            window.Add<ScrollView>().Content = content;
            list.WhenEmpty = window.Put("None", 57, 120, 600, 480);
            list.WhenEmpty.AddEmpty("critters/fox", "No favorites yet", "Games with a star stand here.");
            list.WhenEmpty.On = false;
            return list;
        }
    }

    private void AddButtons(Node page, Node sheet)
    {
        page.AddFooter();
        _optionsButton = page.AddIconButton(MaterialIconKind.DotsHorizontal, ButtonKind.OnBright, 653, 24);
        // The handlers here read _player when clicked, not when built, so they follow a change of
        // player.
        _optionsButton.Clicked += () => _contact.Block(_player);
        var play = page.AddButton("Play", ButtonKind.Primary, 32, Kit.MainTop, 478, 88, MaterialIconKind.Play);
        _playButton = ChallengeButton.On(play, PingPongCreateRelationshipPlacement.FullProfilePlay);
        _playButton.GameSource = "FullProfilePlay";
        var chat = page.AddIconButton(MaterialIconKind.Chat, ButtonKind.Secondary, 526, Kit.MainTop, 88);
        chat.Clicked += () => _contact.Chat(_player);
        var gift = page.AddIconButton(MaterialIconKind.Gift, ButtonKind.Secondary, 630, Kit.MainTop, 88);
        gift.Clicked += () => _contact.Gift(_player);
        _otherPlayerGroups = [_optionsButton.Node, play.Node, chat.Node, gift.Node];

        var account = page.AddIconButton(MaterialIconKind.Cog, ButtonKind.OnBright, 653, 24);
        account.Clicked += () => _displayManager.PushGeneric<AccountSettingsPanel>();
        _emailMissingGroup = account.Node.AddDot(58, -4);
        var photo = page.AddIconButton(MaterialIconKind.Camera, ButtonKind.Secondary, 232, 372, 64);
        photo.Clicked += OnClick_EditPicture;
        _editPicturePointer = photo.Node.AddDot(50, -4);
        var dress = sheet.AddButton("Dress up", ButtonKind.Secondary, 484, 34, 234, 72, MaterialIconKind.Hanger);
        dress.Clicked += () => _displayManager.PushGeneric<DecorationEditorPanel>();
        PlayerShareIdButton.On(page, 32, Kit.MainTop, 686, 88);
        _localPlayerGroups = [account.Node, photo.Node, dress.Node];
        FTUE_Photo2.On(page, photo);
    }
}
