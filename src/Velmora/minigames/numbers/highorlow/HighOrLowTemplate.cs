/*
 * Lays out the board of a game about whether a number is higher or lower than the last, and fills
 * the fields of MG_HighOrLow, which animates the parts. BuildController makes two arrows with
 * words on them, then the card with its wind, number and mistake frame. The controller finds some
 * parts by node name or by their OpacityGroup, so names and groups set here belong to its
 * contract. Swipes and button clicks get their handlers in MG_awake.
 */
namespace Velmora;

public sealed class HighOrLowTemplate : MinigameAssetLocation
{
    private static readonly BoxStyle Card = Styles.Paper with { Shadow = new(0, 6, 56, new Rgba(0.4f, 0.14f, 0.04f, 0.75f)) };

    public override string key => "highorlow";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_HighOrLow();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        board.AddFairView();
        var game = board.Add<MG_HighOrLow>();
        board.Add<TapArea>();
        game.swipes = board.Add<SwipeArea>();
        game.swipes.TakesKeys = true;
        board.Put("Light", -25, 90, 800, 800).Add<Lamp>().Strength = 0.6f;

        game.arrowUp = Arrow("Up", Look.Cream, Look.CreamLip, 85, 212, 580);
        game.textUp = Words(game.arrowUp, "Higher", 104, 196);
        // Stays empty until a mistake or the end of the last card, when Teach writes "than" and
        // the previous number into it.
        game.thanUp = Words(game.arrowUp, "", 72, 316).Get<Label>()!;
        game.arrowDown = Arrow("Down", Look.Mint, Look.MintLip, 145, 1074, 460);
        game.textDown = Words(game.arrowDown, "Lower", 80, 198);
        game.thanDown = Words(game.arrowDown, "", 54, 276).Get<Label>()!;

        // The controller sets and animates the card's Position around zero, so the place on the
        // board belongs to the parent node.
        game.card = new Node("Card", board.Put("Middle", 0, 628, 750, 356));
        game.card.Box.Size = new(610, 356);
        game.card.Add<OpacityGroup>();
        game.wind = Wind(game.card);
        var face = game.card.Fill("Face");
        face.AddBox(Card).Hits = false;
        // Stays on one line, even when ToOtherForm writes the number in a form longer than its
        // digits.
        game.numberLBL = face.Put("Number", 30, 0, 550, 342).Write("", TextStyle.Board.At(290), Align.Middle).Tone(Look.Ink).Shrink(80);
        game.numberLBL.Wrap = false;
        game.mistake = game.card.Fill("Mistake", -8);
        game.mistake.On = false;
        var corners = game.mistake.Add<AnswerFrame>();
        (corners.Correct, corners.Corner) = (false, 52);

        game.remember = board.AddNote("Remember!", 470);
        board.EndPreview(1010, from: 450);
        game.goButton = board.AddAnswer("Go", ButtonKind.Primary, Material.Icons.MaterialIconKind.Play, 145, 1180, 460, 250);
        return board;

        // The name does more than label the node: Nod compares it with "Up" to choose the
        // direction, and in lower case it is part of the picture key, such as "arrows/up-flat".
        Node Arrow(string name, Rgba color, Rgba lip, float x, float y, float side)
        {
            var arrow = board.Put(name, x, y, side, side);
            arrow.Add<OpacityGroup>();
            // Teach looks this frame up by its name and turns it on for the right arrow.
            var frame = arrow.Fill("Solution");
            frame.On = false;
            // The wide outline comes first so that the narrow one covers its inner part, which
            // leaves a mint ring about 26 - 12 = 14 wide.
            Outline(Look.MintText, 26);
            Outline(Look.Ink, 12);
            Shape(arrow, lip).Box.Place = new(0, -16);
            Shape(arrow, color);
            return arrow;

            // Draws an outline: copies of the shape around it.
            void Outline(Rgba tint, float width)
            {
                const int copies = 12;
                for (var i = 0; i < copies; i++)
                {
                    // Puts the copies 30 degrees apart on a circle: i = 0 is shifted by (width,
                    // 0), i = 3 by (0, width).
                    var (sin, cos) = MathF.SinCos(i * MathF.Tau / copies);
                    Shape(frame, tint).Box.Place = new(cos * width, sin * width);
                }
            }

            Node Shape(Node parent, Rgba tint)
            {
                var picture = parent.Fill("Shape").Add<SpritePicture>();
                (picture.Key, picture.Color, picture.Hits) = ("arrows/" + name.ToLowerInvariant() + "-flat", tint, false);
                return picture.Node;
            }
        }
    }

    private static Node Words(Node arrow, string text, float size, float y) =>
        arrow.Text(text, TextStyle.Hero.At(size), 0, y, arrow.Box.Size.X, size * 1.15f, Align.Middle).Tone(Look.Ink).Node;

    /// <summary>
    /// The streaks start at 374, 18 beyond the card's height of 356. They are drawn for a card
    /// moving up; for one moving down, Blow flips this node with a Y scale of -1. The returned
    /// group lets the controller set their strength through Alpha.
    /// </summary>
    private static OpacityGroup Wind(Node card)
    {
        var wind = card.Fill("Wind");
        (float X, float Length)[] streaks = [(50, 60), (175, 96), (300, 76), (425, 104), (550, 54)];
        foreach (var (x, length) in streaks)
        {
            var streak = wind.Put("Streak", x - 5, 374, 16, length);
            streak
                .AddBox(
                    new BoxStyle
                    {
                        Fill = Rgba.White.WithAlpha(0.55f),
                        FillTo = Rgba.White.WithAlpha(0),
                        Corner = 8,
                    }
                )
                .Hits = false;
        }
        return wind.Add<OpacityGroup>();
    }
}

public sealed class ModPanelBuilder_HighOrLow : BackgroundModPanelBuilder<MG_HighOrLow.HighOrLowConfig, MG_HighOrLow.IModData>;
