using Engine;

namespace Velmora;

/// <summary>The bar at the upper edge of the main areas, with the player's avatar.</summary>
[Screen("Nav")]
public sealed class TopNavBar : BasePanel
{
    [Inject]
    private readonly Lazy<CurrencyBar> _currencyBar = null!;

    /// <summary>The player's avatar.</summary>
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
