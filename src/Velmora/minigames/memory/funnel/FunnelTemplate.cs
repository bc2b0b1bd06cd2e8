/*
 * Builds the funnel board and wires its nodes into MG_funnel. It has three card rows: one before
 * the fall, one after it and one for the answers. The funnel lies between the first two, with
 * marker nodes for the way in and out. The coin and the tap area over the whole board are made
 * once here, and the game switches them on when it needs them.
 */
namespace Velmora;

public sealed class FunnelTemplate : MinigameAssetLocation
{
    private static readonly BoxStyle Place = new()
    {
        Fill = Rgba.White.WithAlpha(0.14f),
        Corner = 44,
        Border = 4,
        BorderColor = Rgba.White.WithAlpha(0.3f),
    };

    private static readonly BoxStyle Coin = new()
    {
        Fill = Look.Gold,
        Lip = 10,
        LipColor = Look.GoldLip,
        Corner = 80,
        TopLight = 4,
        Shadow = Styles.ButtonShadow,
    };

    public override string key => "funnel";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_Funnel();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_funnel>();
        game._afterFunnelParent = FunnelRow.On(board.Put("After", 36, 812, 678, 270), Place);
        game._buttonsGrid = FunnelRow.On(board.Put("Answers", 25, 1146, 700, 354), Place);
        game.funnelGO = board.Put("Funnel", 25, 256, 700, 536);
        // The game tints the pieces in this list with its funnel colour. The light is left out and
        // keeps its own.
        game._funnelPieces = [Part("back"), Part("front")];
        Part("light");
        game.face = Spectator.New(game.funnelGO, "greedy", 200, 231, 300);
        // Mouth and spout draw nothing. Fall reads their positions: cards shrink into the mouth at
        // height 336 of the board and grow out of the spout at 776, just above the row that starts
        // at 812.
        game.mouth = game.funnelGO.Put("Mouth", 345, 80, 10, 10);
        game.spout = game.funnelGO.Put("Spout", 345, 520, 10, 10);
        game._beforeFunnelParent = FunnelRow.On(board.Put("Before", 25, 268, 700, 290), null);

        board.EndPreview(770, from: 250);

        // Starts out on the board itself. The game moves it into the middle place of the lower row
        // once the row length is known.
        game.coin = new Node("Missing", board);
        game.coin.Box.Size = new(154, 160);
        game.coin.AddBox(Coin).Hits = false;
        game.coin.Put("Sign", 0, 0, 154, 148).Write("?", TextStyle.Hero.At(118), Align.Middle).Tone(Look.Ink);

        // Covers the board to catch a tap that cuts the look at the cards short. It must be off
        // while answers are chosen, or it would lie over them. A PressScale of 1 keeps this large
        // node from changing size when pressed.
        var anywhere = board.Fill("Go on");
        anywhere.Add<TapArea>();
        game.clickToAdvanceBT = anywhere.Add<ClickReaction>();
        (game.clickToAdvanceBT.PressScale, game.clickToAdvanceBT.ClickSound) = (1, "");
        anywhere.On = false;
        return board;

        SpritePicture Part(string part) => game.funnelGO.Sprite("funnel/" + part, 0, 0, 700, 536);
    }
}

public sealed class ModPanelBuilder_Funnel : ModPanelBuilder<MG_funnel.FunnelConfig, MG_funnel.IModData>
{
    /// <summary>
    /// A theme needs enough cards for the row and for answers that share just one card with it: 2 *
    /// 3 - 1 = 5 for a row of three.
    /// </summary>
    public override Task BuildTabs(ModPanelTabBuilder tabs) =>
        Task.WhenAll(
            BuildCardsTab(
                tabs,
                "Theme",
                0,
                FunnelCards.Needed(_stockConfig.cardCount),
                picked => _moddedConfig.modCardCollection = picked,
                _moddedConfig.modCardCollection
            ),
            BuildGradientTab(tabs, "Back Color", 1, gradient => _moddedConfig.gradient = gradient)
        );
}
