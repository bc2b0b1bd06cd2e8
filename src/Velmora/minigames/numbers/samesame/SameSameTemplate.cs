/*
 * Lays out the board on which MG_memory compares each card with the one before. The previous card
 * lies at the left, partly under the tilted stack, and the sign, note and buttons are added after
 * them. The game clones the card template into the stack and animates the nodes from the places
 * given here.
 */
using Material.Icons;

namespace Velmora;

public sealed class SameSameTemplate : MinigameAssetLocation
{
    private const float Width = 487,
        Height = 640;

    private static readonly BoxStyle Ghost = new()
    {
        Fill = Look.Cream.WithAlpha(0.5f),
        Corner = 44,
        Border = 4,
        BorderColor = Rgba.White.WithAlpha(0.35f),
    };

    public override string key => "samesame";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_NumberRecall();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_memory>();

        var before = board.Put("Before", 34, 372, 340, 500);
        before.Angle = 7;
        game._before = NumberCard.New(before, "Card", 340, 500);
        // Replaces the paper style of the card. Setting Depth on this card would bring the paper
        // back.
        game._before.Node.Get<Box>()!.Style = Ghost;
        // The stack begins 238 - 34 = 204 into this card, so the number ends at 340 - 150 = 190,
        // before rotation.
        var number = game._before.Label.Tone(Look.Ink.WithAlpha(0.85f)).Node.Box;
        game._before.Label.Size = 210;
        // The number is at the left, because the stack covers the right half.
        (number.InsetMin, number.InsetMax) = (new(14, 30), new(-150, -30));

        var stack = board.Put("Stack", 238, 386, Width, Height);
        stack.Angle = MG_memory.StackTilt;
        game._firstCard = NumberCard.New(stack, "First", Width, Height);
        game._firstCard.Node.Position = new(MG_memory.Alone, 0);
        // Has the size of the first card, because the game calculates the scale of the clones from
        // the first card's width.
        game._cardTemplate = NumberCard.New(stack, "Card", Width, Height);
        game._cardTemplate.Node.On = false;

        game._sign = board.AddDisc(136, 846, 156);
        game._remember = board.AddNote("Remember!", 252);
        // Overlaps the places of the No and Yes buttons. The game hides those two at the start and
        // brings them in after this one has shrunk away.
        game._goButton = board.AddAnswer("Go", ButtonKind.Primary, MaterialIconKind.Play, 145, 1180, 460, 250);
        game._noButton = board.AddAnswer("No", ButtonKind.Destructive, MaterialIconKind.CloseThick, 25, 1130, 342, 384);
        game._yesButton = board.AddAnswer("Yes", ButtonKind.Positive, MaterialIconKind.CheckBold, 383, 1130, 342, 384);
        return board;
    }
}

public sealed class ModPanelBuilder_NumberRecall : BackgroundModPanelBuilder<MG_memory.MemoryConfig, MG_memory.IModData>;
