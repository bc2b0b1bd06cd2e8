/*
 * Lays out the board of the "speedsort" minigame: a masked table with the stack in the middle, a
 * sample and a pile on each side, and two buttons below. The parts for each side are collected in
 * arrays where 0 is left and 1 is right, the same numbers that SortingStack uses for its sides.
 * The game gets them together with the room for a pile and the area for fallen cards.
 */
namespace Velmora;

public sealed class SpeedSortTemplate : MinigameAssetLocation
{
    /// <summary>
    /// Low and Top are measured on the board. Children of the table start at Top, so it is
    /// subtracted from their height: the stack lies at 1050 - 236 = 814 in the table.
    /// </summary>
    private const float Side = 184,
        SampleSide = 208,
        Low = 1050,
        Top = 236;

    private static readonly BoxStyle Stand = new()
    {
        Fill = Look.Night8,
        Corner = 44,
        TopLight = 3,
        TopLightAlpha = 0.14f,
        Shadow = Styles.ButtonShadow,
    };

    private static readonly BoxStyle NextCard = new()
    {
        Fill = Look.Gold,
        Corner = 48,
        Glow = Styles.GoldGlow,
    };

    public override string key => "speedsort";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_SpeedSort();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        board.AddFairView(1080);
        var game = board.Add<MG_SpeedSort>();
        game.answerPointer = AnswerPointerWG.New(board);
        game.particlesBurst = board.AddBurst();
        // The mask hides higher cards behind the bulbs.
        var table = board.Put("Table", 0, Top, Look.Width, Look.Height - Top);
        table.Add<Mask>();
        var (cards, faces, piles, buttons) = (new Node[2], new Node[2], new Node[2], new RaisedButton[2]);
        for (var i = 0; i < 2; i++)
            table.Put("Stand", Left(i) - 28, Low - 38 - Top, Side + 56, 320).AddBox(Stand).Hits = false;
        game.cardsGRP = table.Put("Stack", 283, Low - Top, Side, Side);
        game.nextMark = game.cardsGRP.Fill("Next", -9);
        game.nextMark.AddBox(NextCard).Hits = false;
        game.nextMark.On = false;
        for (var i = 0; i < 2; i++)
        {
            piles[i] = table.Put("Pile", Left(i), Low - 46 - Top, Side, Side);
            cards[i] = table.AddItemCard("Sample", Left(i) - 12, Low - 22 - Top, SampleSide, SampleSide, out faces[i]);
            // The samples have no size until the first question scales them up.
            cards[i].Scale = default;
        }
        game.cardTemplate = table.AddItemCard("Card", 0, 0, Side, Side, out _);
        game.cardTemplate.Box.Pin(0.5f, 0.5f);
        // Only a pattern for clones. MG_prepareQuestion switches each clone on.
        game.cardTemplate.On = false;
        for (var i = 0; i < 2; i++)
        {
            var button = board.Put(i == 0 ? "Left" : "Right", i == 0 ? 25 : 383, 1284, 342, 232);
            buttons[i] = RaisedButton.On(button, ButtonKind.OnBright, "", TextStyle.Hero, null, 16, 44);
            buttons[i].Click.PressScale = 1.03f;
            buttons[i].Click.ClickGuard = 0;
            buttons[i].Click.ClickSound = "";
            // One picture serves both buttons. A negative width scale mirrors it for the left one.
            button.Find("Face/Content")!.Sprite("arrows/toss", 0, 0, 200, 200).Node.Scale = new(i == 0 ? -1 : 1, 1);
        }
        (game.sampleCards, game.sampleFaces, game.piles, game.answerButtons) = (cards, faces, piles, buttons);
        // The place of the piles in the table, less 8 as a margin below the mask's edge: 768 - 8 =
        // 760.
        game.pileRoom = Low - 46 - Top - 8;
        game.crashArea = new(0, -90, 480, 0);
        board.EndPreview(GameBoard.Bottom, from: 640);
        return board;

        // Both sides are equally far from the stack at 283, 230 to the left and to the right.
        static float Left(int side) => side == 0 ? 53 : 513;
    }
}

public sealed class ModPanelBuilder_SpeedSort : ThemeModPanelBuilder<MG_SpeedSort.SpeedSortConfig, MG_SpeedSort.IModData>;
