/*
 * Common base of the cards that stand in the row of duels without being one. A subclass calls
 * Build with its texts and type, gets a finished card and supplies HandleClick, which both the
 * button and the card itself call.
 */
namespace Velmora;

/// <summary>A card between the duels that holds something else. The colour of its roof shows what.</summary>
public abstract class BaseSlotWidget : Component
{
    public enum CardType
    {
        YourTurn,
        TheirTurn,
        Results,
        Invite,
        SuggestedGame,
        UnlockSlot,
        /// <summary>
        /// Counting starts at YourTurn = 0, so UnlockSlot is 5 and the explicit 7 leaves 6 without
        /// a name.
        /// </summary>
        ViewPlayer = 7,
    }

    /// <summary>Colour of the roof. The duels' own cards use it too.</summary>
    public static Rgba ColorOf(CardType type) =>
        type switch
        {
            CardType.YourTurn => "#FFB200",
            CardType.TheirTurn => "#8077F0",
            CardType.Results => "#E37DF5",
            CardType.Invite => "#33C0D0",
            CardType.UnlockSlot => "#E840B1",
            _ => "#FF0000",
        };

    protected Label _accentLabel = null!;

    public InfiniteLayoutElement LayoutElement { get; private set; } = null!;

    protected abstract void HandleClick();

    protected static T Build<T>(Node parent, CardType type, string name, string accent, string action)
        where T : BaseSlotWidget, new()
    {
        var node = PingPongRelationshipListItem.BuildStall(name, ColorOf(type), out _);
        node.SetParent(parent, Keep.Local);
        // Starts hidden, so whoever builds the card has to switch it on.
        node.On = false;
        var slot = node.Add<T>();
        slot.LayoutElement = new() { Transform = node };
        slot._accentLabel = node.Text(accent, TextStyle.SmallButton, 20, 162, 302, 30, Align.Middle).Tone(Look.Mist).OneLine();
        node.AddButton(action, ButtonKind.Secondary, 14, 196, 314, 64).Clicked += slot.HandleClick;
        node.Add<ClickReaction>().Clicked += slot.HandleClick;
        return slot;
    }
}
