using Engine;

namespace Velmora;

/// <summary>The roof over the main areas, with the player's own face.</summary>
[Screen("Nav")]
public sealed class TopNavBar : BasePanel
{
    [Inject]
    private readonly Lazy<CurrencyBar> _currencyBar = null!;

    /// <summary>The player's own picture.</summary>
    public Node Face { get; private set; } = null!;

    public override string AnalyticsName => "TopNavBar";

    protected override void OnShow() => _currencyBar.Value.RequestDisplayCurrencyBar(Node, true);

    [Template]
    private static Node Build()
    {
        var node = new Node("TopNavBar").At(0, 0, Look.Width, Look.RoofHeight);
        var bar = node.Add<TopNavBar>();
        node.Add<OpacityGroup>();
        node.Add<Roof>();
        bar.Face = OwnFace.On(node).Face.Node;
        bar.Face.Add<ProfileTap>();
        SlidingMenuPopup.AddButton(node);
        return node;
    }
}
