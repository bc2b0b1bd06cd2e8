namespace Velmora;

/// <summary>Offers once to secure the account with an e-mail address, and shows which other accounts are linked.</summary>
[Screen("Account")]
public sealed class LinkAccountsPopup : Popup
{
    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly IConnectionManager _connectionManager = null!;

    // From this level on, losing the device would lose real progress.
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

    /// <summary>
    /// Offers to add an e-mail address, but only once. The built-in server needs none: it finds its only player by the device.
    /// </summary>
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
