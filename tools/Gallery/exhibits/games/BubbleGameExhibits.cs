/*
 * Builds bubble shooter pages in three ways. PlayBubbles resolves a config and lets a BubblePlayer
 * play the whole level. BubblesAdded and AimWith instead open the game with Play and hook a
 * handler to App.Host.Input, which acts only once the game can shoot. The level texts set colours,
 * shots and bubble rows, so that each page reaches its state soon.
 */
using Engine;
using Velmora.Tests;
using static Velmora.Gallery.GameExhibits;

namespace Velmora.Gallery;

/// <summary>The bubble shooter, played by an automatic player.</summary>
internal static class BubbleGameExhibits
{
    [Exhibit("games/bubbleshooter-played", After = 12)]
    private static void BubblesPlayed(Node page) => PlayBubbles(page);

    [Exhibit("games/bubbleshooter-candy", After = 9)]
    private static void BubblesOfCandy(Node page)
    {
        // The stock config is the base, so whatever is not set below keeps its stock value.
        var level = StockGames.Get("bubbleshooter").GetGameConfig<MG_BubbleShooter.BubbleShooterConfig>();
        (level.bubbleStyle, level.bubbleColors) = ("Candy", BubblePresets.Palettes[1].config.colors);
        (level.shooterConfig.sprite, level.lineAssetInfo.key) = (BubblePresets.Shooters[1].key, BubblePresets.Lines[1].key);
        (level.ceilingConfig.sprite, level.backgroundConfig) = (BubblePresets.Ceilings[2].key, BubblePresets.Backgrounds[7].config);
        PlayBubbles(page, config: Json.Write(level));
    }

    /// <summary>
    /// The wall is one row of a single colour with 14 shots, which the automatic player can clear.
    /// </summary>
    [Exhibit("games/bubbleshooter-cleared", After = 10)]
    private static void BubblesCleared(Node page) => PlayBubbles(page, level: "c = #FF6D63\nc = #FF6D63\nshots: 14\npowers: 0\nccccccccc");

    /// <summary>
    /// Colours alternate along each row and there are two shots, so the shots run out before the
    /// wall is gone.
    /// </summary>
    [Exhibit("games/bubbleshooter-lost", After = 6)]
    private static void BubblesLost(Node page) =>
        PlayBubbles(page, level: "c = #FF6D63\ng = #FFC53D\nshots: 2\npowers: 0\ncgcgcgcgc\ngcgcgcgcgc");

    /// <summary>A harmful bubble becomes active and adds more bubbles to the wall.</summary>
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
            // The pattern also fails while there is no controller yet, so the handler simply waits
            // for a later input.
            if (host.MgController is not MG_BubbleShooter { CanShoot: true } game)
                return;
            // The list is a copy, so the removal below does not work on a query that still reads
            // PlacedBubbles. Once no harmful bubble is left, the handler does nothing.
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

    /// <summary>Loads a power and aims with it for five seconds.</summary>
    private static void AimWith(Node page, BubbleObjectType power)
    {
        var host = Play(page, "bubbleshooter");
        // The handler keeps its progress in these two: loaded makes sure that the power is queued
        // once, and place is used for both press and release, so the aim does not move.
        var (loaded, place) = (false, new System.Numerics.Vector2(560, 760));
        App.Host.Input += () =>
        {
            if (host.MgController is not MG_BubbleShooter { CanShoot: true } game)
                return;
            // The order of events is the reverse of the branches: first the power is queued and
            // tapped below, and when it has become the shooting bubble, this branch presses and
            // later releases.
            if (game.ShootingBubble!.BubbleType == power)
            {
                // An empty touch list means that the press is still to come. The release depends
                // on the clock itself passing 5, not on how long the pointer has been down.
                if (App.Host.Pointers.Touches.Count == 0)
                    App.Host.Pointers.PressAt(1, place);
                else if (App.Clock.Time > 5)
                    App.Host.Pointers.ReleaseAt(1, place);
            }
            else if (!loaded)
            {
                loaded = true;
                game._powersQueueDisplay.UpdateVisualPowerQueue(power, addToQueue: true);
                // The tap waits 1.1 seconds after the power joins the queue, and SectionOf is
                // asked only then, so it finds the section as it is at that moment.
                App.Timers.After(1.1, () => App.Host.Tap(game._powersQueueDisplay.SectionOf(power)));
            }
        };
    }

    /// <summary>Plays the level automatically.</summary>
    internal static void PlayBubbles(Node page, string? record = null, string? level = null, string? config = null)
    {
        // A ready config wins over a level text, and a level text over a record name. With none of
        // them, config stays null and is passed on like that.
        config ??=
            level != null ? Json.Write(BubbleLevel.Read(level))
            : record != null ? StockGames.Level(record)
            : null;
        PlayItself<MG_BubbleShooter>(page, "bubbleshooter", config, game => new BubblePlayer(App.Host, game).Play);
    }
}
