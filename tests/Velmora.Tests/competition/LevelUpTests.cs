/*
 * Checks that earned XP opens the level-up popup once for a new level, with the rewards of that
 * level. Each test sets `_level`, fires the XP signal through `EarnXp`, and then steps the host
 * and taps through the popup. The player mocks read `_level` at each call, so assigning the field
 * is enough to raise the level between two awards.
 */
namespace Velmora.Tests;

public class LevelUpTests : StageTests
{
    private readonly IQXP[] _table =
    [
        new() { iq = 1, reward = new() },
        new()
        {
            iq = 2,
            reward = new() { coins = 10, gems = 2 },
        },
        new()
        {
            iq = 3,
            reward = new() { feature = FeatureUnlock.Chat },
        },
        new()
        {
            iq = 4,
            reward = new() { xp = 3 },
        },
    ];
    private int _level = 2;

    protected override void Bind(Bindings bindings)
    {
        Player.iq.Returns(_ => _level);
        // A level counts as new while the stored `LastLevelUp`, or 1 if nothing is stored, is
        // below `_level`. With level 2 and an empty store, 1 < 2 holds and the popup is due.
        Player.newIQ.Returns(_ => VelmoraPrefs.Store.GetInt("LastLevelUp", 1) < _level);
        var levels = Substitute.For<IIQXPManager>();
        levels.IQXPs.Returns(_table);
        levels.XPDeltaForIq(0).ReturnsForAnyArgs(100);
        // The argument is a zero-based index into `_table`, so 1 returns the entry for level 2,
        // and 4 is out of range.
        levels.IQXPForIQ(0).ReturnsForAnyArgs(call => _table[call.Arg<int>()]);
        bindings.Instance(levels);
    }

    private LevelUpPopup? Popup => Screens.CurrentPopup as LevelUpPopup;

    private void TapButton() => Host.Tap(Popup!.Node.FindChildren<RaisedButton>().Single().Node);

    private bool Says(string text) => Popup!.Node.FindChildren<Label>().Any(label => label.Text == text);

    private void EarnXp()
    {
        Signals.Fire(new AnimateCurrencySignal(Wallet.CurrencyType.Xp, 10, null, false));
        Host.StepFor(3.5);
    }

    [Fact]
    public void An_award_that_reaches_two_levels_shows_both_rewards()
    {
        // The server total of 110 already includes the 10 pending coins, so the claim must end at
        // 110, not 120.
        Screens.SetRootPanelGeneric<SocialPanel>(animate: false);
        (Wallet.Coins.LastServerValue, Wallet.Coins.PendingAmount) = (110, 10);
        _level = 3;
        EarnXp();
        Assert.True(Says("2") && Says("+10"));
        TapButton();
        Host.StepFor(2.8);
        Assert.Equal(110, Wallet.Coins.Value);
        Assert.True(Says("3") && Says("Chat Unlocked!"));
        TapButton();
        Host.StepFor(1);
        Assert.Null(Popup);
    }

    [Fact]
    public void Each_new_level_is_shown_once()
    {
        Screens.SetRootPanelGeneric<SocialPanel>(animate: false);
        (Wallet.Coins.LastServerValue, Wallet.Coins.PendingAmount) = (110, 10);
        EarnXp();
        Assert.True(Says("Your Rewards") && Says("+10"));
        // The first tap claims the reward and shows the next feature. The second closes the popup.
        TapButton();
        Host.StepFor(2.8);
        Assert.Equal(110, Wallet.Coins.Value);
        Assert.True(Says("Chat") && Says("Level 3"));
        TapButton();
        Host.StepFor(1);
        Assert.Null(Popup);

        // The level is unchanged here, so the same award must not open a popup.
        EarnXp();
        Assert.Null(Popup);

        _level = 3;
        EarnXp();
        Assert.True(Says("Chat Unlocked!"));
        TapButton();
        Host.StepFor(1);
        Assert.Null(Popup);

        _level = 4;
        EarnXp();
        Assert.True(Says("Your Rewards") && Says("+3"));
        TapButton();
        Host.StepFor(1);
        Assert.Null(Popup);
        Assert.Equal(OverlayTypes.none, ((AppPanel)Screens.CurrentPanel!).currentOverlay);
    }
}
