using Engine;

namespace Velmora;

/// <summary>The roof over the main areas, with the player's own face.</summary>
[Screen("Nav")]
public sealed class TopNavBar : BasePanel
{
    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly Lazy<CurrencyBar> _currencyBar = null!;

    private Avatar _localPlayerDisplay = null!;

    /// <summary>The player's own picture.</summary>
    public Node Face => _localPlayerDisplay.Node;

    public override string AnalyticsName => "TopNavBar";

    protected override void OnShow()
    {
        _signalBus
            .Subscribe<PlayerProfileUpdateSignal>(signal =>
            {
                if (ReferenceEquals(signal.player, _localUser))
                    Refresh();
            })
            .In(UntilHidden);
        _signalBus.Subscribe<LocalUserLevelUpSignal>(Refresh).In(UntilHidden);
        Refresh();
        _currencyBar.Value.RequestDisplayCurrencyBar(Node, true);
    }

    public void Refresh()
    {
        _localPlayerDisplay.Show(_localUser);
        _localPlayerDisplay.Level = _localUser.iq;
    }

    [Template]
    private static Node Build()
    {
        var node = new Node("TopNavBar").At(0, 0, Look.Width, Look.RoofHeight);
        var bar = node.Add<TopNavBar>();
        node.Add<OpacityGroup>();
        node.Add<Roof>();
        var face = node.Put("Face", 22, 12, 68, 68);
        bar._localPlayerDisplay = Avatar.On(face, "avatars/default-player");
        face.Add<ProfileTap>();
        SlidingMenuPopup.AddButton(node);
        return node;
    }
}
