/*
 * Hosts the chat list and the list of followed players in the same area and shows one at a time.
 * The Chat tab drives the visibility of both, and SetSocialMode switches by turning on a tab
 * rather than touching the lists. While the screen is shown, chat signals keep the unread badge up
 * to date. The buttons in the roof open ways to invite or find players.
 */
using Material.Icons;

namespace Velmora;

/// <summary>The social screen: conversations and followed players.</summary>
[Screen("Social")]
public sealed class SocialPanel : AppPanel
{
    /// <summary>
    /// The values are used as positions in the tab group, Chat as 0 and Following as 1, so their
    /// order must match the AddTabs call in Build.
    /// </summary>
    public enum SocialMode
    {
        Chat,
        Following,
    }

    private const float Top = 216;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    private ToggleGroup _tabs = null!;
    private Label _unreadChatLabel = null!;

    public override string AnalyticsName => "SocialPanel";
    public override NavToggleButton.ToggleState toggleState => NavToggleButton.ToggleState.SOCIAL;
    public override bool wantsTopBar => false;

    public void SetSocialMode(SocialMode mode) => _tabs.Members[(int)mode].IsOn = true;

    protected override void OnShow()
    {
        _signalBus.Subscribe<ChatUpdateSignal>(ShowUnread).In(UntilHidden);
        // The signal only reports later changes, so the current count is read once on each show.
        ShowUnread();
    }

    private void ShowUnread() => _unreadChatLabel.Count(_localUser.newMessageCount);

    [Template]
    private static Node Build()
    {
        var page = new Node("SocialPanel");
        page.Add<OpacityGroup>();
        page.Ground(view: FarView.Balloons);
        var panel = page.Add<SocialPanel>();
        var chats = page.Put("Chats", 0, Top, Look.Width, Look.Height - Top);
        ChatPlayerList.On(chats, "Meet players", () => panel._displayManager.PushGeneric<BrowserPanel>());
        var players = page.Put("Players", 0, Top, Look.Width, Look.Height - Top);
        FavoritePlayerList.On(players);
        // Matches the state with the Chat tab on, because the handler below runs only when that
        // tab changes.
        players.On = false;

        var roof = page.Put("Roof", 0, 0, Look.Width, Look.RoofHeight);
        roof.Add<Roof>();
        roof.Text("Friends", TextStyle.Title, Look.Margin, 14, 400, 64);
        roof.AddIconButton(MaterialIconKind.AccountPlus, ButtonKind.Secondary, 495, 10, 64).Clicked += () =>
            panel._displayManager.OpenPopup<InviteFriendsPopup>();
        roof.AddIconButton(MaterialIconKind.AccountSearch, ButtonKind.Secondary, 573, 10, 64).Clicked += () =>
            panel._displayManager.PushGeneric<BrowserPanel>();
        roof.AddIconButton(MaterialIconKind.Magnify, ButtonKind.Secondary, 651, 10, 64).Clicked += () =>
            panel._displayManager.OpenPopup<FindPlayerByIdPopup>();
        panel._tabs = page.AddTabs(Look.Margin, 134, Look.Content, ("Chat", MaterialIconKind.Chat), ("Following", MaterialIconKind.Star));
        panel._tabs.Members[(int)SocialMode.Chat].Shown += on => (chats.On, players.On) = (on, !on);
        // The text is only a start value: ShowUnread replaces it when the panel is shown.
        panel._unreadChatLabel = page.AddBadge("99", 340, 124);
        return page;
    }
}
