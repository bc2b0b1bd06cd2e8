namespace Velmora;

/// <summary>Offers once to keep an account that is worth something by now, and shows which other accounts lead to this player.</summary>
[Screen("Account")]
public sealed class LinkAccountsPopup : Popup
{
    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly IConnectionManager _connectionManager = null!;

    // By then a lost device would cost something.
    private const int WorthKeeping = 6;
    private const string Offered = "LinkAccountsOffered";

    private Toggle _appleToggle = null!;

    protected override void OnCreate()
    {
        base.OnCreate();
        _signalBus
            .Subscribe<PlayerProfileUpdateSignal>(signal =>
            {
                if (signal.player.velmoraID == _localUser.velmoraID)
                    UpdateUI();
            })
            .In(UntilDestroyed);
    }

    /// <summary>Where others play too; the game's own server finds its one player by the device.</summary>
    public void OfferOnce()
    {
        if (
            NakamaSettings.Instance.servesItself
            || _localUser.iq < WorthKeeping
            || !string.IsNullOrEmpty(_connectionManager.emailAddress)
            || !VelmoraPrefs.IsFirstTimeFor(Offered)
        )
        {
            return;
        }
        Open();
        Rest();
    }

    protected override void OnShow() => UpdateUI();

    public void UpdateUI()
    {
        _appleToggle.Node.On = false;
        _appleToggle.SetSilently(_localUser.IsAppleConnected);
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<LinkAccountsPopup>(492, out var card);
        popup.AddClose(beside: true);
        card.Sprite("critters/owl", 255, 36, 140, 140);
        card.Text("Keep your account safe", TextStyle.Head, 40, 188, 570, 50, Align.Middle);
        card.Text("With an e-mail address you find it again on every device.", TextStyle.Body, 60, 244, 530, 72, Align.Middle)
            .Tone(Look.Mist);
        popup._appleToggle = card.AddSwitch(283, 320);
        card.AddButton("Add my e-mail", ButtonKind.Primary, 48, 356, 554, 88)
            .Leads(InjectedNavigationButton.ActionType.Push, typeof(AccountSettingsPanel), popup);
        return popup.Node;
    }
}
