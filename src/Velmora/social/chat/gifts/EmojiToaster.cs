/*
 * Slides a sheet up from the bottom of a page over a dimmed background. On builds it hidden, Init
 * supplies the emoji callback and the recipient, and OpenEmojiToaster and Close move it through
 * Slide. Without gifts, the tabs, store and send button are all null, and the null check on the
 * tabs stands for all three. With gifts, choosing one reveals the send button, which passes the
 * selection to GiftSender. OnHide puts the sheet back at its start, however the panel was hidden.
 */
using Material.Icons;

namespace Velmora;

/// <summary>A panel that slides up with emoji and, if there is a recipient, gifts.</summary>
public sealed class EmojiToaster : Component
{
    private const float Height = 850,
        SlideTime = 0.2f;

    [Inject]
    private readonly CurrencyBar _currencyBar = null!;

    [Inject]
    private readonly GiftSender _giftSender = null!;

    [Inject]
    private readonly ISoundManager _soundManager = null!;

    private ToggleGroup? _tabs;
    private EmojiList _emojiList = null!;
    private GiftStoreList? _giftStore;
    private RaisedButton? _sendButton;
    private OpacityGroup _dimmer = null!;
    private Node _contentGroup = null!;
    private IPlayer? _targetPlayer;

    /// <param name="targetPlayer">The recipient of gifts.</param>
    public void Init(Action<EmojiButton> emojiClicked, IPlayer? targetPlayer)
    {
        _emojiList.clickEvent = emojiClicked;
        _giftStore?.NotifyOnSelected(OnGiftSelected);
        _targetPlayer = targetPlayer;
    }

    /// <param name="emoji">Open the emoji; otherwise the gifts.</param>
    public void OpenEmojiToaster(bool emoji)
    {
        Node.On = true;
        _soundManager.PlayOneShot("popupOpen");
        if (_tabs != null)
        {
            // Tab 0 holds the emoji and tab 1 the gifts, in the order in which On adds them.
            _tabs.Members[emoji ? 0 : 1].IsOn = true;
            _currencyBar.RequestDisplayCurrencyBar(Node, false);
        }
        // Called directly as well, so the lists match the tab and the send button is hidden
        // whether or not setting IsOn raised Changed.
        OnTabChanged();
        Slide(0, 1);
    }

    public void Close()
    {
        if (!Node.On)
            return;
        _soundManager.PlayOneShot("popupClose");
        // Keep the node on until the slide ends, or the sheet would vanish at once. Turning it off
        // then leads to OnHide.
        Slide(-Height, 0).OnEnd(() => Node.On = false);
    }

    private Tween Slide(float y, float dim)
    {
        // Stop both earlier tweens first, so that opening during a close doesn't leave two tweens
        // pulling the sheet in opposite directions. The new slide starts from wherever the sheet
        // is. Place y runs from -850, hidden, to 0, open.
        Tweens.Kill(_contentGroup);
        Tweens.Kill(_dimmer);
        _dimmer.FadeTo(dim, SlideTime);
        return _contentGroup.PlaceTo(new(0, y), SlideTime);
    }

    protected override void OnHide()
    {
        Tweens.Kill(_contentGroup);
        Tweens.Kill(_dimmer);
        // The page can be hidden in the middle of a slide, so set the closed position here rather
        // than rely on the tween to reach it.
        _contentGroup.Box.Place = new(0, -Height);
        _dimmer.Alpha = 0;
    }

    public void OnGiftSelected(ChatGift gift)
    {
        _sendButton!.Text = $"Send {gift.PriceText}";
        _sendButton.Node.On = true;
    }

    public void OnTabChanged()
    {
        if (_tabs == null)
            return;
        // One tab decides both lists. The send button goes off on each change and returns only
        // when OnGiftSelected runs.
        var emoji = _tabs.Members[0].IsOn;
        (_emojiList.Node.On, _giftStore!.Node.On, _sendButton!.Node.On) = (emoji, !emoji, false);
    }

    /// <summary>
    /// Close is handed over as a callback and not called here, so the panel stays open until the
    /// sender invokes it.
    /// </summary>
    public void OnClick_Send() => _giftSender.Send(_giftStore!.SelectedGift, _targetPlayer, _sendButton!, Close);

    /// <summary>Builds the panel, hidden until it is opened.</summary>
    /// <param name="gifts">Add a tab with gifts.</param>
    public static EmojiToaster On(Node page, bool gifts)
    {
        var node = page.Fill("Tray");
        node.On = false;
        var tray = node.Add<EmojiToaster>();
        var dimmer = node.Fill("Dimmer");
        dimmer.AddBox(Styles.Dimmer);
        tray._dimmer = dimmer.Add<OpacityGroup>();
        tray._dimmer.Alpha = 0;
        dimmer.Add<ClickReaction>().Clicked += tray.Close;
        // Anchored to the page's bottom edge and placed its full height below it, so the sheet is
        // out of view until Slide moves it to 0.
        var sheet = tray._contentGroup = new Node("Sheet", node);
        (sheet.Box.AnchorMin, sheet.Box.AnchorMax, sheet.Box.Pivot) = (new(0, 0), new(1, 0), new(0.5f, 0));
        (sheet.Box.Grow, sheet.Box.Place) = (new(0, Height), new(0, -Height));
        sheet.AddBox(Styles.Sheet);
        sheet.Put("Handle", 333, 14, 84, 8).AddBox(new BoxStyle { Fill = Look.Line, Corner = 4 });
        // Leaves room for the tabs. The emoji list is 850 - 118 = 732 high with gifts and 800
        // without.
        var top = gifts ? 118 : 50;
        tray._emojiList = EmojiList.On(sheet.Put("Emoji", 25, top, 700, Height - top));
        if (!gifts)
            return tray;
        tray._tabs = sheet.AddTabs(25, 40, 700, ("Emoji", MaterialIconKind.EmoticonHappy), ("Gifts", MaterialIconKind.Gift));
        // Watching one member is enough: with two tabs, a switch in either direction changes the
        // first.
        tray._tabs.Members[0].Changed += _ => tray.OnTabChanged();
        tray._giftStore = GiftStoreList.On(sheet.Put("Gifts", 0, 104, 750, 636), 25);
        tray._sendButton = sheet.AddButton("Send", ButtonKind.Primary, 25, 748, 700, 88);
        tray._sendButton.Label!.Rich = true;
        tray._sendButton.Clicked += tray.OnClick_Send;
        return tray;
    }
}
