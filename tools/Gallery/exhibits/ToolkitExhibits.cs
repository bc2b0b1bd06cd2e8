/*
 * Fills gallery pages with toolkit components, each placed in a small scene that gives it
 * something to react to. An exhibit method gets a page, calls Begin for the ground and the head,
 * and then lays out titled cards with Stage at fixed coordinates, counted from the top left.
 * Nothing is returned: what goes on after the method ends lives in components on the nodes, in
 * endless tweens, in a timer and in closures over local variables. Where something has to be
 * called again in each frame, a Ticker on the page does it.
 */
using System.Numerics;
using Engine;

namespace Velmora.Gallery;

/// <summary>Small components that screens are made of, each in use.</summary>
internal static class ToolkitExhibits
{
    /// <summary>
    /// Picked by index: Pictures takes the first three directly and needs at least that many, while
    /// Gestures wraps around at the length. Only odd numbers ask for a tone there, and because the
    /// length of five is odd as well, 1, 3, 5, 7 and 9 still reach Coral, Sky, Gold, Mint and
    /// Cream.
    /// </summary>
    private static readonly Rgba[] Tones = [Look.Gold, Look.Coral, Look.Mint, Look.Sky, Look.Cream];

    /// <summary>
    /// Each exhibit calls this before anything else, so the ground is on the page before the head
    /// and the cards are added to it.
    /// </summary>
    private static void Begin(Node page, string title, string subtitle)
    {
        page.Ground();
        page.AddPageHead(title, subtitle);
    }

    /// <summary>
    /// The title stands at y and the card begins 60 below it, so a stage takes up height + 60 and
    /// the caller must leave that much room: 130 + 60 + 330 ends at 520, and Fitters starts its
    /// second stage at 550. The card is what comes back, and things put on it are counted from its
    /// own corner.
    /// </summary>
    private static Node Stage(Node page, string title, float y, float height)
    {
        page.Text(title, TextStyle.Head, Look.Margin, y, Look.Content, 48);
        var stage = page.Put(title, Look.Margin, y + 60, Look.Content, height);
        stage.AddBox(Styles.Card);
        return stage;
    }

    /// <summary>
    /// The popup and the picture are built with the same size each time and only their surroundings
    /// or the mode differ, so a difference seen on the page comes from the fitting component.
    /// </summary>
    [Exhibit("toolkit/fitters", After = 1.2)]
    private static void Fitters(Node page)
    {
        Begin(page, "Things that fit", "On every screen, in every frame");
        var screens = Stage(page, "A popup on three screens", 130, 330);
        // The screens are 104, 36 and 20 wider than the popup of 116. Each is centred in the
        // card's height of 330, which is repeated here: a height of 270 gives y = 30, and 300
        // gives 15.
        foreach (var (x, width, height) in new[] { (30f, 220f, 270f), (282f, 152f, 270f), (490f, 136f, 300f) })
        {
            var screen = screens.Put("Screen", x, (330 - height) / 2, width, height);
            screen.AddBox(new BoxStyle { Fill = Look.Night9, Corner = 18 });
            var popup = new Node("Popup", screen);
            popup.Box.Size = new(116, 190);
            popup.AddBox(Styles.Paper with { Corner = 16, Lip = 5 });
            popup.Sprite("icons/gift-box", 18, 24, 80, 80);
            popup.Text("A gift!", TextStyle.Label, 0, 120, 116, 40, Align.Middle).Tone(Look.Ink);
            popup.Add(new PopupScaler { ReferenceRect = screen });
        }

        var frames = Stage(page, "A picture in its frame", 550, 220);
        // The frame is 208 / 100 = 2.08 times as wide as the picture but only 180 / 120 = 1.5
        // times as high, so fitting inside, covering and matching the width can't all agree. The
        // mask cuts off what reaches beyond the frame.
        foreach (
            var (x, mode) in new[]
            {
                (20f, ScaleToFitInParent.AspectMode.FitInParent),
                (246, ScaleToFitInParent.AspectMode.EnvelopeParent),
                (472, ScaleToFitInParent.AspectMode.MatchParentWidth),
            }
        )
        {
            var frame = frames.Put(mode.ToString(), x, 20, 208, 180);
            frame.AddBox(Styles.Well);
            frame.Add<Mask>().Corner = 24;
            var picture = new Node("Picture", frame);
            picture.Box.Size = new(100, 120);
            picture.AddBox(Styles.Tile(new Pair(Look.Sky, Look.Mint), 0));
            picture.Sprite("icons/star", 10, 20, 80, 80);
            picture.Add(new ScaleToFitInParent { Mode = mode });
        }

        page.Text("A head that stays", TextStyle.Head, Look.Margin, 860, Look.Content, 48);
        var window = page.Put("List", Look.Margin, 920, Look.Content, 580);
        window.Add<TapArea>();
        window.Add<Mask>().Corner = 24;
        // Both anchors lie on the window's top edge, so the rows take its width and hang down from
        // there, with a height of exactly 1500. That is 15 places of 100: 14 friends and one place
        // left free for the head.
        var rows = new Node("Rows", window);
        (rows.Box.AnchorMin, rows.Box.AnchorMax, rows.Box.Pivot) = (new(0, 1), Vector2.One, new(0.5f, 1));
        (rows.Box.Grow, rows.Box.Place) = (new(0, 1500), default);
        var scroll = window.Add<ScrollView>();
        scroll.Content = rows;
        var friends = PlayerBoard.Players(14).ToList();
        Node? standIn = null;
        for (var i = 0; i < friends.Count; i++)
        {
            // The third place gets an empty node instead of a friend, and friends from index 2 on
            // move down by one: friend 2 stands at 300 and friend 13 at 1400. The empty node
            // scrolls with the rows and so tells where the head belongs. With fewer than three
            // friends it would stay null.
            if (i == 2)
                standIn = rows.Put("Stand-in", 0, i * 100, Look.Content, 88);
            var row = rows.AddRow("Row", 0, (i < 2 ? i : i + 1) * 100, Look.Content, 88);
            Avatar.On(row.Put("Face", 16, 12, 64, 64), friends[i].Face);
            row.Text(friends[i].Name, TextStyle.Name, 100, 24, 500, 40).OneLine();
        }
        // The head is a child of the window and not of the rows, so scrolling doesn't carry it
        // along; its place comes from StickyHeader, which is given the empty node, the window and
        // the scroll view.
        var head = window.Put("Head", 0, 0, Look.Content, 88);
        var ground = head.Fill("Ground");
        ground.AddBox(
            new BoxStyle
            {
                Fill = Look.Night6,
                Corner = 24,
                Shadow = Styles.CardShadow,
            }
        );
        head.Text("Friends of friends", TextStyle.Head, 24, 18, 600, 52).Tone(Look.Gold);
        var sticky = head.Add<StickyHeader>();
        (sticky.ReferenceRect, sticky.ContainmentRect, sticky.ScrollRect) = (standIn, window, scroll);
        // Only the ground has the opacity group. The words are a child of the head beside it, so
        // they keep their full strength when the ground fades.
        sticky.TopFadeTarget = ground.Add<OpacityGroup>();
        // The empty node starts 200 below the top of the rows, so a scroll of 420 takes it well
        // past the window's edge and back. The rows are 1500 high in a window of 580, which leaves
        // 920 to scroll, and the tween stays within that.
        TweenExtensions
            .Value(scroll, () => scroll.Offset, offset => scroll.Offset = offset, new Vector2(0, 420), 2)
            .Ease(Ease.InOutSine)
            .Loops(-1, Loop.BackAndForth);
    }

    /// <summary>
    /// In each scene a size is changed from outside, by a tween, by longer words or by a tap on the
    /// opacity, and the component under show has to answer to it.
    /// </summary>
    [Exhibit("toolkit/sizes", After = 1)]
    private static void Sizes(Node page)
    {
        Begin(page, "As large as there is room", "What is inside follows");
        var shelf = Stage(page, "Four in a row", 130, 230).Put("Shelf", 30, 30, 640, 170);
        // Four cells of 140 and three gaps of 26 make 638, which just fits the shelf's 640. The
        // tween below narrows the shelf to 340, where cells of 140 no longer fit, so their size
        // has to be worked out anew.
        var grid = shelf.Add<Grid>();
        (grid.Columns, grid.Cell, grid.Spacing) = (4, new(140), new(26, 0));
        foreach (var thing in new[] { "trophy", "gift-box", "crown", "flame" })
            new Node(thing, shelf).Add<SpritePicture>().Key = "icons/" + thing;
        shelf.Add<AdjustGridLayoutCellSize>();
        TweenExtensions
            .Value(shelf, () => shelf.Box.Width, width => shelf.Box.Width = width, 340, 2)
            .Ease(Ease.InOutSine)
            .Loops(-1, Loop.BackAndForth);

        var sign = Stage(page, "Words that shrink once", 460, 330);
        string[] words = ["Hello!", "The fair opens at dusk", "Whoever comes first takes the largest balloon home"];
        // Each text is longer than the one before, while board and largest size stay the same. The
        // boards are 98 apart and 84 high, so the last ends at 24 + 196 + 84 = 304 on a card of
        // 330.
        for (var i = 0; i < words.Length; i++)
        {
            var board = sign.Put("Board", 30, 24 + i * 98, 640, 84);
            board.AddBox(Styles.Well);
            var text = new DynamicWidthText
            {
                Face = Face.Bold,
                Size = 50,
                SmallestSize = 16,
                Color = Look.Cream,
            };
            // The component is put on its node before it gets the words. By then there is a width
            // to measure against: the board's 640 less 16 on each side, which is 608.
            board.Fill("Words", 16).Add(text);
            text.Text = words[i];
        }

        var door = Stage(page, "A tap opens", 890, 230);
        // The group sits on the chest's own node and starts at 0.15, so the chest is faintly seen
        // before the tap and there is something left to fade.
        var prize = door.Sprite("icons/chest-gold", 440, 20, 190, 190).Node.Add<OpacityGroup>();
        prize.Alpha = 0.15f;
        var knob = door.AddButton("Open", ButtonKind.Primary, 40, 70, 300, 88).Node;
        // The fading component is told the group and the duration but no button. It shares its
        // node with the Button, which is added first.
        knob.Add<Button>();
        knob.Add(new FadeCanvasGroupButton { _target = prize, _fadeDuration = 0.6f });

        var pair = Stage(page, "One grows with the other", 1220, 250);
        var tree = pair.Put("Leader", 90, 25, 200, 200);
        tree.AddBox(Styles.Tile(new Pair(Look.Sky, Look.Mint), 24));
        var follower = pair.Put("Follower", 410, 75, 200, 100);
        follower.AddBox(Styles.Tile(new Pair(Look.Gold, Look.Coral), 24));
        // The two heights set the ratio: 200 in the leader stands for 100 in the follower, so the
        // leader's 80 at the end of the tween stands for 40. Both boxes begin with their middle at
        // 125 on the card, 25 + 100 and 75 + 50.
        var half = new RelativeHeight
        {
            Reference = tree,
            ReferenceHeight = 200,
            TargetHeight = 100,
        };
        follower.Add(half);
        TweenExtensions
            .Value(tree, () => tree.Box.Height, height => tree.Box.Height = height, 80, 1.6f)
            .Ease(Ease.InOutSine)
            .Loops(-1, Loop.BackAndForth);
        // The tween writes the leader's height and tells nobody, so the follower is brought up to
        // date by this call in each frame.
        page.Add<Ticker>().Do += half.UpdateRelativeHeight;
    }

    [Exhibit("toolkit/gestures", After = 2.5)]
    private static void Gestures(Node page)
    {
        Begin(page, "Swipes and falls", "Swipe the card, drag the strip");
        var card = Stage(page, "Swipe for the next", 130, 220);
        var friends = PlayerBoard.Players(12).ToList();
        var (face, name) = (
            Avatar.On(card.Put("Face", 40, 40, 140, 140), friends[0].Face),
            card.Text(friends[0].Name, TextStyle.SmallTitle, 216, 70, 440, 80).Shrink(26)
        );
        // Captured by the handler below, so the number outlives the method and carries over from
        // one swipe to the next.
        var shown = 0;
        card.Add<SwipeHandler>().OnSwipe += direction =>
        {
            // A step back is written as a step of Count - 1 forward, because in C# the remainder
            // of a negative number is negative and would be a bad index. With 12 friends, back
            // from 0 gives 11 % 12 = 11, and a swipe to the left from 11 gives 12 % 12 = 0. A
            // direction other than Left counts as a step back.
            shown = (shown + (direction == MoveDirection.Left ? 1 : friends.Count - 1)) % friends.Count;
            (face.Picture, name.Text) = (friends[shown].Face, friends[shown].Name);
            card.PunchPlace(new(direction == MoveDirection.Left ? -40 : 40, 0), 0.3f, 1);
        };

        page.Text("Across or down", TextStyle.Head, Look.Margin, 440, Look.Content, 48);
        var window = page.Put("List", Look.Margin, 500, Look.Content, 250);
        window.Add<Mask>().Corner = 24;
        // The outer list holds the three strips, and each strip gets a scroll view of its own
        // inside it. The list is kept in a variable because every strip's cover must be able to
        // pass a drag on to it.
        var list = Scrolling(window, new(0, 600), out var rows);
        for (var i = 0; i < 3; i++)
        {
            var strip = rows.Put("Strip", 0, i * 200, Look.Content, 184);
            strip.AddBox(Styles.Row);
            // The tiles need the extra width: the eighth ends at 16 + 7 * 172 + 160 = 1380. This
            // view is then limited to sideways movement, which leaves up and down to the list.
            var tiles = Scrolling(strip.Fill("Tiles"), new(700, 0), out var content);
            (tiles.Horizontal, tiles.Vertical) = (true, false);
            // Adding the strip's number shifts the pictures, so the strips start with reflex,
            // counting and puzzle3x3 and can be told apart while they move.
            for (var n = 0; n < 8; n++)
            {
                content.Sprite(
                    "tiles/" + new[] { "reflex", "counting", "puzzle3x3", "whichsign" }[(n + i) % 4],
                    16 + n * 172,
                    12,
                    160,
                    160
                );
            }

            // Added after the tiles, as a cover over the whole strip, so that one component meets
            // the drag and can choose between two targets: the common list for up and down, this
            // strip's own tiles for sideways.
            var over = strip.Fill("Finger");
            over.Add<TapArea>();
            over.Add(new DragDelegator { VerticalTarget = list, HorizontalTarget = tiles });
        }

        page.Text("What falls, falls as it looks", TextStyle.Head, Look.Margin, 780, Look.Content, 48);
        var stage = page.Put("World", Look.Margin, 840, Look.Content, 660);
        stage.AddBox(Styles.Ground(new Pair("#3A44A8", "#7C5BC9"), 44));
        stage.Add<Mask>().Corner = 44;
        // Places in this world are counted from the middle of the stage with y pointing up, unlike
        // the cards: the floor is at -330, half of the stage's 660, and the things start above 0
        // and fall.
        var world = stage.Fill("Root");
        world.Add<WorldRoot>();
        // Floor and side walls have a collider but no body and no picture. The sides are 1600 high
        // and so reach far above the visible stage, because the things start up there and would
        // otherwise leave sideways.
        foreach (var (x, y, width, height) in new[] { (0f, -330f, 700f, 20f), (-350, 0, 20, 1600), (350, 0, 20, 1600) })
        {
            var wall = new Node("Wall", world) { Position = new(x, y) };
            wall.Box.Size = new(width, height);
            wall.Add<Collider>();
        }
        string[] pictures = ["icons/star", "icons/gem-1", "icons/trophy", "icons/gift-box"];
        for (var i = 0; i < 22; i++)
        {
            // Remainders scatter the things without chance, so the heap starts the same each time.
            // For i = 5, 655 % 520 = 135 gives x = -125, 5 / 4 * 130 in whole numbers gives y =
            // 390, and the angle is 235. Four things share a height, and x stays between -260 and
            // 259, inside the walls.
            var thing = new Node("Thing", world) { Position = new(-260 + i * 131 % 520, 260 + i / 4 * 130), Angle = i * 47 };
            var body = thing.Add<Body>();
            (body.Kind, body.GravityScale) = (BodyKind.Free, 130);
            var hull = thing.Add<Collider>();
            if (i % 2 == 0)
            {
                thing.Box.Size = new(96);
                var picture = thing.Add<SpritePicture>();
                // Only even numbers come here, so i is halved first; i % 4 alone would give just 0
                // and 2 and leave out two of the pictures.
                picture.Key = pictures[i / 2 % pictures.Length];
                // The outline is taken from the loaded sprite, so the key has to be set before
                // this line, and a picture that isn't found would leave nothing to follow.
                hull.Follow(picture.Sprite!);
            }
            else
            {
                thing.Box.Size = new(130, 52);
                thing.AddBox(
                    new BoxStyle
                    {
                        Fill = Tones[i % Tones.Length],
                        Corner = 26,
                        TopLight = 4,
                    }
                );
                // The capsule matches what is drawn: a corner of 26 is half the height of 52, so
                // the box has round ends too.
                hull.Form = ColliderForm.Capsule;
            }
        }
    }

    /// <summary>
    /// The content is anchored to all four edges of the window, so its size is the window's plus
    /// what is given in more, and its pivot at the top left makes it start there. The caller fills
    /// the content through the out parameter and may narrow the directions on the view that is
    /// returned.
    /// </summary>
    private static ScrollView Scrolling(Node window, Vector2 more, out Node content)
    {
        content = new Node("Content", window);
        (content.Box.AnchorMin, content.Box.AnchorMax, content.Box.Pivot) = (Vector2.Zero, Vector2.One, new(0, 1));
        (content.Box.Grow, content.Box.Place) = (more, default);
        var scroll = window.Add<ScrollView>();
        scroll.Content = content;
        return scroll;
    }

    [Exhibit("toolkit/text", After = 1.5)]
    private static void Text(Node page)
    {
        Begin(page, "Words that come", "Typed, uncovered, tapped");
        var bubble = Stage(page, "Typed", 130, 360);
        Avatar.On(bubble.Put("Face", 28, 120, 120, 120), "avatars/zola");
        // The whole text is set at once; the animator is added afterwards to the label's node and
        // finds it complete.
        bubble
            .Text("Hello there! Nice to see you... The fair opens at dusk. Will you come?", TextStyle.Name.At(40), 180, 30, 490, 300)
            .Node.Add<TextAnimator>();

        var sign = Stage(page, "Uncovered", 580, 360);
        var ground = sign.Fill("Ground", 24);
        var paper = ground.AddBox(Styles.Paper with { Corner = 28 });
        var words = ground.Text(
            "Who plays <b>tonight</b> wins <color=#E2483D>double gems</color> until the lights go out.",
            TextStyle.Name.At(46),
            36,
            20,
            580,
            260,
            Align.Middle
        );
        // Without this the tags would be shown as letters. It is set before TextFX is added, which
        // works on the same label and is given the paper behind it and both colours.
        words.Rich = true;
        var uncovers = new TextFX
        {
            Background = paper,
            FontColor = Look.Ink,
            BackgroundColor = Rgba.White,
        };
        words.Node.Add(uncovers);

        var note = Stage(page, "Tapped", 1030, 280);
        // Created empty and before the links, because their callback writes into it. It is the
        // only sign on the page that a tap has arrived.
        var last = page.Text("", TextStyle.Label, Look.Margin, 1400, Look.Content, 40, Align.Middle).Tone(Look.Mint);
        // Answers an open request by writing the address down and returning true, so a tap in the
        // gallery shows its target and starts no browser or mail program.
        var links = new Links(open: address =>
        {
            last.Text = "Opens " + address;
            return true;
        });
        var rules = note.Text(
            "All about the fair stands <link=https://velmora.example/rules><color=#FFC53D><u>in the rules</u></color></link>, "
                + "and <link=mailto:help@velmora.example><color=#FFC53D><u>we are glad to help</u></color></link>.",
            TextStyle.Name.At(36),
            32,
            20,
            630,
            240,
            Align.Middle
        );
        rules.Rich = true;
        // TextLink is added through a scope of its own in which ILinks is the object above. The
        // binding holds for this one component and leaves the rest of the program alone.
        new Scope(null, bindings => bindings.Instance<ILinks>(links)).Add<TextLink>(rules.Node);
    }

    [Exhibit("toolkit/pictures", After = 1.2)]
    private static void Pictures(Node page)
    {
        Begin(page, "Rims, dots and patterns", "Nothing is squeezed");
        var shelf = Stage(page, "Chosen", 130, 240);
        string[] things = ["icons/trophy", "icons/gift-box", "icons/crown", "icons/flame"];
        for (var i = 0; i < things.Length; i++)
        {
            // The rim's node is filled in before the picture is added to the same place, and is
            // then told which node to go around. That is why Of is set in a second step.
            var place = shelf.Put("Place", 24 + i * 168, 46, 148, 148);
            var rim = place.Fill("Rim").Add<SelectionOutline>();
            rim.Of = place.Sprite(things[i], 0, 0, 148, 148).Node;
            rim.Color = Look.Cream;
            // A copy for each round is needed: a for loop has one i for all its closures, and
            // after the loop they would all read 4, which no remainder by 4 can equal, so no rim
            // would ever show.
            var turn = i;
            // Just one rim is on at a time, as the four tickers compute the same number and
            // compare it with their own turn. At time 2, 3.2 is cut to 3 and the flame is chosen;
            // a turn lasts 1 / 1.6 = 0.625. The ticker sits on the page and not on the node it
            // switches off.
            page.Add<Ticker>().Do += () => rim.Node.On = (int)(App.Clock.Time * 1.6) % things.Length == turn;
        }

        var ways = Stage(page, "Dotted", 460, 200);
        for (var i = 0; i < 3; i++)
        {
            var line = ways.Fill("Way").Add<LineStrip>();
            (line.Dotted, line.Color) = (true, Tones[i]);
            // Sixty points 11 apart run from -325 to 324, so the line is centred on its node. The
            // three lines lie at 56, 0 and -56 and swing by 20, so their middles never meet.
            line.Set([.. Enumerable.Range(0, 60).Select(n => new Vector2(n * 11 - 325, 56 - i * 56 + MathF.Sin(n / 6f) * 20))]);
            // From sets the start of the width, 6, 10 or 14, while the end is 20 for each, so the
            // dots can be compared at different widths in the same moment.
            TweenExtensions
                .Value(line, () => line.Width, width => line.Width = width, 20, 1.6f)
                .From(6 + i * 4)
                .Ease(Ease.InOutSine)
                .Loops(-1, Loop.BackAndForth);
        }

        var cloth = Stage(page, "Repeated", 750, 220);
        // Both pieces have the same height and differ only in width, so the narrow one should show
        // fewer stars and not thinner ones.
        foreach (var (x, width) in new[] { (20f, 420f), (460, 220) })
        {
            var piece = cloth.Put("Cloth", x, 20, width, 180);
            piece.Add<Mask>().Corner = 24;
            var pattern = piece.Fill("Pattern").Add<TexturePicture>();
            // The picture takes an image and not a sprite, so the star is first drawn into one of
            // 128 by 128.
            pattern.Image = Sprites.Get("icons/star")!.ToImage(128, 128);
            var tiler = new RawImageTiler
            {
                Ppu = 2,
                ForceFitHeight = true,
                CenterX = true,
            };
            pattern.Node.Add(tiler);
        }

        var signs = Stage(page, "Stretched in the middle", 1060, 330);
        // Runs down the card: each board moves it by its own height and 12 more, which gives 24,
        // 96 and 198. The last board ends at 308 on a card of 330.
        var y = 24f;
        foreach (var (width, height) in new[] { (650f, 60f), (480, 90), (240, 110) })
        {
            // The same sprite and the same border of 14 go on three very different shapes, so a
            // corner that was stretched along would be noticed at once.
            var board = signs.Put("Board", 25, y, width, height).Add<AutoPPUImage>();
            (board.Sprite, board.Border) = (Sprites.Get("bricks/brick-coral-small")!, 14);
            y += height + 12;
        }
    }

    [Exhibit("toolkit/anchors", After = 0.9)]
    private static void Anchors(Node page)
    {
        Begin(page, "Anchors that move", "Whatever the size of the stage");
        foreach (var (y, height) in new[] { (130f, 340f), (580, 200), (890, 540) })
        {
            // The title follows from the height: 540 is above 400 and Large, 340 is Wide, and 200
            // is Low because it isn't above 200. A new height is named by the same limits.
            var stage = Stage(
                page,
                height > 400 ? "Large"
                    : height > 200 ? "Wide"
                    : "Low",
                y,
                height
            );
            stage.Add<Mask>().Corner = 44;
            stage.Sprite("icons/trophy", 250, height / 2 - 80, 200, 160);
            // The curtains are added after the trophy, so they cover it, and they meet at 0.5 when
            // closed.
            var (left, right) = (Curtain(stage, 0, 0.5f), Curtain(stage, 0.5f, 1));
            // Only the inner edges move, from 0.5 to 0.12 and to 0.88; the y values repeat what
            // Curtain has set. As anchors are shares of the stage and not lengths, the same
            // numbers serve all three heights.
            new AnchorMaxTweenAction { anchorMax = new(0.12f, 1) }.CreateTween(left, 1.2f, -1, Loop.BackAndForth);
            new AnchorMinTweenAction { anchorMin = new(0.88f, 0) }.CreateTween(right, 1.2f, -1, Loop.BackAndForth);
        }

        static Node Curtain(Node stage, float from, float to)
        {
            var curtain = stage.Fill("Curtain");
            (curtain.Box.AnchorMin, curtain.Box.AnchorMax) = (new(from, 0), new(to, 1));
            curtain.AddBox(new BoxStyle { Fill = Look.Coral, FillTo = "#B93A36" });
            return curtain;
        }
    }

    [Exhibit("toolkit/charts", After = 0.5)]
    private static void Charts(Node page)
    {
        Begin(page, "Charts", "What somebody plays");
        var rounds = Stage(page, "Rounds by kind", 130, 560);
        // The amounts are plain counts and not shares. They add up to 3354, of which the 1234 for
        // Numbers are about 37 percent.
        rounds
            .Put("Pie", 160, 90, 380, 380)
            .Add<PieChartWidget>()
            .Init([
                new("Numbers", Look.Gold, 1234),
                new("Memory", Look.Sky, 820),
                new("Speed", Look.Coral, 610),
                new("Focus", Look.Mint, 402),
                new("Logic", Look.Cream, 288),
            ]);

        var curve = Stage(page, "Points in a week", 780, 240).Put("Curve", 30, 30, 640, 190).Add<UICurve>();
        // Points run from left to right, with both values between 0 and 1, so they don't depend on
        // the size of the node.
        curve.Curve = Curve.Through((0, 0.15f), (0.2f, 0.5f), (0.35f, 0.3f), (0.6f, 0.85f), (0.8f, 0.6f), (1, 0.95f));
        curve.Color = Look.Mint;

        var bars = Stage(page, "Days", 1110, 320);
        for (var i = 0; i < 7; i++)
        {
            // Bars are placed by their top, so the height is taken from 290 to let them stand on
            // one line: the tallest, 250, starts at 40. The gold one is picked by its index 5 and
            // not by comparing, so other heights need another index.
            var height = new[] { 90f, 150, 60, 210, 180, 250, 120 }[i];
            var bar = bars.Put("Bar", 42 + i * 90, 290 - height, 60, height).Add<UIPointedBar>();
            (bar.PointAspectRatio, bar.Color) = (2.4f, i == 5 ? Look.Gold : Look.Sky);
        }
    }

    [Exhibit("toolkit/particles", After = 3)]
    private static void Particles(Node page)
    {
        Begin(page, "Particles", "Out of the middle, or up and down");
        var glow = Stage(page, "Apart", 130, 480);
        // The middle of the shower, 350 and 240, is also the middle of the chest that is added
        // after it, so the stars come out from behind it.
        Shower(glow, "icons/star", ParticleWidget.MotionType.centrifuge, new(350, 240)).emitterSize = 160;
        glow.Sprite("icons/chest-gold", 250, 140, 200, 200);

        var toss = Stage(page, "Tossed", 700, 760);
        toss.Add<Mask>().Corner = 44;
        // The coins start around y = 560, within the gift box, which reaches from 500 to 720 and
        // is added later. The mask keeps those that fly too far off the page.
        var coins = Shower(toss, "icons/coin-1", ParticleWidget.MotionType.gravity, new(350, 560));
        (coins.timeBetweenParticles, coins.ParticleSize) = (0.12f, 64);
        toss.Sprite("icons/gift-box", 240, 500, 220, 220);

        // The place is the middle of the shower, hence half of its 100 is taken off. The widget is
        // returned so that the caller can set what differs, such as the size or the pace.
        static ParticleWidget Shower(Node stage, string picture, ParticleWidget.MotionType motion, Vector2 place)
        {
            var shower = stage.Put("Shower", place.X - 50, place.Y - 50, 100, 100).Add<ParticleWidget>();
            (shower.Particle, shower.motionType) = (Sprites.Get(picture), motion);
            return shower;
        }
    }

    [Exhibit("toolkit/motions", After = 1.3)]
    private static void Motions(Node page)
    {
        Begin(page, "Signs of life", "Each plays by itself");
        var y = 130f;
        foreach (var type in new[] { WidgetReveal.RevealType.scaleIn, WidgetReveal.RevealType.slideFromRight })
        {
            var row = Stage(page, type == WidgetReveal.RevealType.scaleIn ? "One after another" : "From the side", y, 170);
            row.Add<Mask>().Corner = 44;
            // Filled completely before the reveal is created, in the order from left to right. The
            // index from Select matches the place in the list, so the avatar goes on the face just
            // added.
            var faces = new List<Node>();
            foreach (var (friend, i) in PlayerBoard.Players(5).Select((friend, i) => (friend, i)))
            {
                faces.Add(row.Put("Face", 26 + i * 132, 25, 120, 120));
                Avatar.On(faces[i], friend.Face);
            }
            row.Add(new WidgetReveal { widgets = faces, revealType = type });
            y += 250;
        }

        var life = Stage(page, "Alive", 640, 220);
        life.Sprite("icons/gem-1", 30, 50, 120, 120).Node.Add<Breathe>();
        life.Sprite("icons/star", 190, 50, 120, 120).Node.Add(new Breathe { zoom = false, blink = true });
        // Three frames at 3 a second make one round a second. The node already shows the coin,
        // which is also the first frame.
        var book = life.Sprite("icons/coin-1", 350, 50, 120, 120).Node;
        book.Add(
            new FlipbookAnimation { Fps = 3, Frames = [.. new[] { "coin-1", "gem-1", "xp-1" }.Select(key => Sprites.Get("icons/" + key)!)] }
        );
        var lamp = life.Sprite("icons/flame", 510, 50, 120, 120).Node;
        // The blinker sits on the card and gets the lamp as its target, so it isn't on the node
        // that it blinks.
        life.Add<SceneObjectBlinker>().BlinkTarget = lamp;

        var fire = Stage(page, "On fire", 940, 200).Put("Fireball", 290, 50, 120, 120);
        var flames = fire.Put("Flames", 0, 0, 120, 40);
        var flame = flames.Put("Flame", 42, 0, 36, 36);
        flame.AddBox(new BoxStyle { Fill = Look.Gold, Corner = 18 });
        // Switched off, so the flame itself isn't seen where it stands. It is handed over below as
        // the shape of the trail, with its parent as the place for the trail's particles.
        flame.On = false;
        fire.Fill("Ball")
            .AddBox(
                new BoxStyle
                {
                    Fill = "#FF9A3D",
                    FillTo = Look.Coral,
                    Corner = 60,
                }
            );
        fire.Add(
            new FireBallAnimations
            {
                MainShape = fire,
                FirstCircle = Glow(Look.Gold),
                SecondCircle = Glow(Look.Cream),
                TrailShape = flame,
                TrailParticlesParent = flames,
            }
        );

        // Half transparent, and round because the corner of 17 is half of 34. It puts its node
        // into the fireball, so it can only be called once fire has been assigned.
        Node Glow(Rgba color)
        {
            var glow = new Node("Glow", fire);
            glow.Box.Size = new(34);
            glow.AddBox(new BoxStyle { Fill = color.WithAlpha(0.5f), Corner = 17 });
            return glow;
        }

        var stage = Stage(page, "The next page", 1220, 200);
        stage.Add<Mask>().Corner = 44;
        var content = stage.Fill("Content");
        content.AddBox(Styles.Tile(new Pair(Look.Sky, Look.Night6), 0));
        // The number is shared with the timer below and must begin at 1 to agree with the first
        // text and the first medal.
        var (prize, number) = (content.Sprite("icons/medal-1", 60, 30, 140, 140), 1);
        var words = content.Text("Reward 1", TextStyle.Title, 240, 60, 420, 80);
        var pages = FakeTransitioner.On(stage, content);
        // The change is made inside DoTransition, so the transitioner decides when the content
        // turns over. The timer belongs to the app and not to the page; tying it to the life of
        // the transitioner ends it there, before it could write to nodes that are gone.
        App.Timers.After(
                1.2,
                () =>
                    pages.DoTransition(() =>
                    {
                        // The number is raised here, and the medal in the next line relies on it.
                        // There are three medals: 2 gives medal 2, 3 gives medal 3, and 4 gives 3
                        // % 3 + 1 = 1 again.
                        words.Text = $"Reward {++number}";
                        prize.Key = $"icons/medal-{(number - 1) % 3 + 1}";
                    }),
                repeatEvery: 1.2
            )
            .In(pages.UntilDestroyed);
    }

    [Exhibit("toolkit/in-step", After = 5)]
    private static void InStep(Node page)
    {
        Begin(page, "In step", "One leads, the other follows");
        var meadow = Stage(page, "Wandering, with a companion", 130, 520);
        meadow.Add<Mask>().Corner = 44;
        // The ring gets no size of its own; that comes from the star through RectSync, which can
        // be added only once the star exists. Its corner of 70 is half of the star's 140 and makes
        // it a circle, so the two have to change together.
        var ring = new Node("Ring", meadow);
        ring.AddBox(
            new BoxStyle
            {
                Fill = Look.Gold.WithAlpha(0.25f),
                Border = 5,
                BorderColor = Look.Gold,
                Corner = 70,
            }
        );
        var star = new Node("Star", meadow);
        star.Box.Size = new(140);
        star.Add<SpritePicture>().Key = "icons/star";
        star.Add<MovementInsideParent>();
        ring.Add<RectSync>().ReferenceRect = star;
        // Six more wanderers of 70 to 120, each with its own movement and none with a ring, show
        // that the ring keeps to the star.
        for (var i = 0; i < 6; i++)
        {
            var other = new Node("Other", meadow);
            other.Box.Size = new(70 + i * 10);
            other.Add<SpritePicture>().Key = $"icons/{new[] { "gem-1", "coin-1", "xp-1" }[i % 3]}";
            other.Add<MovementInsideParent>();
        }

        var sizes = Stage(page, "As large as that", 740, 260);
        var leader = sizes.Put("Leader", 80, 30, 200, 200);
        leader.AddBox(Styles.Tile(new Pair(Look.Sky, Look.Mint), 24));
        leader.GrowTo(new(280, 120), 1.4f).Ease(Ease.InOutSine).Loops(-1, Loop.BackAndForth);
        var follower = sizes.Put("Follower", 440, 30, 200, 200);
        follower.AddBox(Styles.Tile(new Pair(Look.Coral, Look.Gold), 24));
        follower.Add<SizeSync>().Source = leader;

        page.Text("Type here, it is said there", TextStyle.Head, Look.Margin, 1090, Look.Content, 48);
        var first = page.AddInput("Your words", Look.Margin, 1150, Look.Content);
        page.AddInput("Tab leads here", Look.Margin, 1236, Look.Content);
        first.Field.Text = "Hello, fair!";
        var echo = page.Text("", TextStyle.Title, Look.Margin, 1340, Look.Content, 100, Align.Middle).Shrink(28).Tone(Look.Mint);
        // The label that shows the typed words is found by its text, so the field has to be filled
        // before this line. Afterwards the reference is kept, and the search isn't repeated while
        // somebody types.
        echo.Node.Add<TextSync>().Source = first.Node.FindChildren<Label>().Find(label => label.Text == first.Field.Text);
    }

    /// <summary>Runs an action of the exhibit in every frame.</summary>
    private sealed class Ticker : Component
    {
        /// <summary>
        /// Handlers stay as long as the component does, as nothing here takes them off again.
        /// Without a handler a frame does nothing.
        /// </summary>
        public event Action? Do;

        protected override void OnFrame() => Do?.Invoke();
    }
}
