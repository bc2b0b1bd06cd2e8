/*
 * Plays the effects of the minigames on a bare page, without a running game. Each exhibit first
 * calls Board for the ground and a scope with the game services, then builds its nodes once. Again
 * restarts one-off effects on those same nodes, while tweens and some timers loop by themselves.
 * Exhibits that take services from the scope for their later work leave it open, and those that
 * only need the ground dispose of it at once.
 */
using System.Numerics;
using Engine;

namespace Velmora.Gallery;

/// <summary>The effects of the minigames, each repeated. Use "film" to see how they move.</summary>
internal static class EffectExhibits
{
    private const double Every = 1.2;

    /// <summary>
    /// The ground fills the page, so call this before adding other nodes.
    /// </summary>
    private static Scope Board(Node page)
    {
        page.Fill("Ground").Add<BoardGround>();
        return new Scope(null, DevSceneInstaller.InstallBindings);
    }

    /// <summary>
    /// Runs the effect at 0, 1.2, 2.4 seconds and so on. Nodes created inside the effect would pile
    /// up with each round, so build them outside and pass only what starts the animation.
    /// </summary>
    private static void Again(Action effect)
    {
        effect();
        App.Timers.After(Every, effect, Every);
    }

    /// <summary>
    /// A width of 670 starting at 40 leaves 40 on the right of a page 750 wide, which centres the
    /// text.
    /// </summary>
    private static void Note(Node page, string text, float y) => page.Text(text, TextStyle.Strong, 40, y, 670, 40, Align.Middle);

    [Exhibit("effects/bursts", After = 0.2)]
    private static void Bursts(Node page)
    {
        using var scope = Board(page);
        var answer = page.AddAnswer("Yes", ButtonKind.Positive, Material.Icons.MaterialIconKind.CheckBold, 205, 180, 340, 250).Node;
        var burst = page.Add<ParticlesBurst>();
        Note(page, "An answer", 470);

        var brick = page.Put("Brick", 305, 690, 140, 70);
        brick.AddBox(
            new BoxStyle
            {
                Fill = Look.Coral,
                Corner = 14,
                Lip = 8,
                LipColor = Look.CoralLip,
            }
        );
        var chips = page.Add<ParticlesBurst_Sprites>();
        Note(page, "A brick", 850);

        var bomb = page.Put("Bomb", 310, 1090, 130, 130);
        // A corner of 65 is half the side of 130, which makes the box a circle.
        bomb.AddBox(new BoxStyle { Fill = Look.Ink, Corner = 65 });
        var explosion = page.Add<ParticlesBurst_Sprites>();
        explosion.SetColors([Look.Gold, Look.Coral, Look.Cream]);
        Note(page, "A bomb", 1400);
        Again(() =>
        {
            burst.AnimateParticleFX(answer, 0, 0.3f, 179, true);
            chips.AnimateParticleFX(brick, 0, 0.3f, 80, false, false);
            explosion.ExplodeParticleFX(bomb, 0.1f, 0.3f, 260, false);
        });
    }

    [Exhibit("effects/trails", After = 0.2)]
    private static void Trails(Node page)
    {
        Board(page).Dispose();
        var spawner = page.Fill("Trails").Add<ParticleTrailSpawner>();
        Again(() =>
        {
            spawner.CreateAndAnimateTrail(new(-250, -300), new(200, 500), Look.Gold, 26);
            spawner.CreateAndAnimateTrail(new(250, -300), new(-200, 400), Look.Sky, 18);
        });
        Note(page, "From the bubble to the score", 1090);

        var comet = new Node("Comet", page);
        var trail = comet.Add<Trail>();
        (trail.StartWidth, trail.EndWidth, trail.Life, trail.StartColor) = (16, 16, 1, Look.Cream);
        comet.Add<TrailFlicker>().Trail = trail;
        comet.Position = new(-300, -500);
        // Loops without end by itself. Passing it to Again would start another tween on the same
        // node every 1.2 seconds.
        comet.MoveTo(new(300, -500), 2).Ease(Ease.InOutSine).Loops(-1, Loop.BackAndForth);
        Note(page, "A flickering one", 1320);
    }

    [Exhibit("effects/answers", After = 0.5)]
    private static void Answers(Node page)
    {
        using var scope = Board(page);
        // ToArray creates the two tiles now, and once. Left as a lazy query, each pass over it
        // would add new tiles to the page.
        var tiles = new[] { "7", "5" }
            .Select(
                (text, i) =>
                {
                    var tile = page.AddAnswerTile(text);
                    // The tiles cover 75 to 355 and 395 to 675, which leaves 40 between them and
                    // 75 at either side.
                    tile.Node.At(75 + i * 320, 200, 280, 280);
                    tile.Text = text;
                    return tile.Node;
                }
            )
            .ToArray();
        var marks = AnswerPointerWG.New(page);
        var celebration = AnswerCelebrationWG.New(page);
        celebration.Node.Box.Place = new(0, -200);
        Again(() =>
        {
            marks.Show(tiles[0], tiles[1]);
            celebration.Animate(0.1f);
        });
    }

    /// <summary>Grids of several sizes. Each tile shows different contents.</summary>
    [Exhibit("effects/answer-grids", After = 0.9)]
    private static void AnswerGrids(Node page)
    {
        using var scope = Board(page);
        // The two lower grids share the width of the upper ones: 340 + 20 + 340 is 700.
        AnswerGrid[] grids =
        [
            page.AddAnswers(25, 60, 700, 250, 3, corner: 200),
            page.AddAnswers(25, 340, 700, 500, 5),
            page.AddAnswers(25, 870, 340, 640, 7),
            page.AddAnswers(385, 870, 340, 640, 12),
        ];
        foreach (var grid in grids)
        {
            scope.Inject(grid.Node);
            for (var i = 0; i < grid.Tiles.Count; i++)
            {
                var tile = grid.Tiles[i];
                // Four kinds of contents take turns. Tiles 0, 4 and 8 show the numbers 20, 24 and
                // 28. The grid of 3 ends before the violet kind, and the grid of 12 shows each
                // kind three times.
                if (i % 4 == 0)
                    tile.Text = (20 + i).ToString(System.Globalization.CultureInfo.InvariantCulture);
                else if (i % 4 == 1)
                    tile.Sign = Material.Icons.MaterialIconKind.Star;
                else if (i % 4 == 2)
                    tile.Sprite = "fruits/cherry";
                else
                    tile.Color = Look.Violet;
            }
        }
        Again(() =>
        {
            foreach (var grid in grids)
                grid.PopIn(apart: 0.04f);
        });
    }

    [Exhibit("effects/bonus-points")]
    private static void BonusPoints(Node page)
    {
        Board(page).Dispose();
        (string, string, bool)[] rows = [("Bricks", "2,450", false), ("Balls left", "300", false), ("No ball lost", "1,000", true)];
        for (var i = 0; i < rows.Length; i++)
        {
            var row = BonusPointsWidget.New(page);
            // The rows sit at 130, 14 and -102.
            row.Node.Box.Place = new(0, 130 - i * 116);
            row.Setup(rows[i].Item1, rows[i].Item2, rows[i].Item3);
        }
    }

    /// <summary>A camera that moves over endless grass, and a sky behind the hills.</summary>
    [Exhibit("effects/grounds", After = 0.5)]
    private static void Grounds(Node page)
    {
        var scope = Board(page);
        Sprites.Get("CR_Tiled_Grass");
        var window = page.Fill("Window");
        var world = new Node("World", window);
        var camera = new Node("Camera", world).Add<Camera>();
        // The ground follows the camera only once it has been created, so the stretch is added in
        // the callback, which is registered before Submit starts the request.
        _ = scope
            .Get<ConfigurableMinigameAssetManager>()
            .Create<CarRacingBackground>(new() { key = CarRacingBackground.Key }, world)
            .OnComplete(ground => ground.Node.Add<RectTransformCameraStretch>().SetTargetCamera(camera))
            .Submit();
        // One change of size takes 3 seconds and one trip of the camera 12, so four size changes
        // fit in each trip and the grass is seen at many sizes and places.
        TweenExtensions
            .Value(camera, () => camera.Size, size => camera.Size = size, 1100, 3)
            .Ease(Ease.InOutSine)
            .Loops(-1, Loop.BackAndForth);
        camera.Node.MoveTo(new(0, 3000), 12).Ease(Ease.Linear).Loops(-1, Loop.BackAndForth);
        var fox = new Node("Fox", world) { Position = new(100, 300) };
        fox.Box.Size = new(160);
        fox.Add<SpritePicture>().Key = "critters/fox";

        // Belongs to the page and not to the world, so it is no part of the scene that the camera
        // travels over.
        var sky = page.Put("Sky", 0, 0, 750, 600).Add<GradientMesh>();
        sky.Setup(new Gradient([new("#FFB36B", 0), new("#C13F9A", 0.4f), new("#343D97", 1)]));
    }

    [Exhibit("effects/cards", After = 0.5)]
    private static void Cards(Node page)
    {
        var scope = Board(page);
        var collections = scope.Get<CardCollectionManager>().GetAllCollections<CardCollection>(12);
        var grid = page.Put("Cards", 40, 200, 670, 1200);
        MG_GridSizer.On(grid).Init(4, 6);
        for (var i = 0; i < 24; i++)
        {
            // The division comes first, so the four cards of a row share a collection. With 5
            // collections, the sixth row (i from 20 to 23) would start again at collection 0. An
            // empty list would fail here with a division by zero.
            var cards = collections[i / 4 % collections.Count];
            var card = scope.Get<MG_card.CardFactory>().Create(grid, cards.CardType);
            card.CardCollection = cards;
            card.index = i % 4 * 2;
            card.NotifyOnClick(tapped => tapped.flip(tapped.flipped));
            // The last card of each row flips by itself, first after 0.5 seconds and then every
            // 1.5; the others wait for a click. The variable card is new in each pass, so each
            // timer keeps its own card, and flipped is read when the timer fires.
            if (i % 4 == 3)
                App.Timers.After(0.5, () => card.flip(card.flipped), 1.5);
        }
    }

    /// <summary>Icons of assets as in the pickers. The colours of the large one change all the time.</summary>
    [Exhibit("effects/asset-icons", After = 0.5)]
    private static void AssetIcons(Node page)
    {
        var scope = Board(page);
        var content = scope.Get<ContentStore>();
        var presets = content.Asset<ConfigurableAssetPresetCollection>(Kites.Collection)!.presetList;
        var assets = scope.Get<ConfigurableMinigameAssetManager>();
        for (var i = 0; i < presets.Count; i++)
        {
            // Five cells to a row, 120 wide in steps of 132. Preset 7 lands in column 2 of row 1,
            // at 314 and 372.
            var cell = page.Put("Cell", 50 + i % 5 * 132, 240 + i / 5 * 132, 120, 120);
            cell.AddBox(Styles.Paper);
            // A null icon is allowed here and gives the picture no texture. The large one below
            // needs its icon, since it is updated again and again.
            assets.RequestAssetIcon(presets[i].Info, icon => cell.Fill("Icon", 8).Add<LivePicture>().Of = icon?.texture);
        }
        assets.RequestAssetIcon(
            presets[0].Info,
            icon =>
            {
                page.Put("Large", 175, 760, 400, 400).Add<LivePicture>().Of = icon!.texture;
                // Lives outside the effect so that it keeps counting between rounds. The remainder
                // wraps it: with 3 presets the order is 0, 1, 2, 0. The picture is not assigned
                // again, as UpdateAssetIcon works on the icon it already shows.
                var next = 0;
                Again(() => assets.UpdateAssetIcon(icon, presets[next++ % presets.Count].Info));
            }
        );
    }
}
