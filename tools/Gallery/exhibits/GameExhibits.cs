using Engine;
using Velmora.Tests;

namespace Velmora.Gallery;

/// <summary>Moments of the minigames. Every game also shows itself under its key; "show" lets you play it.</summary>
internal static class GameExhibits
{
    // The first pair never matches.
    [Exhibit("games/reflex-right", After = 1.15)]
    private static void ReflexRight(Node page) => Play(page, "reflex", "No");

    [Exhibit("games/reflex-wrong", After = 1.08)]
    private static void ReflexWrong(Node page) => Play(page, "reflex", "Yes");

    // Each tile once: one of them is right.
    [Exhibit("games/reflex2-answered", After = 1.17)]
    private static void Reflex2Answered(Node page) => Play(page, "reflex2", "Tile 1");

    [Exhibit("games/whichsign-answered", After = 1.5)]
    private static void WhichSignAnswered(Node page) => Play(page, "whichsign", "Tile 0");

    [Exhibit("games/puzzle3x3-begun", After = 4)]
    private static void Puzzle3x3Begun(Node page) => Play(page, "puzzle3x3", "Tile", 2.5);

    [Exhibit("games/puzzle3x3-intro", After = 1)]
    private static void Puzzle3x3Intro(Node page) => Play(page, "puzzle3x3");

    [Exhibit("games/counting-wrong", After = 1.4)]
    private static void CountingWrong(Node page) => Play(page, "counting", "Sheep");

    [Exhibit("games/brickbreaker-played", After = 8)]
    private static void BrickBreakerPlayed(Node page) => PlayBricks(page);

    [Exhibit("games/brickbreaker-powers", After = 7)]
    private static void BrickBreakerPowers(Node page) =>
        PlayBricks(
            page,
            level: """
            v = #9C8CFF 3
            g = #FFC53D
            vvvvvvvvvvvvv
            vvvvvvvvvvvvv
            gggggggggggg#
            AAgggBBgggAA#
            LLSSFFEEFFLLS
            LLSSFFEEFFLLS
            """,
            balls: 4
        );

    [Exhibit("games/brickbreaker-cleared", After = 7)]
    private static void BrickBreakerCleared(Node page) => PlayBricks(page, level: "c = #FF6D63\nccccccccccccc", balls: 1);

    /// <summary>The level plays itself, with lasers when there shall be many balls.</summary>
    private static void PlayBricks(Node page, string record = "brickbreaker", string? level = null, int balls = 0) =>
        PlayItself<MG_brickBreaker>(
            page,
            "brickbreaker",
            level == null ? StockGames.Level(record) : Json.Write(BrickLevel.Read(level)),
            game =>
            {
                var player = new BrickPlayer(App.Host, game);
                return () =>
                {
                    player.Play();
                    if (balls > 0)
                        player.Storm(balls);
                };
            }
        );

    [Exhibit("games/arcadesurvivor-played", After = 24)]
    private static void SurvivorPlayed(Node page) => PlaySurvivor(page);

    [Exhibit("games/arcadesurvivor-lost", After = 45)]
    private static void SurvivorLost(Node page) => PlaySurvivor(page, lives: 1, until: 12);

    [Exhibit("games/bubbleshooter-played", After = 12)]
    private static void BubblesPlayed(Node page) => PlayBubbles(page);

    [Exhibit("games/bubbleshooter-candy", After = 9)]
    private static void BubblesOfCandy(Node page)
    {
        var level = StockGames.Get("bubbleshooter").GetGameConfig<MG_BubbleShooter.BubbleShooterConfig>();
        (level.bubbleStyle, level.bubbleColors) = ("Candy", BubblePresets.Palettes[1].config.colors);
        (level.shooterConfig.sprite, level.lineAssetInfo.key) = (BubblePresets.Shooters[1].key, BubblePresets.Lines[1].key);
        (level.ceilingConfig.sprite, level.backgroundConfig) = (BubblePresets.Ceilings[2].key, BubblePresets.Backgrounds[7].config);
        PlayBubbles(page, config: Json.Write(level));
    }

    [Exhibit("games/bubbleshooter-cleared", After = 10)]
    private static void BubblesCleared(Node page) => PlayBubbles(page, level: "c = #FF6D63\nc = #FF6D63\nshots: 14\npowers: 0\nccccccccc");

    [Exhibit("games/bubbleshooter-lost", After = 6)]
    private static void BubblesLost(Node page) =>
        PlayBubbles(page, level: "c = #FF6D63\ng = #FFC53D\nshots: 2\npowers: 0\ncgcgcgcgc\ngcgcgcgcgc");

    /// <summary>A harmful bubble wakes, and more fly to the wall.</summary>
    [Exhibit("games/bubbleshooter-adder", After = 3)]
    private static void BubblesAdded(Node page)
    {
        var host = Play(
            page,
            "bubbleshooter",
            config: Json.Write(
                BubbleLevel.Read("c = #FF6D63\ng = #FFC53D\nX = #C3CAF8 BubbleHazard_BubblesAdder\npowers: 0\ncgcgXgcgc\ncggcggcggc")
            )
        );
        App.Host.Input += () =>
        {
            if (host.MgController is not MG_BubbleShooter { CanShoot: true } game)
                return;
            var harmful = game.PlacedBubbles.Select(entry => entry.Value).Where(bubble => bubble.IsNegativePower).ToList();
            if (harmful.Count > 0)
                game.AddToBubbleDeletionQueue(harmful, BubbleRemoval.NegativePower);
        };
    }

    [Exhibit("games/bubbleshooter-bomb", After = 4)]
    private static void Bomb(Node page) => AimWith(page, BubbleObjectType.BombBubble);

    [Exhibit("games/bubbleshooter-fire", After = 4)]
    private static void Fire(Node page) => AimWith(page, BubbleObjectType.FireBubble);

    [Exhibit("games/bubbleshooter-rainbow", After = 4)]
    private static void Rainbow(Node page) => AimWith(page, BubbleObjectType.RainbowBubble);

    [Exhibit("games/bubbleshooter-eliminator", After = 4)]
    private static void Eliminator(Node page) => AimWith(page, BubbleObjectType.ColorEliminatorBubble);

    /// <summary>A power is loaded, and a finger aims it until five seconds have gone.</summary>
    private static void AimWith(Node page, BubbleObjectType power)
    {
        var host = Play(page, "bubbleshooter");
        var (loaded, place) = (false, new System.Numerics.Vector2(560, 760));
        App.Host.Input += () =>
        {
            if (host.MgController is not MG_BubbleShooter { CanShoot: true } game)
                return;
            if (game.ShootingBubble!.BubbleType == power)
            {
                if (App.Host.Pointers.Touches.Count == 0)
                    App.Host.Pointers.PressAt(1, place);
                else if (App.Clock.Time > 5)
                    App.Host.Pointers.ReleaseAt(1, place);
            }
            else if (!loaded)
            {
                loaded = true;
                game._powersQueueDisplay.UpdateVisualPowerQueue(power, addToQueue: true);
                App.Timers.After(1.1, () => App.Host.Tap(game._powersQueueDisplay.SectionOf(power)));
            }
        };
    }

    /// <summary>The wall plays itself.</summary>
    private static void PlayBubbles(Node page, string? record = null, string? level = null, string? config = null)
    {
        config ??=
            level != null ? Json.Write(BubbleLevel.Read(level))
            : record != null ? StockGames.Level(record)
            : null;
        PlayItself<MG_BubbleShooter>(page, "bubbleshooter", config, game => new BubblePlayer(App.Host, game).Play);
    }

    [Exhibit("games/rererazov-played", After = 7)]
    private static void SquidPlayed(Node page) => PlaySquid(page, "rererazov");

    [Exhibit("games/rererazov-pier-played", After = 9)]
    private static void SquidPierPlayed(Node page) => PlaySquid(page, "rererazov-pier");

    [Exhibit("games/rererazov-deep-played", After = 12)]
    private static void SquidDeepPlayed(Node page) => PlaySquid(page, "rererazov-deep");

    [Exhibit("games/rererazov-bump", After = 2.6)]
    private static void SquidBump(Node page) =>
        PlaySquid(
            page,
            "rererazov",
            SquidLevel.Read("water = #6BEBE6 #1B4FA8\nweight = Light\nplants = 3\nend = 1300\nPier_Bottom 420 100")
        );

    /// <summary>The course is swum by itself.</summary>
    private static void PlaySquid(Node page, string record, MG_RereRazov.RereRazovConfig? course = null) =>
        PlayItself<MG_RereRazov>(
            page,
            "rererazov",
            course == null ? StockGames.Level(record) : Json.Write(course),
            game => new SquidPlayer(App.Host, game).Play
        );

    private static void PlaySurvivor(Node page, int lives = 3, double until = double.PositiveInfinity)
    {
        var (config, end) = (new MG_ArcadeSurvivor.ArcadeSurvivorConfig { _lifeCount = lives }, App.Clock.Time + until);
        PlayItself<MG_ArcadeSurvivor>(
            page,
            "arcadesurvivor",
            Json.Write(config),
            game =>
            {
                var player = new SurvivorPlayer(App.Host, game);
                return () =>
                {
                    if (App.Clock.Time < end)
                        player.Play();
                };
            }
        );
    }

    // The other levels, to be played by hand.
    [Exhibit("games/racing-bridge")]
    private static void RacingBridge(Node page) => PlayLevel(page, "racing", "racing-bridge");

    [Exhibit("games/racing-night")]
    private static void RacingNight(Node page) => PlayLevel(page, "racing", "racing-night");

    [Exhibit("games/skiing-forest")]
    private static void SkiingForest(Node page) => PlayLevel(page, "skiing", "skiing-forest");

    [Exhibit("games/skiing-yeti")]
    private static void SkiingYeti(Node page) => PlayLevel(page, "skiing", "skiing-yeti");

    private static void PlayLevel(Node page, string key, string record) => Play(page, key, config: StockGames.Level(record));

    [Exhibit("games/racing-played", After = 9)]
    private static void RacingPlayed(Node page) => PlayRace(page, "racing");

    [Exhibit("games/racing-bridge-played", After = 14)]
    private static void RacingBridgePlayed(Node page) => PlayRace(page, "racing-bridge");

    [Exhibit("games/racing-night-played", After = 12)]
    private static void RacingNightPlayed(Node page) => PlayRace(page, "racing-night");

    [Exhibit("games/racing-finished", After = 60)]
    private static void RacingFinished(Node page) => PlayRace(page, "racing");

    [Exhibit("games/racing-open", After = 9.5)]
    private static void RacingOpen(Node page) => PlayRace(page, "racing", RaceLevel.Read("track = 8 8 9 8 8\ntrees = round pine"));

    [Exhibit("games/racing-crash", After = 9)]
    private static void RacingCrash(Node page) => PlayRace(page, "racing", ahead: 0);

    /// <param name="ahead">How far the driver looks; one who does not look crashes.</param>
    private static void PlayRace(Node page, string record, MG_CarRacing.CarRacingConfig? level = null, float ahead = 0.42f) =>
        PlayItself<MG_CarRacing>(
            page,
            "racing",
            level == null ? StockGames.Level(record) : Json.Write(level),
            game => new RacePlayer(App.Host, game) { Ahead = ahead }.Play
        );

    [Exhibit("games/skiing-played", After = 9)]
    private static void SkiingPlayed(Node page) => PlaySlope(page, "skiing");

    [Exhibit("games/skiing-forest-played", After = 9)]
    private static void SkiingForestPlayed(Node page) => PlaySlope(page, "skiing-forest");

    [Exhibit("games/skiing-yeti-played", After = 9)]
    private static void SkiingYetiPlayed(Node page) => PlaySlope(page, "skiing-yeti");

    [Exhibit("games/skiing-crash", After = 9)]
    private static void SkiingCrash(Node page) =>
        Play(page, "skiing", config: Json.Write(SkiLevel.Read("ground = Dusk\nturns = -1200 1200 -1200\nYeti_Hungry 0.8 -330")));

    [Exhibit("games/skiing-finished", After = 50)]
    private static void SkiingFinished(Node page) => PlaySlope(page, "skiing");

    private static void PlaySlope(Node page, string record) =>
        PlayItself<MG_DownhillSkiing>(page, "skiing", StockGames.Level(record), game => new SkiPlayer(App.Host, game).Play);

    [Exhibit("games/points", After = 0.9)]
    private static void Points(Node page)
    {
        page.Dress(Styles.Ground(new Pair("#9BE37A", "#2F9E6A")));
        var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var host = scope.Instantiate(DevSceneInstaller.HostTemplate, page)!;
        host.On = true;
        var points = host.Get<PointsDisplayManager>()!;
        points.GetPooledObject()!.SetPointsValue(775).Animate();
        points.GetPooledObject()!.SetPointsValue(-50).SetStartPositionLocalSpace(new(0, 0)).Animate();
        ((LabeledPointsVfx)points.GetPooledObject(PointsDisplayManager.LabeledVfxKey)!)
            .SetLabel("Bonus")
            .SetPointsValue(500)
            .SetStartPositionLocalSpace(new(0, -150))
            .Animate();
        var camera = new Node("Camera", page.Fill("World")).Add<Camera>();
        foreach (var bonus in (ReadOnlySpan<bool>)[false, true])
        {
            ((CarRacingPointsVfx)points.GetPooledObject(CarRacingPointsVfx.TemplateKey)!)
                .SetIsBonus(bonus)
                .SetWorldPosition(new(bonus ? 150 : -150, -250), camera)
                .SetPointsValue(bonus ? 250 : 100)
                .Animate();
        }
    }

    [Exhibit("games")]
    private static void Launcher(Node page)
    {
        var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var host = scope.Instantiate(DevSceneInstaller.HostTemplate, page)!;
        var list = page.Fill("Launcher");
        list.On = false;
        scope.Add<DevUI>(list).GameController = host.Get<BaseGameController>()!;
        list.On = true;
    }

    /// <summary>A level plays itself where there is somebody to play it.</summary>
    internal static void ShowLevel(Node page, string game, string record)
    {
        switch (game)
        {
            case "brickbreaker":
                PlayBricks(page, record);
                break;
            case "bubbleshooter":
                PlayBubbles(page, record);
                break;
            case "racing":
                PlayRace(page, record);
                break;
            case "rererazov":
                PlaySquid(page, record);
                break;
            case "skiing":
                PlaySlope(page, record);
                break;
            default:
                PlayLevel(page, game, record);
                break;
        }
    }

    /// <param name="player">Makes a player for each round; what it gives is called before every frame.</param>
    private static void PlayItself<T>(Node page, string key, string? config, Func<T, Action> player)
        where T : class, IMiniGameController
    {
        var host = Play(page, key, config: config);
        (T Game, Action Play)? now = null;
        App.Host.Input += () =>
        {
            if (host.MgController is not T game)
                return;
            if (now?.Game != game)
                now = (game, player(game));
            now.Value.Play();
        };
    }

    /// <param name="tapped">Name of a button that is tapped after some seconds.</param>
    internal static BaseGameController Play(Node page, string key, string? tapped = null, double after = 1, string? config = null)
    {
        var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        var host = scope.Instantiate(DevSceneInstaller.HostTemplate, page)!;
        host.On = true;
        var controller = host.Get<BaseGameController>()!;
        if (config != null)
            scope.Get<DevMiniGameManager>().GetMinigameDetails(key).Result!.ApplyTheme(new() { config = config });
        controller.Run(key);
        // On a busy machine the things of a game come late: what happens here is counted from then on.
        App.Host.StepWhileWaiting(() => controller.MgController is { GamePlaying: true });
        if (tapped != null)
            App.Timers.After(after, Tap);
        // A finished game starts again.
        scope.Signals.Subscribe<FinishedRoundSignal>(() =>
            App.Timers.After(
                2,
                () =>
                {
                    host.On = true;
                    controller.Run(key);
                }
            )
        );
        return controller;

        // Some boards take their time to fill.
        void Tap()
        {
            var buttons = controller.MgController?.Node.AllBelow<ClickReaction>() ?? [];
            if (buttons.Find(button => button.Node.Name.StartsWith(tapped)) is { } found)
                found.OnPointerClick(null);
            else
                App.Timers.After(0.1, Tap);
        }
    }
}
