/*
 * Builds the board of the "test" game as a tree of nodes and wires it to `MG_test`.
 * `BuildController` puts a framed black square with a masked glass picture above two round
 * buttons, which the local `Button` makes alike except for colour, sign and place. What the game
 * has to reach later is assigned to its fields before the board is returned.
 */
using Material.Icons;

namespace Velmora;

public sealed class TestTemplate : MinigameAssetLocation
{
    private const float ButtonSide = 335,
        ButtonLip = 24;

    public override string key => "test";

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        board.AddFairView(view: FarView.Slide);
        var game = board.Add<MG_test>();
        game.frame = board.Put("Frame", 45, 272, 660, 712);
        game.frame.AddBox(
            new BoxStyle
            {
                Fill = Look.Sky,
                Lip = 42,
                LipColor = Look.SkyLip,
                Corner = 136,
                Shadow = Styles.CardShadow,
            }
        );
        game.frame.Put("Light", 200, 24, 260, 15).AddBox(new BoxStyle { Fill = Rgba.White.WithAlpha(0.55f), Corner = 8 });
        // Margins of 78 centre the square across the frame: 78 + 504 + 78 = 660.
        var square = game.frame.Put("Square", 78, 78, 504, 504);
        game._rectSprite = square.AddBox(new BoxStyle { Fill = Rgba.Black, Corner = 80 });
        var window = square.Fill("Window");
        // The same corner as the black box, so the glass is cut off along the box's rounded edge.
        window.Add<Mask>().Corner = 80;
        game.glass = window.Fill("Glass");
        var glass = game.glass.Add<SpritePicture>();
        (glass.Key, glass.Hits) = ("signs/glass", false);
        game._buttonAnswerWrong = Button("Wrong", Look.Coral, Look.CoralLip, MaterialIconKind.CloseThick, 30);
        game._buttonAnswerCorrect = Button("Right", Look.Mint, Look.MintLip, MaterialIconKind.CheckBold, 385);
        // A point without size, midway between the buttons' outer edges at 30 and 385 + 335 = 720.
        game._scoreBubbleTarget = board.Put("Points", 375, 1060, 0, 0);
        return board;

        ClickReaction Button(string name, Rgba color, Rgba lip, MaterialIconKind sign, float x)
        {
            // Only the height includes the lip, 335 by 359, so the face above it stays round.
            var button = board.Put(name, x, 1112, ButtonSide, ButtonSide + ButtonLip);
            var round = new BoxStyle
            {
                Corner = ButtonSide / 2,
                Lip = ButtonLip,
                Shadow = Styles.ButtonShadow,
            };
            button.AddBox(round with { Fill = color, LipColor = lip });
            button.Sprite("signs/round-light", 0, 0, ButtonSide, ButtonSide);
            button.Sign(sign, Look.Ink, ButtonSide * 0.22f, ButtonSide * 0.22f, ButtonSide * 0.56f);
            var click = button.Add<ClickReaction>();
            (click.PressScale, click.ClickSound) = (0.96f, "");
            return click;
        }
    }
}
