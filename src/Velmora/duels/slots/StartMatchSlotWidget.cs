/*
 * Leads from the list of duels to the game selector. On builds the usual tall card through the
 * base class, while Low assembles a wide one by itself; in both, button and card end in
 * HandleClick.
 */
using Material.Icons;

namespace Velmora;

/// <summary>An empty card between the duels that leads to the games.</summary>
public sealed class StartMatchSlotWidget : BaseSlotWidget
{
    /// <summary>
    /// Leaves room for the plus, which ends at 54 + 72 = 126, and the button, which ends at 58 + 64
    /// = 122.
    /// </summary>
    public const float LowHeight = 136;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    protected override void HandleClick()
    {
        // Fired before the switch, so the source is announced before the selector becomes the root
        // panel.
        _signalBus.Fire(new GameSelectionSourceSignal { PlacementId = "HomePageButton" });
        _displayManager.SetRootPanelGeneric<PvpGameSelectorPanel>();
    }

    private const string Hint = "Pick a game first",
        Action = "Choose Game";

    public static StartMatchSlotWidget On(Node parent)
    {
        var slot = Build<StartMatchSlotWidget>(parent, CardType.Invite, "New duel", Hint, Action);
        PutPlus(slot.Node, 122, 58, 98);
        return slot;
    }

    /// <summary>Builds the same slot as a low card across the page, for its own row.</summary>
    public static StartMatchSlotWidget Low(Node parent)
    {
        var node = parent.Put("New duel", Look.Margin, 0, Look.Content, LowHeight);
        node.On = false;
        node.AddBox(Styles.Card);
        Awning.Over(node, AwningSize.Wide, ColorOf(CardType.Invite));
        // Added without the base class's Build, so LayoutElement stays null on a low card; its
        // place comes from the parent row.
        var slot = node.Add<StartMatchSlotWidget>();
        PutPlus(node, 20, 54, 72);
        slot._accentLabel = node.Text(Hint, TextStyle.SmallButton, 112, 75, 250, 30).Tone(Look.Mist).Shrink(20).OneLine();
        // Aligned with the buttons of the cards above.
        node.AddButton(Action, ButtonKind.Secondary, 372, 58, 314, 64).Clicked += slot.HandleClick;
        node.Add<ClickReaction>().Clicked += slot.HandleClick;
        return slot;
    }

    private static void PutPlus(Node stall, float x, float y, float side)
    {
        // Half the side as corner makes the box a circle. The sign takes half the side with a
        // quarter on either hand: for 98 it is 49 wide, inset by 24.5.
        var plus = stall.Put("Plus", x, y, side, side);
        plus.AddBox(
            new BoxStyle
            {
                Fill = Look.Well,
                Corner = side / 2,
                Border = 4,
                BorderColor = Look.Line,
                Dashed = true,
            }
        );
        plus.Sign(MaterialIconKind.PlusThick, Look.Mist, side / 4, side / 4, side / 2);
    }
}
