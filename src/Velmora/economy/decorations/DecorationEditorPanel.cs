/*
 * Runs the screen where the player tries decorations on a copy of their look, held in a Fitting,
 * before saving or paying. Taps in the two lists, removals from the strip or cart and the undo
 * button change the fitting and the shown player, then fire a WardrobeUpdatedSignal that the lists
 * use to move their frames. CheckChanges then derives the strip, the buttons and the "All yours!"
 * message from the fitting. Build creates the nodes and fills the fields, OnCreate attaches the
 * handlers, and OnShow starts a new fitting, which must exist before a list is filled.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Lets the player decorate the profile picture. Everything can be tried on; unpaid decorations go to the cart.</summary>
[Screen("Store")]
public sealed class DecorationEditorPanel : AppPanel
{
    /// <summary>
    /// Distances down the page, except ListTop, which counts from the top of the sheet. The lists
    /// therefore start at 616 + 174 = 790 on the page, and the sheet covers the lowest 660 - 616 =
    /// 44 of the sky.
    /// </summary>
    private const float SkyHeight = 660,
        SheetTop = 616,
        ListTop = 174;

    [Inject]
    private readonly DecorationsManager _decorationsManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly CurrencyBar _currencyBar = null!;

    [Inject(Optional = true)]
    private readonly ISoundManager? _soundManager = null;

    private CurrencyBar.DisplayRequest? _currencyBarRequest;
    /// <summary>
    /// The look being tried on. It is null until the first OnShow, which replaces it on every
    /// showing, so callbacks that may arrive late have to check which fitting they belong to.
    /// </summary>
    private Fitting _fitting = null!;
    private PlayerDisplayWidget _player = null!;
    private ClickReaction _photoButton = null!;
    private RaisedButton _backButton = null!,
        _undoButton = null!,
        _saveButton = null!,
        _statsButton = null!;
    private Toggle _getMore = null!,
        _ornaments = null!;
    private DecorationList _ownList = null!,
        _storeList = null!;
    private Node _allYours = null!;
    private DecorationCheckoutWidget_Small _strip = null!;
    private DecorationCheckoutWidget_Large _cart = null!;

    public override string AnalyticsName => "DecorationEditor";
    public override bool wantsNavBar => false;
    public override bool wantsTopBar => false;

    protected override void OnCreate()
    {
        base.OnCreate();
        _backButton.Clicked += () => _displayManager.Pop();
        _undoButton.Clicked += Restore;
        _saveButton.Clicked += Save;
        _statsButton.Clicked += () => _displayManager.SwapGeneric<FullPlayerProfilePanel>().Player = _localUser;
        _photoButton.Clicked += () => _displayManager.PushGeneric<ChangePhotoPanel>();
        _cart.SetRemoveItemCallback(TakeOff);
        _getMore.Shown += _ => ShowList();
        _ornaments.Shown += _ => ShowCategory();
    }

    protected override void OnShow()
    {
        _currencyBarRequest = _currencyBar.RequestDisplayCurrencyBar(Node, false);
        _signalBus
            .Subscribe<DecorationPurchasedSignal>(signal =>
            {
                // The strip hears of the purchase before CheckChanges hands it the new cart
                // contents.
                _strip.Bought(signal.Decoration);
                CheckChanges();
            })
            .In(UntilHidden);
        // Must come before the tab is switched on, because that can raise Shown and lead to
        // ShowList, which reads the fitting.
        _fitting = new(_decorationsManager, _localUser.wardrobe);
        _player.RepresentedPlayer = _localUser;
        _getMore.IsOn = true;
        ShowCategory();
        _decorationsManager.NotifyOnInitComplete(_ =>
        {
            // The decorations may finish loading after the player has left, and then there is
            // nothing to refresh.
            if (!ActiveAndEnabled)
                return;
            _player.UpdateUI();
            ShowList();
        });
    }

    public override void OnClose()
    {
        base.OnClose();
        _currencyBar.RemoveRequest(_currencyBarRequest);
        _cart.Show(false);
        _strip.SetSelectedDecorations([]);
    }

    // ---- lists

    private void ShowList()
    {
        // The tab can report a change while the panel is not showing, when there may be no fitting
        // yet.
        if (!ActiveAndEnabled)
            return;
        // Just the list that becomes visible is filled. The hidden one may be out of date, which
        // does no harm because switching to it comes through here and fills it again.
        var more = _getMore.IsOn;
        (_storeList.Node.On, _ownList.Node.On) = (more, !more);
        (more ? _storeList : _ownList).Init(_fitting.Wardrobe, more, OnDecorationClicked);
        CheckChanges();
    }

    private DecorationCategory Category => _ornaments.IsOn ? DecorationCategory.ornament : DecorationCategory.background;

    private void ShowCategory()
    {
        _ownList.Category = _storeList.Category = Category;
        ShowWhetherAllIsOwned();
    }

    /// <summary>
    /// Depends on tab, category and ownership, so it is worked out again after a change to any of
    /// them. Before loading has completed, a lack of purchasable items would not mean that the
    /// player owns everything, hence the check of initComplete.
    /// </summary>
    private void ShowWhetherAllIsOwned() =>
        _allYours.On =
            _getMore.IsOn
            && _decorationsManager.initComplete
            && !_decorationsManager.GetDecorationConfigs(Category, includeLocked: true).Exists(item => item.IsPurchaseable);

    // ---- trying on

    public void OnDecorationClicked(DecorationsManager.Decoration decoration)
    {
        // A second tap on a worn decoration takes it off, so one callback serves both lists as a
        // switch.
        if (_fitting.Wardrobe.HasDecoration(decoration.key))
        {
            TakeOff(decoration);
            return;
        }
        _fitting.Add(decoration);
        _soundManager?.PlayOneShot("bubble");
        _player.AddOrnament(decoration.key, false, drop: true);
        Changed(decoration.key);
    }

    /// <summary>
    /// Also the callback of the strip and the cart, so removing an unpaid item there undresses the
    /// player as well.
    /// </summary>
    private void TakeOff(DecorationsManager.Decoration decoration)
    {
        _fitting.Remove(decoration);
        _player.RemoveOrnament(decoration.key);
        Changed(decoration.key);
    }

    private void Restore()
    {
        _fitting.Restore();
        Dress();
        // The restored ornaments are copied into a new list, so the signal does not carry the
        // wardrobe's own list.
        Changed([.. _fitting.Wardrobe.ornaments ?? []]);
    }

    /// <summary>
    /// Rebuilds the shown player from the fitting. Everything comes off first, or ornaments that
    /// the undo has dropped would stay visible. The background is put on separately because the
    /// wardrobe keeps it apart from the ornaments.
    /// </summary>
    private void Dress()
    {
        _player.RemoveAllOrnaments();
        foreach (var key in _fitting.Wardrobe.ornaments ?? [])
            _player.AddOrnament(key, false);
        _player.AddOrnament(_fitting.Wardrobe.bg, false);
    }

    private void Changed(params List<string> keys)
    {
        _signalBus.Fire(new WardrobeUpdatedSignal(_fitting.Wardrobe, keys));
        CheckChanges();
    }

    /// <summary>
    /// Call this after anything that can alter the fitting or what is owned, since none of these
    /// widgets watches the fitting itself. Save and undo share one condition, and the profile
    /// button takes their place when nothing is edited.
    /// </summary>
    private void CheckChanges()
    {
        _strip.SetSelectedDecorations(_fitting.Cart);
        _ownList.HasTicketBelow = _storeList.HasTicketBelow = _fitting.Cart.Count > 0;
        var edited = _fitting.Edited;
        _saveButton.Node.On = _undoButton.Node.On = edited;
        _statsButton.Node.On = !edited;
        ShowWhetherAllIsOwned();
    }

    // ---- saving

    public void ShowCart() => _cart.ShowCheckout(_fitting.Cart);

    /// <summary>
    /// With an empty cart the look is saved at once. Otherwise a popup asks first: the player
    /// either goes to the cart, where nothing is saved yet, or saves without the unpaid items.
    /// </summary>
    public void Save()
    {
        if (_fitting.Cart.Count == 0)
        {
            SaveWardrobe();
            return;
        }
        _displayManager
            .OpenPopup<SaveDecorationsConfirmationPopup>()
            .Setup(
                _fitting.Cart.Count,
                viewCart =>
                {
                    if (viewCart)
                        ShowCart();
                    else
                        SaveWardrobe();
                }
            );
    }

    private void SaveWardrobe()
    {
        // Unpaid items must come off before the wardrobe is read for saving. If they were the only
        // changes, the look is now back to the saved one and no request is sent.
        foreach (var unpaid in _fitting.Cart)
            TakeOff(unpaid);
        if (!_fitting.Edited)
            return;
        _saveButton.Busy = true;
        // Keeps hold of the fitting that is being saved. If the panel is shown again before the
        // answer arrives, _fitting is a different object, and the answer must not mark that one as
        // saved.
        var fitting = _fitting;
        var wardrobe = fitting.ToSave();
        _decorationsManager.SaveProfileDecorations(
            wardrobe,
            (saved, _) =>
            {
                _saveButton.Busy = false;
                // On a refusal the fitting is not told that it was saved, so the player's changes
                // are not written off.
                if (saved)
                    fitting.Saved(wardrobe);
                // The buttons describe the current fitting, so an answer for an earlier one leaves
                // them alone.
                if (fitting == _fitting)
                    CheckChanges();
            },
            why => _signalBus.TellWhyNot(why, "Connection error.\nProfile Decorations not saved.", "Profile Decorations not saved.")
        );
    }

    // ---- template

    [Template]
    private static Node Build()
    {
        // OnCreate uses the buttons, the toggles and the cart without null checks, so they must
        // all be assigned here.
        var page = new Node("DecorationEditorPanel");
        page.Add<OpacityGroup>();
        page.Ground(view: FarView.Carousel);
        var panel = page.Add<DecorationEditorPanel>();
        var sky = page.Put("Sky", 0, 0, Look.Width, SkyHeight);
        sky.Add<Mask>();
        sky.Fill("Evening").Add<Scenery>().Tone = "#F0628C";
        var background = sky.Fill("Background");
        sky.Put("Light", 25, 60, 700, 700).Add<Lamp>().Strength = 0.5f;

        panel._backButton = page.AddIconButton(MaterialIconKind.ChevronLeft, ButtonKind.OnBright, Look.Margin, 24);
        panel._undoButton = page.AddIconButton(MaterialIconKind.Restart, ButtonKind.OnBright, 462, 24);
        panel._saveButton = page.AddButton("Save", ButtonKind.Primary, 550, 24, 175, 72);
        // Lies in the space of the save button, which spans 550 to 725. That works because
        // CheckChanges shows one or the other.
        panel._statsButton = page.AddIconButton(MaterialIconKind.AccountDetails, ButtonKind.OnBright, 653, 24);
        var face = page.Put("Player", 271, 346, 208, 208);
        panel._player = PlayerDisplayWidget.On(face);
        panel._player.SetBackgroundAnchor(background);
        panel._photoButton = face.Add<ClickReaction>();

        var sheet = page.Put("Sheet", 0, SheetTop, Look.Width, Look.Height - SheetTop);
        sheet.AddBox(Styles.Sheet);
        var tabs = sheet.AddTabs(32, 28, 686, ("My stuff", MaterialIconKind.Hanger), ("Get more", MaterialIconKind.Store));
        panel._getMore = tabs.Members[1];
        panel._ornaments = AddCategories(sheet.Put("Kinds", 32, 110, 686, 52));
        panel._ownList = DecorationList.On(
            sheet.Put("MyStuff", 0, ListTop, Look.Width, Look.Height - SheetTop - ListTop),
            "critters/fox",
            "Looking good",
            "There is more to try on."
        );
        panel._storeList = DecorationList.On(
            sheet.Put("GetMore", 0, ListTop, Look.Width, Look.Height - SheetTop - ListTop),
            "critters/fox",
            "Nearly all yours",
            "You own everything else here."
        );
        panel._ownList.Node.On = false;
        panel._allYours = sheet.Put("AllYours", 0, ListTop + 60, Look.Width, 480);
        panel._allYours.On = false;
        // Switching to the first tab turns "Get more" off, and its Shown event then makes ShowList
        // swap the lists.
        panel._allYours.AddEmpty("critters/fox", "All yours!", "You own everything here. Put on your best.", "To my stuff")!.Clicked +=
            () => tabs.Members[0].IsOn = true;

        var strip = page.Put("Strip", 25, 1398, DecorationListItem_Checkout.Width, DecorationListItem_Checkout.Height);
        // It appears and disappears with the strip.
        strip.Put("Behind", -25, -1398, Look.Width, Look.Height).AddFooter(1398);
        // The strip takes the cart as an argument, so the cart has to be built first.
        panel._cart = DecorationCheckoutWidget_Large.On(page.Put("Cart", 0, SheetTop, Look.Width, Look.Height - SheetTop));
        panel._strip = DecorationCheckoutWidget_Small.On(strip, panel._cart, panel.TakeOff);
        return page;
    }

    /// <summary>
    /// Returns just the "Ornaments" toggle, because the panel reads "off" as backgrounds. A third
    /// category would need a change in the Category property too. Two tabs of 337 with a gap of 12
    /// fill the 686 of their place.
    /// </summary>
    private static Toggle AddCategories(Node place)
    {
        var group = place.Add<ToggleGroup>();
        Toggle Add(string text, float x)
        {
            var tab = place.Put(text, x, 0, 337, 52);
            var box = tab.AddBox(Styles.SubTabOff);
            var label = tab.Fill("Text").Write(text, TextStyle.Strong.At(22), Align.Middle);
            var toggle = tab.Add<Toggle>();
            toggle.ClickSound = "tab";
            toggle.Shown += on => (box.Style, label.Color) = on ? (Styles.SubTabOn, Look.Ink) : (Styles.SubTabOff, Look.Cream);
            toggle.Group = group;
            return toggle;
        }
        var ornaments = Add("Ornaments", 0);
        Add("Backgrounds", 349);
        ornaments.SetSilently(true);
        return ornaments;
    }
}
