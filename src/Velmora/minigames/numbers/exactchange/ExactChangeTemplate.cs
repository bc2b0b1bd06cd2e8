/*
 * Lays out the board of a change-giving game and hands its parts to MG_ExactChange, which runs the
 * rounds. BuildController adds that controller to a new board, then stores nodes, labels and
 * buttons in its fields, which start out null or empty and are used there without checks. The till
 * has to exist before its coins and buttons, because they are put into it. The first customer and
 * product are only starting values, as the controller picks new ones for each question. CoinButton
 * builds a single coin; its taps are wired up in MG_awake, not here.
 */
using Material.Icons;

namespace Velmora;

public sealed class ExactChangeTemplate : MinigameAssetLocation
{
    private static readonly BoxStyle CoinBox = new()
    {
        Fill = "#0A4A6B",
        FillTo = "#0C5C7C",
        Corner = 56,
        Border = 8,
        BorderColor = Rgba.White.WithAlpha(0.28f),
        Shadow = Styles.ButtonShadow,
    };

    private static readonly BoxStyle Till = new()
    {
        Fill = "#D08A4C",
        FillTo = "#B86C30",
        Corner = 52,
        TopOnly = true,
        TopLight = 6,
        TopLightAlpha = 0.4f,
        Shadow = Styles.CardShadow with { Y = -4 },
    };

    /// <summary>
    /// Used for the coin buttons and for the empty place behind the Clear button, so a change here
    /// shows in both.
    /// </summary>
    private static readonly BoxStyle Compartment = new()
    {
        Fill = "#6B3718",
        FillTo = "#854A24",
        Corner = 40,
    };

    public override string key => "exactchange";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_exactchange();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_ExactChange>();
        game.particlesBurst = board.AddBurst();
        game.sparkles = board.Put("Sparkles", 0, 0, 0, 0).Add<ParticlesBurst>();
        game.sparkles.particleTemplate = game.sparkles.Node.Sprite("bubbles/sparkle", 0, 0, 56, 56);
        game.sparkles.SetColors([Rgba.White, Look.Cream]);
        board.Put("Light", 0, 130, 750, 560).Add<Lamp>().Strength = 0.35f;

        game.customer = Spectator.New(board, "bear", 308, 214, 190);
        game.buyerBillTF = Moving("Note", 1, 226, 340);
        game.buyerBillTF.Sprite("notes/note", 0, 0, 340, 340);
        game.m_moneyGivenLabel = game
            .buyerBillTF.Text("", TextStyle.Board.At(100), 100, 117, 140, 106, Align.Middle)
            .Tone(Look.Ink)
            .Shrink(30);
        // A dark plate keeps the sign readable on any background.
        var plate = new BoxStyle { Fill = Look.Ink.WithAlpha(0.5f), Corner = 36 };
        game.minus = board.Put("Minus", 372, 440, 72, 72);
        SignDisc.On(game.minus, plate, 0.1f).Show("signs/minus", Look.Cream);
        game.productHolder = Moving("Product", 447, 236, 310);
        game.productIM = game.productHolder.Sprite("products/mug", 0, 0, 310, 310);
        game.m_priceLabel = game.productHolder.Text("", TextStyle.Hero.At(66), 98, 217, 155, 66, Align.Middle).Tone(Look.Ink).Shrink(30);
        // Keeps both amounts on one line. The config allows notes up to 10000, so as many as five
        // digits come into a width of 140.
        game.m_moneyGivenLabel.Wrap = game.m_priceLabel.Wrap = false;

        var box = board.Put("Box", 25, 572, 700, 296);
        box.AddBox(CoinBox).Hits = false;
        game.m_coinBox = box.Put("Room", 20, 24, 660, 266);
        var coins = new Node("Coins", game.m_coinBox);
        // Five cells of 165 are 825 wide, so FitCoins scales the grid by 660 / 825 = 0.8. Two rows
        // then take 2 * 132 = 264 of the room's height of 266. The 11th coin starts a third row,
        // 396 high, and OnCoinClick changes to six columns.
        game.coinChangeGrid = coins.Add<Grid>();
        (game.coinChangeGrid.Cell, game.coinChangeGrid.Align, game.coinChangeGrid.Columns) = (
            new(165),
            Corner.Left,
            MG_ExactChange.Columns
        );

        var sum = board.Put("Sum", 285, 532, 180, 64);
        sum.AddBox(
            new BoxStyle
            {
                Fill = Look.Cream,
                Corner = 32,
                Shadow = Styles.ButtonShadow,
            }
        ).Hits = false;
        // ShowSum switches the parent of this label off at a sum of zero, so the label needs a
        // node around it that can vanish with it.
        game._sum = sum.Fill("Words").Write("", TextStyle.Hero.At(50), Align.Middle).Tone(Look.Ink);

        game._till = board.Put("Till", 0, 884, 750, 720);
        // The preview ends below the first row of coins.
        board.EndPreview(1076);
        game._till.AddBox(Till).Hits = false;
        // MG_awake pairs _buttons[i] with CoinValues[i], so both must keep the same order. Four
        // coins fill a row: i = 5, the 5 cent coin, lands at x = 25 + 177 = 202 and y = 30 + 194 =
        // 224.
        game._buttons =
        [
            .. MG_ExactChange.CoinValues.Select((value, i) => CoinButton(game._till, value, 25 + i % 4 * 177, 30 + i / 4 * 194)),
        ];
        // Shows the empty compartment while there is nothing to clear.
        game._till.Put("Empty", 25, 434, 224, 212).AddBox(Compartment).Hits = false;
        // Covers the empty compartment exactly, which comes into view when the controller turns
        // this button off after an answer.
        game.clearBT = Button("Clear", ButtonKind.Destructive, MaterialIconKind.CloseThick, 25, 224);
        game.checkBT = Button("Check", ButtonKind.Positive, MaterialIconKind.CheckBold, 267, 458);

        game.correctAnswerMarker = Marker("Right", Look.Mint, MaterialIconKind.CheckBold);
        game.wrongAnswerMarker = Marker("Wrong", Look.Coral, MaterialIconKind.CloseThick);
        // As a child of the wrong marker it appears, scales and hides together with it. With the
        // marker at x = 71 it spans 65 to 685, the middle of the till's width of 750.
        var missed = game.wrongAnswerMarker.Put("Change", -6, 234, 620, 110);
        missed
            .AddBox(
                new BoxStyle
                {
                    Fill = Look.Mint,
                    Corner = 40,
                    Shadow = Styles.ButtonShadow,
                }
            )
            .Hits = false;
        game._missedChange = missed.Fill("Words").Write("", TextStyle.Hero.At(76), Align.Middle).Tone(Look.Ink);
        return board;

        // The outer place holds the position on the board, and the returned node rests in it at
        // zero. The controller slides that node to X = 0 from 750 or -750, so the place can change
        // without touching the animations.
        Node Moving(string name, float x, float y, float side)
        {
            var node = new Node(name, board.Put(name + " place", x, y, side, side));
            node.Box.Size = new(side);
            return node;
        }

        RaisedButton Button(string name, ButtonKind kind, MaterialIconKind sign, float x, float width) =>
            RaisedButton.On(game._till.Put(name, x, 434, width, 212), kind, "", TextStyle.Hero, sign, 16, 44);

        // Starts switched off. MG_processAnswer turns on one of the two markers and
        // MG_prepareQuestion turns both off, so they can share one spot.
        Node Marker(string name, Rgba color, MaterialIconKind sign)
        {
            var marker = board.Put(name, 71, 296, 200, 200);
            marker.On = false;
            marker
                .AddBox(
                    new BoxStyle
                    {
                        Fill = color,
                        Corner = 100,
                        Border = 12,
                        BorderColor = Look.Cream,
                        Shadow = Styles.CardShadow,
                    }
                )
                .Hits = false;
            marker.Sign(sign, Look.Ink, 45, 45, 110);
            return marker;
        }
    }

    private static Node CoinButton(Node till, int value, float x, float y)
    {
        // D2 pads to two digits: 5 gives Coin05BT, 200 gives Coin200BT.
        var button = till.Put(FormattableString.Invariant($"Coin{value:D2}BT"), x, y, 169, 182);
        button.AddBox(Compartment);
        var click = button.Add<ClickReaction>();
        // No guard against double taps: the player may tap the same coin several times quickly.
        (click.ClickSound, click.ClickGuard) = ("", 0);
        var side = value switch
        {
            1 or 2 => 220,
            5 or 10 => 205,
            _ => 190,
        };
        // Centres the picture, with negative offsets where it is larger than the button: a side of
        // 220 gives x = -25.5 and y = -19. OnCoinClick pulses Children[0] of the button, so the
        // order of its children matters.
        button.Sprite("coins/" + value, (169 - side) / 2f, (182 - side) / 2f, side, side);
        return button;
    }
}

public sealed class ModPanelBuilder_exactchange : BackgroundModPanelBuilder<MG_ExactChange.ExactChangeConfig, MG_ExactChange.IModData>;
