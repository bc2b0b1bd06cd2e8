using Material.Icons;

namespace Velmora;

/// <summary>A free place among the duels: it leads to the games.</summary>
public sealed class StartMatchSlotWidget : BaseSlotWidget
{
    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    protected override void HandleClick()
    {
        _signalBus.Fire(new GameSelectionSourceSignal { PlacementId = "HomePageButton" });
        _displayManager.SetRootPanelGeneric<PvpGameSelectorPanel>();
    }

    public static StartMatchSlotWidget On(Node parent)
    {
        var slot = Build<StartMatchSlotWidget>(parent, CardType.Invite, "New duel", "Pick a game first", "Choose Game");
        slot.Node.Put("Plus", 122, 58, 98, 98)
            .Dress(
                new BoxStyle
                {
                    Fill = Look.Well,
                    Corner = 49,
                    Border = 4,
                    BorderColor = Look.Line,
                    Dashed = true,
                }
            );
        slot.Node.Sign(MaterialIconKind.PlusThick, Look.Mist, 147, 83, 48);
        return slot;
    }
}
