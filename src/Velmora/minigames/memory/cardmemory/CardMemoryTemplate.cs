/*
 * Builds the board of the card memory game and the tabs for its settings. BuildController places
 * the card stack, the question and the answer buttons and assigns them to fields of MG_cardMemory,
 * which runs the game. The panel builder writes picked cards, back colour and gradient into the
 * modded config.
 */
using Material.Icons;

namespace Velmora;

public sealed class CardMemoryTemplate : MinigameAssetLocation
{
    private const float Wide = 430,
        High = 559,
        Top = 545;

    private static readonly BoxStyle Ask = new()
    {
        Fill = Look.Gold,
        Lip = 10,
        LipColor = Look.GoldLip,
        Corner = 40,
        TopLight = 3,
        Shadow = Styles.ButtonShadow,
    };

    public override string key => "cardmemory";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_CardRun();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        board.AddFairView(1180);
        var game = board.Add<MG_cardMemory>();
        game._defaultCardBackColor = "#8A63F0";
        // A share of the card's width rather than a length: 34 / 430 is about 0.08.
        game._relativeCardOverlap = 34 / Wide;
        // The cat stands on the line Top, which is also the upper edge of the cards.
        game.cat = Spectator.On(board, "cat", Look.Width / 2, Top);
        game.cardParent = board.Put("Cards", (Look.Width - Wide) / 2, Top, Wide, High);
        // Template for card backs, switched off so that it does not show itself. It is pinned to
        // the middle of its parent after it gets its size.
        var back = game.cardBackTemplateSPT = game.cardParent.Put("Back", 0, 0, Wide, High);
        back.Box.Pin(0.5f, 0.5f);
        back.On = false;
        back.Sprite("cardbacks/field-tint", 0, 0, Wide, High);
        back.Sprite("cardbacks/star-frame", 0, 0, Wide, High);
        game.before = board.Put("Before", 14, 700, 215, 280);
        game.before.Angle = 7;
        game.sign = board.AddDisc(150, 920, 112);
        var ask = board.Put("Ask", 205, 1058, 340, 92);
        ask.AddBox(Ask).Hits = false;
        ask.Add<PreviewEnd>();
        // The text is 82 high in a box of 92, which leaves out the lip of 10 and centres the words
        // on the visible face.
        game.question = ask.Put("Words", 0, 0, 340, 82).Write("", TextStyle.Hero.At(50), Align.Middle).Tone(Look.Ink);
        game.question.Wrap = false;
        game.noButton = board.AddAnswer("No", ButtonKind.Destructive, MaterialIconKind.CloseThick, 25, 1176, 342, 336);
        game.yesButton = board.AddAnswer("Yes", ButtonKind.Positive, MaterialIconKind.CheckBold, 383, 1176, 342, 336);
        // Covers the same area as the No and Yes buttons together, from 25 to 725, so it can't be
        // shown along with them without overlapping.
        game.goButton = board.AddAnswer("Go", ButtonKind.Primary, MaterialIconKind.Play, 25, 1176, 700, 336);
        return board;
    }
}

public sealed class ModPanelBuilder_CardRun : ModPanelBuilder<MG_cardMemory.ModData, MG_cardMemory.IModData>
{
    public override Task BuildTabs(ModPanelTabBuilder tabs) =>
        Task.WhenAll(
            BuildCardsTab(
                tabs,
                "Cards",
                0,
                4,
                picked => _moddedConfig.modCardCollection = picked,
                _moddedConfig.modCardCollection,
                onlyPictures: true
            ),
            BuildColorTab(tabs, "Card Back", 1, color => _moddedConfig.cardBackColor = color, of: options => options.cardBackColor),
            BuildGradientTab(tabs, "Back Color", 2, gradient => _moddedConfig.gradient = gradient)
        );
}
