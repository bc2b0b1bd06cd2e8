using System.Numerics;

namespace Velmora;

public sealed class ShootUpTemplate : MinigameAssetLocation
{
    private const float Hero = 240,
        Enemy = 140,
        Explosion = 210;

    /// <summary>Height of the muzzle. Targets and their shots have to reach it.</summary>
    private const float HeroY = -350;

    public override string key => "shootup";

    public override Node BuildController()
    {
        var board = GameBoard.New(key, out var background);
        board.AddFairView(view: FarView.Slide);
        (background.Gradient, background.Hits) = (new("#6BDEF9", "#9C74E8"), true);
        var game = board.Add<MG_ShootUp>();
        // Slow enough that players have to aim each ball.
        game.bulletsPerSecond = 0.12f;
        game.gestureControlArea = board.Add<CarRacingControlWG>();
        game.backgroundIM = BuildClouds(board);
        var world = board.Fill("World");
        game._camera = new Node("Camera", world) { Position = new(0, 165) }.Add<Camera>();

        game.party = world.Fill("Party");
        game.enemyTemplate = BuildEnemy(world);
        // The tips of the drawings are at the positions of the bullets.
        game.enemyBulletTemplate = Bullet(world, "bullet-enemy", 96, 13);
        // Targets that pass the cannon dive behind the counter.
        BuildCounter(world);
        game.bulletGRP = world.PutMiddle("Bullets", Vector2.Zero, 1);
        game.heroBulletTemplate = Bullet(game.bulletGRP, "bullet-hero", 70, -14);
        game.heroTF = world.PutMiddle("Hero", new(0, HeroY), 1);
        game.heroIM = Picture(game.heroTF, "hero", Hero, new(0, -0.4f * Hero));
        game.explosion = Picture(game.heroTF, "explosion-3", Hero, new(0, -0.4f * Hero));

        game.sparks = world.PutMiddle("Sparks", Vector2.Zero, 1).Add<Emitter>();
        (game.sparks.Life, game.sparks.Speed, game.sparks.Size) = (new(0.3f, 0.6f), new(150, 520), new(10, 22));
        (game.sparks.Colors, game.sparks.Pull) = ([Look.Gold, Look.Coral, Look.Cream], new(0, -700));
        game.fireworks = world.PutMiddle("Fireworks", Vector2.Zero, 1).Add<Emitter>();
        (game.fireworks.Life, game.fireworks.Speed, game.fireworks.Size) = (new(0.6f, 1.1f), new(120, 480), new(14, 32));
        (game.fireworks.Colors, game.fireworks.Pull) = (ParticleEffect.Party, new(0, -350));
        // The last shots are still in the air when a game is won. The text covers them.
        game.praise = Praise.Build(world, 84);
        BuildBank(board, "#B4EEFC", 418, 62);
        BuildBank(board, "#4DB2EA", 394, 0);
        game.tally = ShootUpTally.Build(board, MG_ShootUp.Fleets);
        // Points fly from the prize to the score.
        game._scoreBubbleTarget = board.Put("Points", 405, 253, 0, 0);
        return board;
    }

    private static void BuildCounter(Node world)
    {
        const float top = -480,
            height = 250;
        var counter = world.PutMiddle("Counter", new(0, top - height / 2), Look.Width + 60, height);
        counter.AddBox(new BoxStyle { Fill = "#7E4420" }).Hits = false;
        counter.Put("Board", 0, 0, Look.Width + 60, 66).AddBox(new BoxStyle { Fill = "#C77A3C", TopLight = 5 }).Hits = false;
    }

    private static ShootUpEnemyWG BuildEnemy(Node world)
    {
        var enemy = world.PutMiddle("Enemy", Vector2.Zero, Enemy).Add<ShootUpEnemyWG>();
        enemy.explosion = Picture(enemy.Node, "explosion-2", Explosion, Vector2.Zero);
        enemy.image = Picture(enemy.Node, "enemy-duck", Enemy, Vector2.Zero);
        return enemy;
    }

    private static ShootUpBullet Bullet(Node parent, string sprite, float side, float y)
    {
        var bullet = parent.PutMiddle("Bullet", Vector2.Zero, 1).Add<ShootUpBullet>();
        bullet.image = Picture(bullet.Node, sprite, side, new(0, y));
        return bullet;
    }

    /// <summary>Two equal skies on top of each other. They slide down by the height of one and start again.</summary>
    private static Node BuildClouds(Node board)
    {
        var sky = board.Fill("Sky");
        sky.Add<Mask>();
        // The node stands on the lower edge.
        var clouds = sky.PutMiddle("Edge", new(0, -Look.Height / 2), 1).PutMiddle("Clouds", Vector2.Zero, Look.Width, 2 * Look.Height);
        clouds.Box.Pivot = new(0.5f, 0);
        clouds.Position = Vector2.Zero;
        for (var half = 0; half < 2; half++)
        {
            foreach (
                var (x, y, side) in (ReadOnlySpan<(float, float, float)>)
                    [(90, 480, 260), (660, 770, 320), (120, 1080, 300), (640, 1400, 240)]
            )
            {
                var cloud = clouds.Sprite("shapes/cloud", x - side / 2, y - side / 2 + half * Look.Height, side, side);
                cloud.Color = Rgba.White.WithAlpha(0.22f);
            }
        }
        return clouds;
    }

    /// <summary>Clouds from which the targets appear. They keep the targets away from the score and the lights.</summary>
    /// <param name="low">Height of the lower edge, from the top.</param>
    private static void BuildBank(Node board, Rgba color, float low, float shift)
    {
        const float above = 200,
            step = 125;
        var bank = board.Put("Bank", 0, -above, Look.Width, above + low - step / 2);
        bank.AddBox(new BoxStyle { Fill = color }).Hits = false;
        for (var x = shift - step; x < Look.Width; x += step)
        {
            var puff = bank.Put("Puff", x - 10, above + low - step - 20, step + 20, step + 20);
            puff.AddBox(new BoxStyle { Fill = color, Corner = step }).Hits = false;
        }
    }

    private static SpritePicture Picture(Node parent, string sprite, float side, Vector2 place)
    {
        var picture = parent.PutMiddle(sprite, place, side).Add<SpritePicture>();
        (picture.Key, picture.Hits) = ("shootup/" + sprite, false);
        return picture;
    }
}
