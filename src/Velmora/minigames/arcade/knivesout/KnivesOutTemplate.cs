/*
 * Builds the scene of the knife throwing game, registers the art for its wheels and knives, and
 * fills the tabs in which a player changes them. BuildController adds MG_KnivesOut to the board
 * and hands it the nodes, emitters and templates it works with, so a field left out here stays
 * null in the game. The wheel and knife art nodes are left empty, because the controller loads the
 * chosen art into them before each round. The asset keys link the templates, the tabs and the
 * defaults of the config.
 */
using System.Numerics;

namespace Velmora;

public sealed class KnivesOutTemplate : MinigameAssetLocation
{
    /// <summary>
    /// Wheel is the size in which wheel and knives are laid out, Room the space they are scaled to
    /// fill: 490 / 400 = 1.225. Half of Wheel has to equal _radius in MG_KnivesOut, where a flight
    /// ends.
    /// </summary>
    private const float Wheel = 400,
        Room = 490,
        Knife = 200,
        Tray = 408,
        TrayHeight = 216;
    private static readonly Vector2 Middle = new(0, 120),
        Ready = new(0, -628);

    public override string key => "knivesout";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_KnivesOut();

    public override Node BuildController()
    {
        var board = GameBoard.New(key, out var background);
        board.AddFairView(view: FarView.Carousel);
        // A tap anywhere throws.
        background.Hits = true;
        // Replaces the default of 30. Two knives clash when they are less than 17 degrees apart.
        var game = board.Add<MG_KnivesOut>();
        // The heads of the knives may overlap a little behind the wheel, but the visible tails never do.
        game.knifeAngleSpan = 34;
        var world = board.Fill("World");
        game._camera = new Node("Camera", world).Add<Camera>();
        game.lamp = world.PutMiddle("Lamp", Middle, 920).Add<Lamp>();
        game.lamp.Strength = 0.5f;

        var trayPlace = new Vector2(-146, Ready.Y);
        world.PutMiddle("Tray", trayPlace, Tray, TrayHeight).AddBox(new BoxStyle { Fill = Look.Ink.WithAlpha(0.2f), Corner = 44 }).Hits =
            false;
        // The tray shows five knives. The others come in from beyond its edge.
        var window = world.PutMiddle("Window", trayPlace, Tray - 40, TrayHeight + 50);
        // Cuts off the queue at the edge of the tray. A thrown knife is moved to another parent,
        // which frees it from this mask.
        window.Add<Mask>();
        // The holder is shifted by Ready - trayPlace = (146, 0), so its origin lies exactly below
        // the middle of the wheel and the next knife waits at zero.
        game.knifeSPTtempate = BuildKnife(window.PutMiddle("Knives", Ready - trayPlace, Wheel));

        // The sweets fly behind the wheel, so that the gaps stay visible.
        game.sweets = Sweets(world.PutMiddle("Sweets", Middle, 1));
        // Four nested nodes keep the changes apart: the first gives the space, the second is
        // scaled and jumps, the third turns, and the last holds art that can be swapped or hidden
        // without touching the knives beside it.
        game._circleParent = world.PutMiddle("Wheel", Middle, Room);
        game._circleCenter = game._circleParent.PutMiddle("Centre", Vector2.Zero, Wheel);
        game._circleRotation = game._circleCenter.PutMiddle("Turning", Vector2.Zero, Wheel);
        game.wheelGRP = game._circleRotation.PutMiddle("Art", Vector2.Zero, Wheel);
        // Half of Room below the middle is the lower rim of the scaled wheel, where the knives
        // strike.
        game.sparks = Sparks(world.PutMiddle("Sparks", Middle - new Vector2(0, Room / 2), 1));

        var burst = world.PutMiddle("Burst", Middle, 1);
        // Same factor as FitWheel gives the wheel, so the pieces match its size.
        burst.Scale = new(Room / Wheel);
        // A node of its own, because the burst moves it down and the next round sets it back to
        // zero, while its parent stays on the wheel.
        game.explosionParentTF = burst.PutMiddle("Pieces", Vector2.Zero, 1);
        game.explosionTFtemplate = game.explosionParentTF.PutMiddle("Piece", Vector2.Zero, 170).Add<SpritePicture>();
        (game.explosionTFtemplate.Key, game.explosionTFtemplate.Hits) = ("knives/wheel-piece", false);
        game.explosionSFX = "wheelBurst";
        game._canvas = world.PutMiddle("Fallen", Vector2.Zero, 1);
        game.praise = Praise.Build(world, 92);
        game.penguin = board.AddStand(480, "penguin")[0];
        game._scoreBubbleTarget = board.Put("Points", 610, 1210, 0, 0);
        return board;
    }

    private static KnifeWG BuildKnife(Node holder)
    {
        var node = holder.PutMiddle("Knife", Vector2.Zero, Knife);
        var knife = node.Add<KnifeWG>();
        // Made before the art, so that it lies behind it.
        knife.wind = node.Fill("Wind");
        knife.wind.On = false;
        for (var i = -1; i <= 1; i++)
        {
            // For i = -1, 0 and 1 this gives lines at x = -24, 0 and 24. The middle one is longer
            // and hangs lower, and all lie below the knife, which flies upwards.
            var line = knife.wind.PutMiddle("Line", new(i * 24, i == 0 ? -150 : -134), 7, i == 0 ? 70 : 46);
            line.AddBox(new BoxStyle { Fill = Rgba.White.WithAlpha(0.75f), Corner = 4 }).Hits = false;
        }
        knife.art = node.Fill("Art");
        return knife;
    }

    private static Emitter Sparks(Node node)
    {
        var sparks = node.Add<Emitter>();
        (sparks.Life, sparks.Speed, sparks.Direction) = (new(0.25f, 0.5f), new(200, 520), new(190, 350));
        (sparks.Size, sparks.Colors, sparks.Pull) = (new(8, 18), [Look.Gold, Look.Cream, Look.Coral], new(0, -900));
        return sparks;
    }

    private static Emitter Sweets(Node node)
    {
        var sweets = node.Add<Emitter>();
        sweets.Sprite = Sprites.Get("knives/lollipop");
        (sweets.Life, sweets.Speed, sweets.Direction) = (2.2f, new(500, 1250), new(35, 145));
        (sweets.Size, sweets.Growth, sweets.EndAlpha) = (new(70, 130), 1, 1);
        (sweets.Spin, sweets.Pull) = (new(-260, 260), new(0, -1500));
        return sweets;
    }
}

/// <summary>Wheels and knives of the game.</summary>
internal static class KnivesOutAssets
{
    public const string StockWheel = "KO_wheel02",
        StockKnife = "KO_throws06";

    /// <summary>
    /// Keys offered in the tabs. Each needs a method below with the same key in its Template
    /// attribute.
    /// </summary>
    public static readonly string[] Wheels = [StockWheel, "KO_wheel01", "KO_wheel03"],
        Knives = [StockKnife, "KO_throws01", "KO_throws02"];

    [Template(StockWheel)]
    private static Node Wheel() => PictureAsset.New("knives/wheel");

    [Template("KO_wheel01")]
    private static Node Lollipop() => PictureAsset.New("knives/lollipop");

    [Template("KO_wheel03")]
    private static Node Doughnut() => PictureAsset.New("knives/doughnut");

    [Template(StockKnife)]
    private static Node Dart() => PictureAsset.New("knives/dart");

    [Template("KO_throws01")]
    private static Node Arrow() => PictureAsset.New("knives/arrow");

    [Template("KO_throws02")]
    private static Node Sword() => PictureAsset.New("knives/sword");
}

public sealed class ModPanelBuilder_KnivesOut : ModPanelBuilder<MG_KnivesOut.KnivesOutConfig, MG_KnivesOut.IModData>
{
    public override Task BuildTabs(ModPanelTabBuilder tabs) =>
        Task.WhenAll(
            BuildObjectTab(
                tabs,
                "Target",
                0,
                KnivesOutAssets.Wheels,
                wheel => _moddedConfig.wheelInfo = wheel,
                ownPictures: true,
                present: _moddedConfig.wheelInfo
            ),
            BuildObjectTab(
                tabs,
                "Dart",
                1,
                KnivesOutAssets.Knives,
                knife => _moddedConfig.projectileInfo = knife,
                present: _moddedConfig.projectileInfo
            ),
            BuildBackgroundTab(
                tabs,
                "Background",
                2,
                (gradient, image) =>
                {
                    // A missing gradient keeps the present one, whereas a missing image on the
                    // next line removes the picture.
                    _moddedConfig.gradient = gradient ?? _moddedConfig.gradient;
                    _moddedConfig.backgroundInfo = image;
                }
            )
        );
}
