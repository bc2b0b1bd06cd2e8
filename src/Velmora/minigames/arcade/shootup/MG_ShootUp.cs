using System.Numerics;

namespace Velmora;

/// <summary>A cannon against five fleets of targets. Hold to shoot, and move to dodge.</summary>
public sealed class MG_ShootUp : MiniGameController<MG_ShootUp.ShootUpConfig>
{
    internal const int Fleets = 5;
    private const int Columns = 5;
    private const float HeroReach = 300,
        FleetTop = 650,
        FleetWidth = 750,
        Escape = -600,
        BulletTop = 550,
        BulletBottom = -400,
        Ball = 6,
        Touch = 50,
        BelowBottom = 220,
        DropRoom = 300;

    /// <summary>Targets swoop down to the middle of the sky and march from there. They are faster the farther away they are.</summary>
    private const float Front = 50,
        FirstFront = 300,
        Swoop = 60;

    /// <summary>
    /// Movement of each fleet: width and height of its waves, extra height of the outer targets for each column, and number of attackers
    /// at a time. Rows move against each other.
    /// </summary>
    private static readonly (float Aside, float Up, float Wing, int Attackers)[] Manners =
    [
        (0, 10, 35, 0),
        (45, 30, 0, 1),
        (20, 60, 0, 2),
        (45, 10, -30, 2),
        (45, 45, 0, 3),
    ];

    /// <summary>Seconds for a wave, and the maximum distance from the middle, which keeps the outermost target on the screen.</summary>
    private const float WavePeriod = 3.4f,
        Reach = 310;

    /// <summary>
    /// Attackers leave a row below the height Low. A target that is alone in its row attacks at once. Targets that have passed the cannon
    /// sink behind the counter.
    /// </summary>
    private const float Low = 120,
        Diving = 240,
        Aiming = 30,
        Sinking = 700;
    private const float RockPeriod = 1.6f,
        Recoil = 16,
        Words = 1.4f,
        Cheer = 0.9f,
        Lean = 9;

    /// <summary>
    /// Target of each fleet, and the text when the fleet is gone. The last fleet has all kinds, with the kings at the end.
    /// </summary>
    private static readonly (string Kind, string Words)[] Kinds =
    [
        ("duck", "Ducks down!"),
        ("fish", "Fish down!"),
        ("bunny", "Bunnies down!"),
        ("penguin", "Penguins down!"),
        ("king", "Victory!"),
    ];

    private static readonly Vector2[] Salute = [new(-230, 260), new(210, 330), new(-60, 420), new(260, 90), new(-270, 20), new(0, 300)];

    public sealed class ShootUpConfig : QuestionGameConfig
    {
        // Stored games contain a map, but the game does not use it.
        public float camSpeed = 0.1f,
            maxSpeed = 1500;
        public int mapGridCols = 5,
            mapGridRows = 7;
        public int[] roadMap = [0, 5, 1, 1, 4, 0, 2, 0, 0, 2, 5, 3, 0, 0, 12, 2, 0, 0, 0, 2, 2, 0, 5, 1, 3, 2, 0, 2, 0, 0, 6, 1, 3, 0, 0];

        public override void Clamp()
        {
            questions = Math.Max(questions, 1);
            base.Clamp();
        }
    }

    public float bulletSpeedY = 1000;

    /// <summary>The cannon shoots every 1 / (60 * bulletsPerSecond) seconds.</summary>
    public float bulletsPerSecond = 0.3f;

    public int enemyCellWidth = 100,
        enemyCellHeight = 100,
        enemySpeed = 100,
        backgroundSpeed = 10;

    internal Node heroTF = null!,
        bulletGRP = null!,
        backgroundIM = null!;

    /// <summary>Picture of the cannon. Its muzzle is at the position of heroTF.</summary>
    internal SpritePicture heroIM = null!;

    internal SpritePicture explosion = null!;
    internal ShootUpBullet heroBulletTemplate = null!,
        enemyBulletTemplate = null!;
    internal ShootUpEnemyWG enemyTemplate = null!;
    internal CarRacingControlWG gestureControlArea = null!;
    internal Emitter sparks = null!,
        fireworks = null!;
    internal Camera _camera = null!;
    internal ShootUpTally tally = null!;

    internal Praise praise = null!;

    /// <summary>Layer for confetti, behind everything that has to be shot or dodged.</summary>
    internal Node party = null!;

    private readonly List<ShootUpBullet> heroBullets = [],
        enemyBullets = [];
    private readonly List<ShootUpEnemyWG> enemyList = [],
        _armed = [];
    private Vector2 pressPos;
    private bool shooting,
        heroDies,
        _late;
    private double prevBulletTime;
    private float enemiesY,
        _recoil,
        _ride,
        _rock;
    private int enemyRows = Columns,
        enemyCols = Columns,
        enemyFleetI,
        _fleetsGone,
        _try;
    private Vector2 _heroRest;

    public override string MgKey => "shootup";

    protected override (int Right, int Of) MG_achieved => (_fleetsGone, Fleets * MG_numberOfQuestions);
    protected override string MG_achievedWhat => "fleets";

    internal int Fleet => enemyFleetI;
    internal IReadOnlyList<ShootUpEnemyWG> Enemies => enemyList;
    internal IReadOnlyList<ShootUpBullet> EnemyBullets => enemyBullets;
    private Node World => heroTF.Parent!;

    protected override void MG_awake()
    {
        _heroRest = heroIM.Node.Position;
        enemyTemplate.Node.On = heroBulletTemplate.Node.On = enemyBulletTemplate.Node.On = false;
        gestureControlArea.NotifyOnDragStart(Steer);
        gestureControlArea.NotifyOnDrag(Steer);
        gestureControlArea.NotifyOnDragEnd((_, _) => shooting = false);

        void Steer(CarRacingControlWG area, PointerEvent e) => (pressPos, shooting) = (World.ToLocal(e.World), true);
    }

    protected override void MG_initGame()
    {
        MG_defaultAnimationForCorrectAnswer = false;
        MG_tutorialText = "Pick the Correct Answer";
        MgCorrectAnswerDelay = 0.8f;
        // Leave time to read the text.
        MgWrongAnswerDelay = Words;
        foreach (var thing in heroBullets.Concat(enemyBullets).Select(bullet => bullet.Node).Concat(enemyList.Select(enemy => enemy.Node)))
            thing.Destroy();
        heroBullets.Clear();
        enemyBullets.Clear();
        enemyList.Clear();
        _fleetsGone = _try = 0;
        // Reset these only here: between two tries the finger may stay down.
        (pressPos, shooting) = (default, false);
        Ready();
    }

    protected override void MG_prepareQuestion(int i)
    {
        // Each question is a whole game, with other targets first and reversed waves.
        _try = i;
        if (i > 0)
            Ready();
    }

    private int Prize =>
        SpeedPoints.Between(
            _gameConfig.MinPointsPerCorrectAnswer,
            _gameConfig.MaxPointsPerCorrectAnswer,
            TimeRemaining / MgMaxTimeDuration
        );

    private void Ready()
    {
        foreach (var bullet in heroBullets)
            bullet.Node.On = false;
        foreach (var bullet in enemyBullets)
            bullet.Node.Destroy();
        enemyBullets.Clear();
        (heroDies, _ride) = (false, _try * MathF.PI);
        (heroTF.Position, heroIM.Color, explosion.Node.On) = (new(0, heroTF.Position.Y), Rgba.White, false);
        enemyFleetI = 1;
        tally.Begin(Columns * Fleets * (Fleets + 1) / 2);
        BuildFleet(1, Columns);
    }

    private void BuildFleet(int rows, int cols)
    {
        (enemyRows, enemyCols, enemiesY) = (rows, cols, FleetTop);
        enemyCellWidth = cols == 0 ? 0 : (int)FleetWidth / cols;
        enemyCellHeight = 2 * enemyCellWidth;
        // A new try may find a larger fleet than its own.
        foreach (var enemy in enemyList)
            enemy.active = enemy.Node.On = false;
        for (var i = 0; i < rows; i++)
        {
            for (var j = 0; j < cols; j++)
            {
                var index = i * cols + j;
                if (index == enemyList.Count)
                    enemyList.Add(Clone(enemyTemplate.Node).Get<ShootUpEnemyWG>()!);
                var enemy = enemyList[index];
                enemy.Prepare($"enemy_{i}_{j}.{index}", KindOf(enemyFleetI == Fleets ? i : enemyFleetI - 1).Kind);
                enemy.Node.Position = PlaceOf(i, j);
            }
        }
    }

    /// <summary>Each try begins with other targets, but the kings always come last.</summary>
    private (string Kind, string Words) KindOf(int i) => Kinds[i == Fleets - 1 ? i : (i + _try) % (Fleets - 1)];

    /// <summary>Copies a template to the same drawing order, behind the counter and the cannon.</summary>
    private Node Clone(Node template)
    {
        var clone = template.Clone(World);
        clone.Index = template.Index;
        return clone;
    }

    private Vector2 PlaceOf(int row, int column)
    {
        var (aside, up, wing, _) = Manners[enemyFleetI - 1];
        var wave = _ride + row * MathF.PI;
        // Move the columns closer together, so that the waves do not carry the outer ones out of reach.
        var width = MathF.Min(enemyCellWidth, (Reach - aside) / (enemyCols / 2));
        var outwards = column - enemyCols / 2;
        return new(width * outwards + aside * MathF.Sin(wave), RowY(row) + wing * MathF.Abs(outwards) + up * MathF.Sin(2 * wave + column));
    }

    private float RowY(int row) => enemiesY + row * enemyCellHeight;

    /// <summary>Additional speed at this height.</summary>
    private float Haste(float y) => enemySpeed * MathF.Max(0, y - (enemyFleetI == 1 ? FirstFront : Front)) / Swoop;

    protected override void OnFrame()
    {
        if (!MG_playing || !MG_waitForAnswer)
            return;
        var time = App.Clock.Delta;
        var hero = heroTF.Position;
        // Move by a fifth of the distance in 1/60 s, whatever the frame rate is.
        var near = 1 - MathF.Pow(0.8f, 60 * time);
        heroTF.Position = new(Math.Clamp(hero.X + near * (pressPos.X - hero.X), -HeroReach, HeroReach), hero.Y);
        var speed = time > 0 ? (heroTF.Position.X - hero.X) / time : 0;
        heroIM.Node.Position = _heroRest - new Vector2(0, _recoil *= 0.7f);
        heroIM.Node.Angle += near * (Math.Clamp(-speed / 40, -Lean, Lean) - heroIM.Node.Angle);
        Fire(time);
        MoveFleet(time);
        FireBack(time);
        var half = backgroundIM.Box.Height / 2;
        backgroundIM.Position = new(0, -((time * backgroundSpeed - backgroundIM.Position.Y) % half));
    }

    private void Fire(float time)
    {
        if (shooting && App.Clock.Time > prevBulletTime + 1 / (60 * bulletsPerSecond))
        {
            prevBulletTime = App.Clock.Time;
            Shoot();
        }
        foreach (var bullet in heroBullets)
        {
            if (!bullet.Node.On)
                continue;
            bullet.Node.Position += new Vector2(0, time * bulletSpeedY);
            if (bullet.Node.Position.Y > BulletTop)
                bullet.Node.On = false;
        }
    }

    private void Shoot()
    {
        var bullet = heroBullets.Find(bullet => !bullet.Node.On);
        if (bullet == null)
        {
            bullet = heroBulletTemplate.Node.Clone(bulletGRP).Get<ShootUpBullet>()!;
            bullet.Node.Name = $"bullet_{heroBullets.Count}";
            heroBullets.Add(bullet);
        }
        bullet.Node.On = true;
        bullet.Node.WorldPosition = heroTF.WorldPosition;
        _recoil = Recoil;
        _soundManager.PlaySound("AS_Shoot_ST4");
    }

    private void MoveFleet(float time)
    {
        if (!enemyList.Exists(enemy => enemy.active))
        {
            _fleetsGone++;
            if (++enemyFleetI > Fleets)
            {
                MG_waitForAnswer = false;
                return;
            }
            BuildFleet(enemyFleetI, Columns);
            _soundManager.PlaySound("checkpoint", MG_risingPitch(_fleetsGone - 1));
        }
        var lowest = LowestRow();
        Attack(lowest, time);
        enemiesY -= time * (enemySpeed + Haste(RowY(lowest)));
        _ride += time / WavePeriod * MathF.Tau;
        _rock += time / RockPeriod * (_late ? 3 : 1) * MathF.Tau;
        for (var i = 0; i < enemyRows; i++)
        {
            for (var j = 0; j < enemyCols; j++)
            {
                var enemy = enemyList[i * enemyCols + j];
                if (!enemy.active)
                    continue;
                var place = PlaceOf(i, j) + enemy.Dived;
                if (place.Y < heroTF.Position.Y - Touch)
                    enemy.Dive(new(0, -time * Sinking));
                enemy.Node.Position = place;
                if (enemy.Node.Position.Y < Escape)
                {
                    enemy.active = enemy.Node.On = false;
                    tally.Pass();
                    continue;
                }
                enemy.image.Node.Angle = enemy.Dived != default ? 16 * MathF.Sin(3 * _rock) : 5 * MathF.Sin(_rock + j);
                foreach (var bullet in heroBullets)
                {
                    if (!bullet.Node.On || !enemy.Collide(bullet.Node.WorldPosition, Ball))
                        continue;
                    bullet.Node.On = false;
                    Hit(enemy);
                }
                if (enemy.Collide(heroTF.WorldPosition))
                    Die();
            }
        }
    }

    private void Attack(int row, float time)
    {
        ShootUpEnemyWG? next = null;
        var (left, attacking) = (0, 0);
        for (var j = 0; j < enemyCols; j++)
        {
            var enemy = enemyList[row * enemyCols + j];
            if (!enemy.active || enemy.exploding)
                continue;
            left++;
            if (enemy.Dived != default)
            {
                attacking++;
                Dive(enemy);
            }
            else if (next == null || Aside(enemy) < Aside(next))
            {
                next = enemy;
            }
        }
        if (next == null || left > 1 && (attacking >= Manners[enemyFleetI - 1].Attackers || RowY(row) > Low))
            return;
        _soundManager.PlaySound("LOTUS_FLUTE_Whistle_Down_01_mono");
        Dive(next);

        float Aside(ShootUpEnemyWG enemy) => MathF.Abs(enemy.Node.Position.X - heroTF.Position.X);

        void Dive(ShootUpEnemyWG enemy)
        {
            var offset = heroTF.Position.X - enemy.Node.Position.X;
            // Attackers of the first fleet do not aim.
            var aiming = enemyFleetI == 1 ? 0 : time * Aiming;
            enemy.Dive(new(Math.Clamp(offset, -aiming, aiming), -time * Diving));
        }
    }

    private int LowestRow() => enemyList.FindIndex(enemy => enemy.active) / enemyCols;

    private void Hit(ShootUpEnemyWG enemy)
    {
        enemy.Explode();
        var left = enemyList.Count(one => one is { active: true, exploding: false });
        // Count the minimum prize, so that it only grows. The bonus for speed is added at the end.
        tally.Hit(
            _camera.ToScreen(enemy.Node.Position),
            enemyFleetI - 1,
            1 - (float)left / (enemyRows * enemyCols),
            _gameConfig.MinPointsPerCorrectAnswer
        );
        sparks.Node.Position = enemy.Node.Position;
        sparks.Burst(left == 0 ? 40 : 9);
        if (left == 0)
        {
            heroIM.Node.PunchScale(0.15f, 0.4f, 2, 0.5f);
            _camera.Shake(0.3f, 8);
            if (enemyFleetI < Fleets)
                praise.Show(KindOf(enemyFleetI - 1).Words, Vector2.Zero, Cheer);
        }
        // The sound rises with the hits in a fleet.
        _soundManager.PlaySound("hit", 1 + 0.04f * enemyList.Count(one => one.exploding));
    }

    private void Die() => (heroDies, MG_waitForAnswer) = (true, false);

    private void FireBack(float time)
    {
        if (enemyBullets.Count == 0 && enemyList.Count > 0)
        {
            _armed.Clear();
            foreach (var enemy in enemyList)
            {
                if (enemy is { active: true, exploding: false } && enemy.Dived == default)
                    _armed.Add(enemy);
            }

            // Targets do not shoot while they swoop down.
            if (_armed.Count > 0 && Haste(RowY(LowestRow())) < enemySpeed)
            {
                var enemy = _armed[MG_Random.Next(_armed.Count)];
                // A shot from close to the ground would end at once, and the next one would follow directly.
                if (enemy.Node.Position.Y >= BulletBottom + DropRoom)
                    Drop(enemy);
            }
        }
        for (var i = enemyBullets.Count - 1; i >= 0; i--)
        {
            var bullet = enemyBullets[i].Node;
            bullet.Position -= new Vector2(0, time * (enemySpeed * 3 + Haste(bullet.Position.Y)));
            if (Vector2.Distance(bullet.Position, heroTF.Position) < Touch)
                Die();
            if (bullet.Position.Y >= BulletBottom)
                continue;
            enemyBullets.RemoveAt(i);
            bullet.MoveYTo(BulletBottom - BelowBottom, BelowBottom / (enemySpeed * 3)).Ease(Ease.Linear).OnEnd(bullet.Destroy);
        }
    }

    private void Drop(ShootUpEnemyWG enemy)
    {
        var bullet = Clone(enemyBulletTemplate.Node);
        (bullet.Position, bullet.Name, bullet.On) = (enemy.Node.Position, "Bullet_" + enemy.Node.Name, true);
        enemyBullets.Add(bullet.Get<ShootUpBullet>()!);
        enemy.Shoot();
    }

    protected override bool MG_processAnswer()
    {
        var place = new Vector2(0, 100);
        if (enemyFleetI > Fleets)
        {
            tally.Win(Prize);
            praise.Show(tally.Full ? $"All {tally.Hits}!" : KindOf(Fleets - 1).Words, place, Words);
            Celebrate();
            return true;
        }
        var worth = tally.Hits > 0;
        tally.Lose();
        var what = heroDies ? "Hit!" : "Time's up!";
        praise.Show(worth ? $"{what} Prize lost" : what, place, Words, Look.Coral);
        if (!heroDies)
            return true;
        heroIM.ColorTo(Rgba.White.WithAlpha(0), 0.2f).Ease(Ease.InBack);
        ShootUpEnemyWG.Flash(explosion.Node);
        sparks.Node.Position = heroTF.Position;
        sparks.Burst(24);
        _camera.Shake(0.5f, 14);
        return false;
    }

    /// <summary>Throws confetti and fires a salute. It ends before the next fleet is down.</summary>
    private void Celebrate()
    {
        Confetti.Throw(party, 60);
        _soundManager.PlaySound("SFX_CompleteLevel_Positive_01");
        for (var shot = 0; shot < Salute.Length; shot++)
        {
            var (place, pitch) = (Salute[shot], 1 + 0.1f * shot);
            CallLater(
                () =>
                {
                    fireworks.Node.Position = place;
                    fireworks.Burst(60);
                    heroIM.Node.Hop(30, 0.15f);
                    _soundManager.PlaySound("hit", pitch);
                },
                0.18f * shot
            );
        }
    }

    protected override void MG_hurry(bool late)
    {
        _late = late;
        tally.Hurry(late);
    }
}
