/*
 * Builds a card with the size and roof of a duel card, so it fits among the duels.
 * PingPongRelationshipList turns it on while a completed week exists and puts it at index 0.
 */
namespace Velmora;

/// <summary>The card of a finished week with an unclaimed reward, shown before all duels.</summary>
public sealed class EndOfWeekCard : Component
{
    public InfiniteLayoutElement LayoutElement { get; private set; } = null!;

    public static EndOfWeekCard On(Node parent, Action open)
    {
        var node = PingPongRelationshipListItem.BuildStall("EndOfWeek", DuelCardLook.Results, out _);
        node.SetParent(parent, Keep.Local);
        var card = node.Add<EndOfWeekCard>();
        card.LayoutElement = new() { Transform = node };
        // Stays hidden until the list refreshes and finds a completed week.
        node.On = false;
        node.Sprite("icons/trophy", 14, 54, 108, 108);
        node.Text("The week is over", TextStyle.Name, 132, 64, 200, 60).FromTop();
        node.Text("Your reward is here", TextStyle.SmallButton, 20, 162, 306, 30).Tone("#F2B8FB").OneLine();
        node.AddButton("Claim", ButtonKind.Primary, 14, 196, 314, 64).Clicked += open;
        // A click on the card itself runs the same action as the button.
        node.Add<ClickReaction>().Clicked += open;
        return card;
    }
}
