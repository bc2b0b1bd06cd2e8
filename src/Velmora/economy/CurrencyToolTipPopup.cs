/*
 * Shows a card with a title and a description of one currency, with an arrow pointing at its
 * counter. The caller opens the popup and calls ResetFor, which starts the timer, lets OfferMore
 * set up the button and card size, then places card and arrow and fills in the words. A tap on the
 * button closes the tip and passes the stored _openMore action on as the completion. A touch that
 * begins outside the card closes the tip without that action.
 */
using System.Numerics;
using Engine;

namespace Velmora;

/// <summary>Explains what a currency is for and points at its counter.</summary>
[Screen("Popups")]
public sealed class CurrencyToolTipPopup : Popup
{
    /// <summary>
    /// Distance from the counter to the middle of the card without its button. With the button,
    /// ResetFor adds half of MoreHeight.
    /// </summary>
    private const float BelowCounter = 170;

    // Further out the arrow would be on the rounded corner.
    private const float MaxAside = 238;

    /// <summary>
    /// Height is the card without the button. With it the card is 196 + 82 = 278 high.
    /// </summary>
    private const float Height = 196,
        MoreHeight = 82,
        ReadingTime = 8;

    [Inject]
    private readonly DailyReplayToken _daily = null!;

    [Inject]
    private readonly AdManager _ads = null!;

    [Inject]
    private readonly CurrencyBar _bar = null!;

    private Label _title = null!,
        _description = null!;
    private Node _arrow = null!;
    private RaisedButton _moreButton = null!;
    /// <summary>
    /// Set anew by OfferMore on each ResetFor. The click handler reads it at the time of the click,
    /// so it gets the action of the latest currency.
    /// </summary>
    private Action? _openMore;

    protected override void OnStart()
    {
        base.OnStart();
        _moreButton.Clicked += () => Close(completion: _openMore);
    }

    // Keep the balances visible, even if the bar was shown only for an award.
    protected override void OnShow()
    {
        base.OnShow();
        _bar.RequestDisplayCurrencyBar(Node, false);
    }

    // A tap outside closes the tip and still reaches the control below.
    protected override void OnFrame()
    {
        base.OnFrame();
        var touches = App.Host.Pointers.Touches;
        for (var i = 0; i < touches.Count; i++)
        {
            // Only the start of a touch counts, so a finger that was already down when the tip
            // opened does not close it.
            if (touches[i].Phase == TouchPhase.Began && !IsOnCard(touches[i].Position))
                Close();
        }
    }

    private bool IsOnCard(Vector2 screen) => _chrome.Node.Box.Area.Contains(_chrome.Node.ToLocal(PointerSystem.ToWorld(screen)));

    public void ResetFor(Wallet.CurrencyType type, Node location)
    {
        // OfferMore has to run before the card is placed, because the position depends on whether
        // the button is on.
        SetTimer(ReadingTime);
        // Use screen coordinates, because the card is still growing.
        OfferMore(type);
        var at = Node.ToLocal(location.ToWorld(location.Box.Area.Center));
        // The card grows around its middle, so half of the extra height (41) goes into the offset:
        // 170 without the button, 211 with it. The gap to the counter stays the same.
        _chrome.Node.Position = new(_chrome.Node.Position.X, at.Y - BelowCounter - (_moreButton.Node.On ? MoreHeight / 2 : 0));
        // The arrow's offset from the middle of the card. A counter 300 to the right gives 238.
        var x = Math.Clamp(at.X - _chrome.Node.Position.X, -MaxAside, MaxAside);
        // The tip can be reset while the arrow still moves to an earlier counter, and two moves
        // would compete.
        Tweens.Kill(_arrow);
        _arrow.MoveXTo(x, 0.5f);
        var sprite = Wallet.GetCurrency(type)?.TextSprite ?? "";
        (string Title, string Description)? words = type switch
        {
            Wallet.CurrencyType.Coins => (
                sprite + " Coins",
                "Use Coins to unlock new games, enter tournaments, and decorate your profile."
            ),
            Wallet.CurrencyType.Freezes => ("Freezes", "Use a Freeze in Quest or Practice mode to freeze the bottom timer bar."),
            Wallet.CurrencyType.Xp => (sprite + " XP Level", "Play, win and earn rewards\nto Level Up!"),
            Wallet.CurrencyType.Gems => (sprite + " Gems", "Use Gems to unlock new games, buy Replay Tokens, and decorate your profile."),
            Wallet.CurrencyType.ReplayToken => (
                sprite + " Replay Token",
                "Use a Replay Token to get a second chance! You can use a Replay in all game modes."
            ),
            _ => null,
        };
        if (words is not { } given)
            return;
        (_title.Text, _description.Text) = given;
    }

    /// <summary>Offers the daily free replay, or packs when the player has no replays left.</summary>
    private void OfferMore(Wallet.CurrencyType type)
    {
        var isFree = _daily.IsAvailable && _ads.isRewardedVideoAvailable;
        // Only Replay Tokens get the button. With 3 replays left and no free one, it stays off.
        _moreButton.Node.On = type == Wallet.CurrencyType.ReplayToken && (isFree || Wallet.Replays.Value == 0);
        _moreButton.Text = isFree ? "Get a free one" : "Get some";
        _openMore = isFree ? () => _displayManager.OpenPopup<ReplayForVideoAdPopup>() : () => _displayManager.OpenPopup<ReplayStorePopup>();
        _chrome.Node.Box.Size = new(600, _moreButton.Node.On ? Height + MoreHeight : Height);
    }

    [Template]
    private static Node Build()
    {
        var root = new Node("CurrencyToolTipPopup");
        root.Box.Stretch();
        var popup = root.Add<CurrencyToolTipPopup>();
        popup._openType = OpenType.Push;
        var card = root.Put("Card", 75, 118, 600, Height);
        popup._chrome = card.Add<OpacityGroup>();
        // 280 = (600 - 40) / 2 centres the arrow, and -14 lets its tip stick out above the card.
        popup._arrow = card.Put("Arrow", 280, -14, 40, 40);
        popup._arrow.AddBox(new BoxStyle { Fill = Look.Cream, Corner = 6 });
        popup._arrow.Angle = 45;
        card.AddBox(Styles.Paper with { Corner = 32, Lip = 10 });
        popup._title = card.Text("", TextStyle.Head, 36, 26, 528, 50).Tone(Look.Ink);
        popup._title.Rich = true;
        popup._description = card.Text("", TextStyle.Body, 36, 84, 528, 80).Tone(Look.Ink).FromTop();
        // The button ends at 180 + 72 = 252, which fits only the card of 278.
        popup._moreButton = card.AddButton("Get some", ButtonKind.Positive, 36, 180, 300, 72);
        return root;
    }
}
