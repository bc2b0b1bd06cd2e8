/*
 * Opens the level editor of a game, draws into memory and times single frames while the drawer is
 * used. The parts run in one app and build on each other: the tabs are opened twice, then
 * favourites are added, scrolled and dragged along with the drawer. The parts after the tabs need
 * the brick breaker and run when no game is named. ListBench.Times supplies sorted times, which
 * Tell prints.
 */
using System.Numerics;
using Engine;
using SkiaSharp;
using Velmora.Gallery;
using DrawerMode = Velmora.GameLabDrawer.DrawerMode;

namespace Velmora.Bench;

/// <summary>
/// Measures the drawer of a level editor: opening tabs for the first time, dragging the drawer, and scrolling through hundreds of
/// favourites.
/// </summary>
internal static class DrawerBench
{
    [Bench(
        "drawer",
        "the drawer of the brick breaker's editor, or the tabs of another one, such as: drawer bubbleshooter",
        Published = true
    )]
    public static void Run(string[] words)
    {
        using var surface = SKSurface.Create(new SKImageInfo(540, 1109));
        using var host = new AppHost();
        host.Draw += () => Renderer.Draw(surface.Canvas, 0.72f);
        var game = words.FirstOrDefault() ?? "brickbreaker";
        EditorExhibits.Show(new MinigameAssetList().Locations.First(location => location.key == game));
        // The condition is never true, so this runs up to its limit and lets the editor settle.
        host.StepWhileWaiting(() => false, 3);
        var controls = ((GameLabBasePanel)ScreenStage.Scope.Get<DisplayManager>().CurrentPanel!).Controls;
        var drawer = controls.GameLabDrawer;
        // The second pass shows what opening costs once a tab has been opened before.
        foreach (var time in new[] { "first", "second" })
        {
            foreach (var panel in drawer.GetPanels())
            {
                Tell($"{panel.Title}, {time} time", ListBench.Times(30, Opening(() => drawer.OpenPanel(panel))));
                host.Step(30);
            }
        }
        // Any argument ends the run here, even "brickbreaker".
        if (words.Length > 0)
            return;

        var bricks = BrickPresets.Categories.SelectMany(category => category.assetPresets).ToList();
        for (var i = 0; i < 300; i++)
        {
            // Goes round the presets until there are 300. The number added to the name tells
            // repeated ones apart.
            var preset = bricks[i % bricks.Count].As(GameLabFavoriteIcon.RedStar, bricks[i % bricks.Count].Info.configJson!);
            preset.name += i;
            controls.Workspace.AddFavorite(preset);
        }
        var saved = drawer.GetPanel<DrawerPanel_BrickBreakerFavorites>()!;
        Tell("300 favourites, opened", ListBench.Times(30, Opening(() => drawer.OpenPanel(saved))));
        host.StepWhileWaiting(() => false, 1);
        var scroll = saved.Node.FindChild<ScrollView>()!;
        Tell(
            "scrolled",
            ListBench.Times(
                300,
                () =>
                {
                    scroll.Offset += new Vector2(0, 40);
                    host.Step();
                }
            )
        );

        // Without an animation, so that the measured frames contain just the dragging.
        drawer.SetDrawerMode(DrawerMode.Medium, instant: true);
        var finger = PointerSystem.ToScreen(new(0, -16));
        host.Pointers.PressAt(0, finger);
        host.Step();
        var frame = 0;
        Tell(
            "pulled down and up",
            ListBench.Times(
                240,
                () =>
                {
                    // The distance goes from 0 to 640 at frame 60 and back to 0 at frame 120, so
                    // 240 frames make two pulls.
                    host.Pointers.MoveTo(0, finger - new Vector2(0, 320 - 320 * MathF.Cos(frame++ * MathF.Tau / 120)));
                    host.Step();
                }
            )
        );

        // The first call opens the tab and draws a frame, later calls just draw. The cost of
        // opening therefore lands in one of the 30 times.
        Action Opening(Action open)
        {
            var opened = false;
            return () =>
            {
                if (!opened)
                    open();
                opened = true;
                host.Step();
            };
        }
    }

    /// <summary>
    /// Expects sorted times: the middle one is the usual frame and the last the slowest. Within
    /// records a miss for the whole benchmark.
    /// </summary>
    private static void Tell(string what, List<double> times) =>
        Console.WriteLine($"{what, -26} {times[times.Count / 2], 5:N1} ms a frame, slowest {times[^1].Within(16)}");
}
