/*
 * Lays out the interface kit on three pages: buttons, input controls, and signs with their
 * decorations. Each method draws the ground first and then places samples at fixed coordinates on
 * a page 750 wide. States that normally need a player or a server, such as held, busy or refused,
 * are set directly on the component that the Add call returns. Nodes inside a container use
 * coordinates relative to that container.
 */
using Engine;
using Material.Icons;

namespace Velmora.Gallery;

internal static class KitExhibits
{
    [Exhibit("kit/buttons")]
    private static void Buttons(Node page)
    {
        page.Ground();
        page.AddPageHead("Buttons", "One gold one at a time");
        var y = 130f;
        // Walks the enum, so a new kind gets a row of its own and pushes the samples below it down
        // by 112.
        foreach (var kind in Enum.GetValues<ButtonKind>())
        {
            page.AddButton(kind.ToString(), kind, 25, y, 342, 88, kind == ButtonKind.Primary ? MaterialIconKind.Play : null);
            // The offsets centre the lower buttons on the 88 high one: (88 - 72) / 2 = 8 here and
            // (88 - 52) / 2 = 18 for the small one.
            page.AddButton("Normal", kind, 383, y + 8, 160, 72);
            page.AddButton("Small", kind, 555, y + 18, 100, 52);
            page.AddIconButton(MaterialIconKind.Star, kind, 662, y + 8, 64);
            y += 112;
        }
        page.AddButton("Switched off", ButtonKind.Primary, 25, y, 342, 88).Interactable = false;
        page.AddButton("On its way", ButtonKind.Primary, 383, y, 342, 88).Busy = true;
        y += 120;
        page.AddButton("No", ButtonKind.Destructive, 25, y, 342, 200);
        var held = page.AddButton("Held", ButtonKind.Positive, 383, y, 342, 200);
        // The pulse is turned off before the press. No pointer-up follows, so the button stays in
        // its pressed look.
        held.Click.PulseOnClick = false;
        held.Click.OnPointerDown(null);
    }

    [Exhibit("kit/controls")]
    private static void Inputs(Node page)
    {
        page.Ground();
        page.AddPageHead("Controls");
        page.AddTabs(
            25,
            130,
            700,
            ("For you", MaterialIconKind.Star),
            ("Numbers", MaterialIconKind.Plus),
            ("Memory", MaterialIconKind.Heart)
        );
        page.AddInput("Your name", 25, 230, 700);
        page.AddInput("E-mail", 25, 330, 700).Field.Text = "mei@velmora.example";
        // Kept in a variable because three things are set on it: the password mode, the text and
        // the refusal message.
        var refused = page.AddInput("Password", 25, 430, 700);
        refused.Field.Password = true;
        refused.Text = "secret";
        refused.Refuse("At least 8 characters");
        page.AddInput("Write something nice", 25, 550, 700, 160);
        page.Text("Sound", TextStyle.Strong, 25, 750, 300, 48);
        page.AddSwitch(641, 750, true);
        page.Text("Music", TextStyle.Strong, 25, 820, 300, 48);
        page.AddSwitch(641, 820);
        page.AddSlider(47, 900, 656, 0, 10, 6.5f);
        page.AddBar(25, 990, 700, 20, Look.Gold).Value = 0.62f;
        var chips = page.Put("Chips", 0, 1040, 750, 60);
        CurrencyChip.On(chips.Put("XP", 40, 8, 162, 44), "icons/xp-1", true).Amount.Text = "8,040/8,360";
        // The chain above ends at the amount's text, so the chip has to be found again to reach
        // its fill.
        chips.Find("XP")!.Get<CurrencyChip>()!.Fill!.Value = 0.7f;
        CurrencyChip.On(chips.Put("Coins", 232, 8, 132, 44), "icons/coin-1").Amount.Text = "123,480";
        CurrencyChip.On(chips.Put("Gems", 394, 8, 106, 44), "icons/gem-1").Amount.Text = "1,286";
        CurrencyChip.On(chips.Put("Replays", 530, 8, 94, 44), "icons/replay-token-1").Amount.Text = "125";
        page.AddTag("Game of the day", Look.Cream, 25, 1130);
        page.AddTag("Original", Look.Mint, 220, 1130);
        page.AddBadge("3", 350, 1131);
        page.AddDot(400, 1140);
        page.AddLink("See all", 725, 1115);
        page.Put("Loading", 25, 1200, 700, 60).AddLoading();
        var empty = page.Put("Room", 75, 1270, 600, 480);
        // The empty state is laid out at 600 by 480 and then halved, which keeps the proportions
        // of the full-size version. The move by 110 comes on top of the place given to Put.
        empty.Scale = new(0.5f);
        empty.Box.Place += new System.Numerics.Vector2(0, 110);
        empty.AddEmpty("avatars/robot-1000", "Nobody here yet", "Follow a few players and they will wave at you here.", "Find players");
    }

    [Exhibit("kit/signs")]
    private static void Signs(Node page)
    {
        page.Ground();
        var roof = page.Put("Roof", 0, 0, 750, 112);
        roof.Add<Roof>();
        roof.Text("Games", TextStyle.Title, 25, 14, 300, 62);
        var tones = new[] { Look.Mint, Look.Gold, Look.Sky, Look.Violet };
        for (var i = 0; i < 4; i++)
        {
            // Two cards to a row by remainder and integer division. Card 3 lands at x = 25 + 358 =
            // 383 and y = 150 + 190 = 340.
            var card = page.AddCard("Card" + i, 25 + i % 2 * 358, 150 + i / 2 * 190, 342, 160, tones[i]);
            // Levels rise by 12 from 9, giving 9, 21, 33 and 45, so the badge is seen with one and
            // with two digits.
            Avatar.On(card.Put("Face", 20, 50, 98, 98), i % 2 == 0 ? "avatars/mei" : "avatars/robot-1003").Level = 9 + i * 12;
            card.Find("Face")!.Get<Avatar>()!.Online = i % 2 == 0;
            card.Text(i % 2 == 0 ? "Mei" : "Pip", TextStyle.Name, 150, 70, 170, 32).OneLine();
        }
        string[] games = ["reflex", "counting", "puzzle3x3", "whichsign"];
        for (var i = 0; i < 4; i++)
        {
            // Only the last two tiles get a maker, so tiles with and without one stand side by
            // side.
            var tile = GamePicture.On(page.Put(games[i], 25 + i * 196, 560, 168, 168), "tiles/" + games[i]);
            if (i > 1)
                tile.MadeBy("avatars/tariq", i == 2 ? Look.Coral : Look.Gold);
        }
        var sign = page.Put("Sign", 98, 780, 554, 244);
        sign.Add<ScoreSign>();
        sign.Text("31,900", TextStyle.Board.At(130), 40, 32, 474, 172, Align.Middle).Tone(Look.Gold).Shrink(60);
        var ticket = page.Put("Ticket", 25, 1060, 700, 108);
        // The tear runs between the two halves of the content: the texts end by 136 + 300 = 436
        // and the button starts at 474.
        ticket.Add<Ticket>().TearAt = 446;
        ticket.Sprite("icons/gem-1", 40, 20, 68, 68);
        ticket.Text("Fox", TextStyle.Head.At(34), 136, 18, 280, 40).Tone(Look.Ink);
        ticket.Text("For this game, forever", TextStyle.Label, 136, 58, 300, 30).Tone("#5C5480");
        ticket.AddButton("Get 20", ButtonKind.Positive, 474, 18, 196, 72);
        var board = page.Put("Board", 0, 1210, 750, 330);
        board.AddBox(Styles.Ground(Pair.BoardNumbers));
        board.Fill("Rays").Add<TentRays>();
        var wire = board.Put("Wire", 0, 20, 750, 70).Add<BulbWire>();
        // The count is set before single bulbs are addressed. Bulbs 0, 1 and 3 are right, 2 is
        // wrong and 4 is current, which leaves 5 to 9 untouched.
        wire.Count = 10;
        wire[0] = wire[1] = wire[3] = Shapes.Bulb.Right;
        wire[2] = Shapes.Bulb.Wrong;
        wire.Current = 4;
        var paper = board.Put("Paper", 150, 130, 450, 160);
        // The box and the angle belong to the paper, and the sum is written in a child that fills
        // it.
        paper.AddBox(Styles.Paper);
        paper.Angle = -2;
        paper.Fill("Text").Write("9 + 4", TextStyle.Board.At(100), Align.Middle).Tone(Look.Ink);
    }
}
