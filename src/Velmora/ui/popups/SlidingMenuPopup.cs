/*
 * Fills the side menu with the player's face and name, a column of rows that lead to panels and
 * popups, and a big wheel in the space that is left. Build makes each row once, even those that
 * may not apply. UpdateConditionalButtons, which the base class calls from OnShow, then switches
 * rows on or off and fits the wheel to their number. AddButton makes the button in the top bar
 * that opens this menu.
 */
using Material.Icons;

namespace Velmora;

/// <summary>The app's main menu: profile, account, settings and help.</summary>
[Screen("Popups")]
public sealed class SlidingMenuPopup : SideMenuPopup
{
    /// <summary>
    /// RowStep is the row height plus a gap of 12. WheelEnd is the lowest point the wheel may
    /// reach, on the same scale as RowsTop.
    /// </summary>
    private const float Width = 560,
        RowsTop = 220,
        RowHeight = 76,
        RowStep = 88,
        Wheel = 360,
        WheelEnd = 1450;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly IConnectionManager _connectionManager = null!;

    [Inject]
    private readonly Notifications _notifications = null!;

    [Inject]
    private readonly ExperimentManager _experimentManager = null!;

    private Node _rateUsButton = null!,
        _getNotifiedButton = null!,
        _homeButton = null!,
        _altHomeButton = null!,
        _rows = null!,
        _wheel = null!;
    private Node _signInButton = null!;
    private Avatar _face = null!;
    private Label _name = null!;

    /// <summary>
    /// Reads state that can change between two openings, such as the level or the e-mail address,
    /// so this can't be settled in Build.
    /// </summary>
    public override void UpdateConditionalButtons()
    {
        _face.Show(_localUser);
        _face.Level = _localUser.iq;
        _name.Text = _localUser.shortenedName;
        var swapped = _experimentManager.gamesAreHome;
        _signInButton.On = string.IsNullOrEmpty(_connectionManager.emailAddress);
        _rateUsButton.On = HardConfig.Current.HasStore && _localUser.promptRateEligible;
        _getNotifiedButton.On = !_notifications.isRegisteredForPN;
        // Just one of the two home rows is on, so the swap doesn't change the number of visible
        // rows.
        _homeButton.On = !swapped;
        _altHomeButton.On = swapped;
        // The wheel fills the space below the rows.
        var top = RowsTop + _rows.Children.Count(row => row.On) * RowStep;
        // Eight visible rows end at 220 + 8 * 88 = 924 and leave 526, so the wheel keeps its full
        // 360 and starts at 1007, in the middle of the gap. Eleven rows end at 1188 and leave 262,
        // so it shrinks to 262 and starts right at 1188.
        var side = Math.Min(Wheel, WheelEnd - top);
        _wheel.At((Width - side) / 2, (top + WheelEnd - side) / 2, side, side);
    }

    [Template]
    private static Node Build()
    {
        var root = new Node("SlidingMenuPopup");
        var popup = On<SlidingMenuPopup>(root, Width, out var menu);
        popup._face = Avatar.On(menu.Put("Face", 32, 48, 128, 128), "avatars/default-player");
        popup._name = menu.Text("", TextStyle.Title.At(46), 188, 52, 340, 56).OneLine();
        var photo = menu.Put("Photo", 188, 120, 240, 52);
        photo
            .AddButton("Change photo", ButtonKind.Secondary)
            .Leads(InjectedNavigationButton.ActionType.Push, typeof(ChangePhotoPanel), popup);

        HideAdsButton.On(menu.Put("HideAds", 440, 104, 96, 96));

        // Must be set before the first call of Row, which hangs each new node on it. The order of
        // those calls is the order of the rows.
        popup._rows = menu.Put("Rows", 24, RowsTop, Width - 48, 1100);
        var column = popup._rows.Add<Column>();
        column.Spacing = RowStep - RowHeight;
        popup._homeButton = popup.Row(
            "Duels",
            MaterialIconKind.SwordCross,
            InjectedNavigationButton.ActionType.SetRoot,
            typeof(AsyncGamesPanel)
        );
        popup._altHomeButton = popup.Row(
            "Games",
            MaterialIconKind.GamepadVariant,
            InjectedNavigationButton.ActionType.SetRoot,
            typeof(PvpGameSelectorPanel)
        );
        AchievementsButton.On(
            popup.Row("Goals", MaterialIconKind.Bullseye, InjectedNavigationButton.ActionType.Push, typeof(AchievementsPanel)),
            400,
            21
        );
        // Without an action, Row adds no navigation; LeaguesButton gets the row and a lamp node
        // instead.
        var leagues = popup.Row("Leagues", MaterialIconKind.Podium, null, null);
        LeaguesButton.On(leagues, leagues.Put("Lamp", 376, 6, 64, 64));
        popup.Row(
            "Manage opponents",
            MaterialIconKind.AccountCancel,
            InjectedNavigationButton.ActionType.Push,
            typeof(ManageOpponentsPanel)
        );
        popup.Row("Account", MaterialIconKind.AccountCircle, InjectedNavigationButton.ActionType.Push, typeof(AccountSettingsPanel));
        popup._signInButton = popup.Row(
            "I have an account",
            MaterialIconKind.Login,
            InjectedNavigationButton.ActionType.Push,
            typeof(EmailSignInPanel)
        );
        popup.Row("Settings", MaterialIconKind.Cog, InjectedNavigationButton.ActionType.Popup, typeof(SettingsPopup));
        popup._getNotifiedButton = popup.Row(
            "Get notified",
            MaterialIconKind.Bell,
            InjectedNavigationButton.ActionType.Popup,
            typeof(PushNotificationPopup)
        );
        popup.Row("Questions and answers", MaterialIconKind.HelpCircle, InjectedNavigationButton.ActionType.Popup, typeof(FAQPopup));
        popup.Row("Contact us", MaterialIconKind.Email, InjectedNavigationButton.ActionType.Popup, typeof(ContactUsPopup));
        popup._rateUsButton = popup.Row("Rate us", MaterialIconKind.Star, null, null);
        // Relies on the ClickReaction that Row has added: RateUsButton looks it up on its own node
        // and would fail without it.
        popup._rateUsButton.Add<RateUsButton>();

        menu.Put("Light", 40, 1010, 480, 480).Add<Lamp>().Tone = "#FFB36B";
        popup._wheel = menu.Sprite("icons/big-wheel", 100, 1060, Wheel, Wheel).Node;
        menu.PutLow("Version", 40, 32).Write("", TextStyle.Small, Align.Middle).Tone(Look.Hint).Node.Add<VersionText>();
        return root;
    }

    /// <summary>The button at the right end of the top bar that opens the menu.</summary>
    public static Node AddButton(Node roof)
    {
        var menu = roof.Put("Menu", 676, 14, 64, 64);
        menu.Add<TapArea>();
        menu.Sign(MaterialIconKind.Menu, Look.Cream, 10, 10, 44);
        menu.Add<ClickReaction>();
        var opens = menu.Add<InjectedNavigationButton>();
        (opens.action, opens.toPanel) = (InjectedNavigationButton.ActionType.Popup, typeof(SlidingMenuPopup));
        return menu;
    }

    /// <summary>
    /// Adds a row to the column and returns it, so that the caller can switch it or attach more.
    /// With null as the action, the row has only its click reaction, and the target is ignored.
    /// Otherwise it gets a navigation that names this menu as the popup to close.
    /// </summary>
    private Node Row(string text, MaterialIconKind sign, InjectedNavigationButton.ActionType? action, Type? to)
    {
        var row = new Node(text, _rows);
        row.Box.Size = new(Width - 48, RowHeight);
        row.AddBox(Styles.Row);
        row.Sign(sign, Look.Mist, 20, 18, 40);
        row.Text(text, TextStyle.Name, 84, 0, 360, RowHeight).OneLine();
        row.Sign(MaterialIconKind.ChevronRight, Look.Mist, Width - 48 - 52, 20, 36);
        row.Add<ClickReaction>();
        if (action is not { } type)
            return row;
        var navigation = row.Add<InjectedNavigationButton>();
        (navigation.action, navigation.toPanel, navigation.popupToClose) = (type, to, this);
        return row;
    }
}
