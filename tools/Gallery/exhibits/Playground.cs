/*
 * Runs an interactive page with a scene at the top and a sheet of three tabs below it. OnCreate
 * builds the scene first, because the tab pages use the wheel, speech bubble and money labels it
 * creates. Controls act on the scene through a few shared methods: Board and Leave for riders, Say
 * for the bubble, Celebrate for confetti, and ShowMoney for the counters. The wheel itself holds
 * who sits where; the cell styles and the two money labels have to be updated with each change.
 */
using System.Numerics;
using Engine;
using Material.Icons;

namespace Velmora.Gallery;

/// <summary>A page to try out animations: each control in the lower part changes something in the scene above.</summary>
internal sealed class Playground : Component
{
    /// <summary>
    /// The sheet starts at 620 while the stage is 660 high, so the two overlap by 40.
    /// </summary>
    private const float StageHeight = 660,
        SheetTop = 620,
        Below = 128;
    private static readonly string[] Critters = ["fox", "panda", "bunny", "owl", "tiger", "frog", "pig", "koala", "chick", "bear"];
    private static readonly BoxStyle Cell = new()
    {
        Fill = Look.PickerCell,
        Corner = 32,
        Lip = 6,
        LipColor = "#262D6A",
    };
    private static readonly BoxStyle Riding = Styles.Selected(Cell with { Fill = Look.SelectedCell, LipColor = "#3C479C" });

    /// <summary>
    /// Keyed by the full sprite key, such as "critters/fox", which is also the rider name given to
    /// the wheel.
    /// </summary>
    private readonly Dictionary<string, Box> _cells = [];
    private readonly Node[] _pages = new Node[3];
    private BigWheel _wheel = null!;
    private Node _stage = null!,
        _bubble = null!;
    private Label _words = null!,
        _coins = null!,
        _gems = null!;
    private SpritePicture _guide = null!;
    private ToggleGroup _tabs = null!;
    /// <summary>
    /// The labels do not follow these numbers by themselves; call ShowMoney after changing either.
    /// </summary>
    private int _coinCount = 12480,
        _gemCount = 86;

    [Exhibit("playground", After = 2)]
    private static void Wheel(Node page) => page.Add<Playground>();

    /// <summary>
    /// Open uses _tabs, which OnCreate sets, so this relies on OnCreate having run by the time Add
    /// returns.
    /// </summary>
    [Exhibit("playground-guests", After = 2)]
    private static void Guests(Node page) => page.Add<Playground>().Open(1);

    [Exhibit("playground-prizes", After = 2)]
    private static void Prizes(Node page) => page.Add<Playground>().Open(2);

    /// <summary>
    /// Opens the chest directly, without the button and its delay of 0.8 seconds.
    /// </summary>
    [Exhibit("playground-chest", After = 0.9)]
    private static void Chest(Node page)
    {
        var playground = page.Add<Playground>();
        playground.Open(2);
        playground.OpenChest();
    }

    /// <summary>
    /// Switches by turning on the tab's toggle, so the Changed handlers show and hide the pages
    /// just as they do for a click. The index runs from 0 to 2.
    /// </summary>
    public void Open(int tab) => _tabs.Members[tab].IsOn = true;

    protected override void OnCreate()
    {
        Node.Ground();
        BuildStage();
        var sheet = Node.Put("Sheet", 0, SheetTop, Look.Width, Look.Height - SheetTop);
        sheet.AddBox(Styles.Sheet);
        _tabs = sheet.AddTabs(
            25,
            28,
            700,
            ("Wheel", MaterialIconKind.FerrisWheel),
            ("Guests", MaterialIconKind.AccountMultiple),
            ("Prizes", MaterialIconKind.Gift)
        );
        for (var i = 0; i < _pages.Length; i++)
        {
            // The page starts at 108, and its height is the sheet's height less 108, so it ends at
            // the sheet's lower edge. The variable belongs to one pass of the loop, so each
            // handler below keeps its own page.
            var page = _pages[i] = sheet.Put("Page" + i, 0, Below - 20, Look.Width, Look.Height - SheetTop - Below + 20);
            page.On = i == 0;
            var appear = page.Add<OpacityGroup>();
            _tabs.Members[i].Changed += on =>
            {
                page.On = on;
                if (on)
                    appear.FadeTo(1, 0.15f).From(0);
            };
        }
        // The wheel page seats its first riders while it is built, so _wheel has to exist already.
        BuildWheelPage(_pages[0]);
        BuildGuests(_pages[1]);
        BuildPrizes(_pages[2]);
        Say("Step right up! <sprite=3>\nWho wants to <color=#C13F9A><b>ride</b></color>?");
    }

    // ---- scene

    private void BuildStage()
    {
        _stage = Node.Put("Stage", 0, 0, Look.Width, StageHeight);
        _stage.Add<Mask>();
        // The sky starts 840 above the stage, at 660 - 1500, and the mask on the stage cuts off
        // what lies outside.
        var sky = _stage.Sprite("backgrounds/dusk-hills", 0, StageHeight - 1500, Look.Width, Look.Height);
        sky.KeepAspect = false;
        for (var i = 0; i < 3; i++)
        {
            var cloud = _stage.Sprite("shapes/cloud", 0, 150 + i * 110, 190 - i * 30, 90);
            cloud.Color = Rgba.White.WithAlpha(0.3f);
            // The starting offsets are 60, 450 and 840, which spreads the three clouds over the
            // path of 1000 that Drifting repeats.
            cloud.Node.Add<Drifting>().Start = 60 + i * 390;
        }
        _stage.Put("Glow", 210, 60, 580, 580).Add<Lamp>().Tone = "#FFD9A0";
        _wheel = _stage.Put("Wheel", 330, 170, 340, 340).Add<BigWheel>();
        _guide = _stage.Sprite("helpers/red-panda-greeting", 6, 338, 260, 325);
        _guide.Node.ScaleTo(new Vector2(1.02f, 0.985f), 0.9f).Ease(Ease.InOutSine).Loops(-1, Loop.BackAndForth);

        _bubble = _stage.Put("Bubble", 26, 150, 262, 150);
        _bubble.AddBox(Styles.Paper with { Corner = 28, Lip = 8 });
        // The tail begins at 148 in a bubble 150 high, so it overlaps the edge by 2 and no gap
        // shows.
        var tail = _bubble.Put("Tail", 96, 148, 40, 28).Add<Shape>();
        tail.Outline = Shape.Polygon(new(0, 0), new(1, 0), new(0.5f, 1));
        tail.Color = "#D9CBAF";
        _words = _bubble.Fill("Words", 18).Write("", TextStyle.Name.At(24), Align.Middle).Tone(Look.Ink).Shrink(20);
        _words.Rich = true;

        var roof = Node.Put("Roof", 0, 0, Look.Width, Look.RoofHeight);
        roof.Add<Roof>();
        roof.Text("Playground", TextStyle.Title.At(52), 25, 14, 300, 62).Shrink(30).Wrap = false;
        _coins = CurrencyChip.On(roof.Put("Coins", 400, 24, 160, 44), "icons/coin-1").Amount;
        _gems = CurrencyChip.On(roof.Put("Gems", 604, 24, 110, 44), "icons/gem-1").Amount;
        ShowMoney();
    }

    private void ShowMoney() => (_coins.Text, _gems.Text) = (_coinCount.ToString("N0"), _gemCount.ToString("N0"));

    /// <summary>
    /// Expects rich text, so text that is not meant as markup has to go through Label.Literal
    /// first. The new text is set before CharCount is read, and the reveal takes half a second
    /// whatever its length.
    /// </summary>
    private void Say(string words)
    {
        _words.Text = words;
        _words.VisibleChars = 0;
        _words.RevealTo(_words.CharCount, 0.5f).Ease(Ease.Linear);
        // Finishes a pop that is still running from an earlier message before the next one starts
        // on the same bubble.
        Tweens.Complete(_bubble);
        _bubble.ScaleTo(1, 0.4f).From(new Vector2(0.6f)).Ease(Ease.OutBack);
    }

    /// <summary>
    /// The confetti's index of 5 depends on the order in BuildStage: sky 0, clouds 1 to 3, glow 4,
    /// wheel 5. Adding a child before the wheel there means changing the index here.
    /// </summary>
    private void Celebrate()
    {
        _guide.Key = "helpers/red-panda-cheering";
        _wheel.Cheer();
        // In front of the sky and behind the animals.
        Confetti.Throw(_stage, 36).Index = 5;
        CallLater(() => _guide.Key = "helpers/red-panda-greeting", 2.5);
    }

    // ---- riders and movement

    private void BuildWheelPage(Node page)
    {
        page.Text("Who rides?", TextStyle.Head, 25, 6, 400, 48);
        page.Text("Eight seats", TextStyle.Label.At(22), 425, 14, 300, 36, Align.End).Tone(Look.Mist);
        for (var i = 0; i < Critters.Length; i++)
        {
            var critter = "critters/" + Critters[i];
            var cell = page.Put(Critters[i], 25 + i % 5 * 143, 68 + i / 5 * 143, 128, 128);
            _cells[critter] = cell.AddBox(Cell);
            cell.Sprite(critter, 16, 12, 96, 96);
            cell.Add<ClickReaction>().Clicked += () => Board(critter);
        }
        // Comes after the loop that makes the cells, since Board looks up the cell of each critter
        // to restyle it.
        for (var i = 0; i < 6; i++)
            Board("critters/" + Critters[i], quiet: true);

        var speed = page.AddRow("Speed", 25, 366, 700, 84);
        speed.Sign(MaterialIconKind.Speedometer, Look.SkyText, 20, 24, 36);
        speed.Text("Speed", TextStyle.Name, 72, 22, 140, 40);
        speed.AddSlider(230, 10, 430, 0, 90, _wheel.Speed).Changed += value => _wheel.Speed = value;

        var lights = page.AddRow("Lights", 25, 462, 342, 84);
        lights.Sign(MaterialIconKind.LightbulbOn, Look.Gold, 20, 24, 36);
        lights.Text("Lights", TextStyle.Name, 72, 22, 140, 40);
        lights.AddSwitch(238, 18, true).Changed += on => _wheel.Lit = on;

        var back = page.AddRow("Backwards", 383, 462, 342, 84);
        back.Sign(MaterialIconKind.Restore, Look.MintText, 20, 24, 36);
        back.Text("Backwards", TextStyle.Name, 72, 22, 160, 40);
        back.AddSwitch(238, 18).Changed += _ => _wheel.Speed = -_wheel.Speed;

        var ticket = page.Put("Ticket", 25, 566, 700, 108);
        ticket.Add<Ticket>().TearAt = 452;
        ticket.Sprite("icons/flame", 36, 18, 72, 72);
        ticket.Text("Fireworks", TextStyle.Head.At(34), 128, 18, 300, 42).Tone(Look.Ink);
        ticket.Text("One for each friend on board", TextStyle.Label, 128, 60, 310, 30).Tone("#5C5480").OneLine();
        ticket.AddButton("Get", ButtonKind.Positive, 480, 18, 196, 72).Price("icons/gem-1", "5").Clicked += BuyFireworks;

        page.AddButton("Reset", ButtonKind.Secondary, 25, 700, 202, 88, MaterialIconKind.Restart).Clicked += () =>
        {
            // Empty cabins can be passed too: their rider is the empty string, which has no cell,
            // so Leave just clears them again.
            for (var i = 0; i < BigWheel.Cabins; i++)
                Leave(i);
            Say("All out, please.\nWho is next?");
        };
        page.AddButton("All aboard", ButtonKind.Primary, 243, 700, 482, 88, MaterialIconKind.Play).Clicked += () =>
        {
            // Board lets a seated critter out again, so those already on the wheel have to be
            // filtered out. The rest are seated in list order until no cabin is free, and the
            // quiet flag suppresses the refusals.
            foreach (var critter in Critters.Where(critter => Cabin("critters/" + critter) < 0))
                Board("critters/" + critter, quiet: true);
            Say("Hold on to\nyour <b>hats!</b>");
            Celebrate();
        };
    }

    /// <summary>
    /// Returns -1 when nothing matches, because 0 is a valid cabin. Passing an empty string finds
    /// the first free cabin.
    /// </summary>
    private int Cabin(string critter) => Enumerable.Range(0, BigWheel.Cabins).FirstOrDefault(i => _wheel.Rider(i) == critter, -1);

    /// <summary>
    /// Works as a toggle: a critter on the wheel leaves, any other takes the first free cabin. With
    /// quiet set, boarding and a full wheel are not announced, but leaving still is.
    /// </summary>
    private void Board(string critter, bool quiet = false)
    {
        // "critters/" is 9 characters long, so index 9 is the first letter of the name:
        // "critters/fox" becomes "Fox". A key with another prefix would give a wrong name.
        var name = char.ToUpperInvariant(critter[9]) + critter[10..];
        var cabin = Cabin(critter);
        if (cabin >= 0)
        {
            Leave(cabin);
            Say($"Bye, {name}!");
            return;
        }
        cabin = Cabin("");
        if (cabin < 0)
        {
            if (!quiet)
                Say($"Sorry, {name}:\n<color=#A93244>all seats are taken</color>");
            return;
        }
        _wheel.Seat(cabin, critter);
        _cells[critter].Style = Riding;
        if (!quiet)
            Say($"<b>{name}</b> gets\nseat <size=130%><color=#C77A0C>{cabin + 1}</color></size>");
    }

    /// <summary>
    /// The rider is read before the cabin is cleared, since the name is needed to find the cell and
    /// give it back its normal style.
    /// </summary>
    private void Leave(int cabin)
    {
        if (_cells.TryGetValue(_wheel.Rider(cabin), out var cell))
            cell.Style = Cell;
        _wheel.Seat(cabin, "");
    }

    private void BuyFireworks()
    {
        // Exactly 5 gems are enough and leave 0. The price also appears in the subtraction below
        // and in the label of the button, so change all three together.
        if (_gemCount < 5)
        {
            Say("No gems left.\nTry the <b>prizes</b>!");
            return;
        }
        _gemCount -= 5;
        ShowMoney();
        Say("Look up! <sprite=2>");
        Celebrate();
    }

    // ---- list of ten thousand guests

    private void BuildGuests(Node page)
    {
        var scope = ListExhibits.Open();
        var search = page.AddInput("Find a guest", 25, 6, 700);
        var window = page.Put("List", 0, 90, Look.Width, 722);
        var board = PlayerBoard.On(window, scope);
        board.NoItemsGroup = page.Put("Nobody", 75, 160, 600, 480);
        board.NoItemsGroup.AddEmpty("critters/owl", "Nobody of that name", "The owl has looked twice.");
        board.Init(
            PlayerBoard.Players(10000),
            guest => Say($"{Label.Literal(guest.Name)} is number\n<size=150%><b>{guest.Rank:N0}</b></size>")
        );
        search.Field.Changed += text =>
        {
            // Filter has to be set before RefreshFilter applies it. The offset then returns to the
            // start, since the old position may lie beyond a shorter result. An empty search text
            // is contained in every name and brings back all guests.
            board.Filter = guest => guest.Name.Contains(text, StringComparison.OrdinalIgnoreCase);
            board.RefreshFilter();
            board.ScrollRect!.Offset = default;
        };
    }

    // ---- prizes

    private void BuildPrizes(Node page)
    {
        var sign = page.Put("Sign", 98, 4, 554, 210);
        sign.Add<ScoreSign>();
        var score = sign.Fill("Score", 34).Write("0", TextStyle.Board.At(112), Align.Middle).Tone(Look.Gold).Shrink(60);
        score.Node.Box.Place += new Vector2(0, 4);
        score.CountTo(0, 31900, 1.2f);

        page.Text("Seven days in a row", TextStyle.Name, 25, 236, 400, 36);
        page.AddTag("Day 5", Look.Gold, 640, 236);
        var wire = page.Put("Days", 0, 282, Look.Width, 80).Add<BulbWire>();
        // The count comes first, so that the bulbs exist when they are set by index. Bulbs 0 to 3
        // are done and index 4 is the current one, which matches the "Day 5" tag.
        wire.Count = 7;
        for (var i = 0; i < 4; i++)
            wire[i] = Shapes.Bulb.Right;
        wire.Current = 4;

        (string Sprite, string Name, string Line, float Share, bool New)[] goals =
        [
            ("icons/trophy", "Ride ten times", "8 of 10", 0.8f, false),
            ("icons/crown", "Fill all the seats", "6 of 8", 0.75f, true),
            ("icons/gift-box", "Meet 100 guests", "31 of 100", 0.31f, false),
        ];
        for (var i = 0; i < goals.Length; i++)
        {
            var goal = goals[i];
            // Rows are 92 high and 104 apart. The third starts at 588 and ends at 680, which
            // leaves 20 above the button at 700.
            var row = page.AddRow(goal.Name, 25, 380 + i * 104, 700, 92);
            row.Sprite(goal.Sprite, 16, 12, 68, 68);
            row.Text(goal.Name, TextStyle.Name, 104, 12, 380, 36).OneLine();
            row.Text(goal.Line, TextStyle.Label, 500, 12, 180, 36, Align.End).Tone(Look.Mist);
            row.AddBar(104, 56, 576, 16, Look.Mint).Value = goal.Share;
            if (goal.New)
                row.AddDot(690, -4);
        }
        var open = page.AddButton("Open the chest", ButtonKind.Primary, 25, 700, 700, 88, MaterialIconKind.LockOpenVariant);
        open.Clicked += () =>
        {
            // The button shows as busy for 0.8 seconds and is released just before the popup
            // opens.
            open.Busy = true;
            CallLater(
                () =>
                {
                    open.Busy = false;
                    OpenChest();
                },
                0.8
            );
        };
    }

    /// <summary>
    /// Builds the popup on this page's node. Opening it pays nothing; the reward is added in the
    /// handler of the Claim button.
    /// </summary>
    private void OpenChest()
    {
        var popup = PopupFrame.Build(560, out var card, Look.Gold);
        popup.SetParent(Node, Keep.Local);
        popup.Add<CanvasLayer>().Order = 10;
        card.Put("Light", 115, -220, 420, 420).Add<Lamp>().Tone = Look.Gold;
        var chest = card.Sprite("icons/chest-gold", 215, -130, 220, 220);
        card.Text("A chest full!", TextStyle.Title, 40, 112, 570, 70, Align.Middle);
        var amount = card.Text(
            "<sprite=2><space=.3em>+20<space=1em><sprite=3><space=.3em>+500",
            TextStyle.Head.At(52),
            40,
            200,
            570,
            90,
            Align.Middle
        );
        amount.Rich = true;
        card.Text("Thank you for playing with everything.", TextStyle.Body, 60, 300, 530, 60, Align.Middle).Tone(Look.Mist);
        card.AddButton("Claim", ButtonKind.Primary, 48, 410, 554, 96).Clicked += () =>
        {
            // The amounts repeat those in the card's text, +20 and +500, so change them in both
            // places.
            _gemCount += 20;
            _coinCount += 500;
            ShowMoney();
            _gems.Node.PunchScale(0.3f, 0.6f, 2, 0.5f);
            _coins.Node.PunchScale(0.3f, 0.6f, 2, 0.5f);
            // The popup is destroyed when the shrinking ends; doing it at once would remove the
            // card before the animation is seen.
            card.ScaleTo(0.5f, 0.2f).OnEnd(popup.Destroy);
        };
        card.ScaleTo(1, 0.4f).From(new Vector2(0.5f)).Ease(Ease.OutBack);
        chest.Node.PunchAngle(10, 0.8f, 6);
        Confetti.Throw(popup, 50).Index = 1;
    }

    /// <summary>Moves across the sky repeatedly.</summary>
    private sealed class Drifting : Component
    {
        private const float Speed = 9,
            Way = 1000;

        public float Start { get; set; }

        /// <summary>
        /// The position comes from the clock, not from adding up steps, so the frame rate does not
        /// affect it. It runs from -500 to just under 500 and then jumps back, about every 111
        /// seconds. With Start at 840, after 20 seconds 840 + 180 = 1020 wraps to 20, which gives
        /// -480.
        /// </summary>
        protected override void OnFrame() => Node.Position = new((Start + Speed * (float)App.Clock.Time) % Way - Way / 2, Node.Position.Y);
    }
}
