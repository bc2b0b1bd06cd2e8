/*
 * Fills the brick breaker's editor with decorations and times its frames at rest, while a finger
 * drags and while the wheel zooms. All measurements use the same editor in this order, so each
 * begins with the view that the previous one left. The check for unsaved changes is timed last and
 * alone, without drawing frames.
 */
using System.Numerics;
using Engine;
using SkiaSharp;
using Velmora.Gallery;

namespace Velmora.Bench;

/// <summary>
/// Measures a level editor with far more items than a level may contain: moving and zooming the view, and checking for unsaved changes.
/// </summary>
internal static class EditorBench
{
    private const int Items = 500;

    [Bench("editor", "a level editor with 500 items", Published = true)]
    public static void Run()
    {
        using var surface = SKSurface.Create(new SKImageInfo(540, 1109));
        using var host = new AppHost();
        host.Draw += () => Renderer.Draw(surface.Canvas, 0.72f);
        EditorExhibits.Show(new BrickBreakerTemplate());
        host.StepFor(2);
        var editor = (BrickBreakerGameLabPanel)ScreenStage.Scope.Get<DisplayManager>().CurrentPanel!;
        // Waits until the node "Blocker" is off before the editor is used.
        host.StepWhileWaiting(() => !editor.Node.Find("Blocker")!.On);
        var workspace = editor.Controls.Workspace;
        var scenery = workspace.GetToolPanel<DrawerPanel_Decorations>()!.PanelPresets!;
        var random = new Random(1);
        // Counts the items that the level already has, so the total is 500 and not 500 more.
        for (var i = workspace.SpawnedItems.Count; i < Items; i++)
        {
            var item = workspace.SpawnWorkspaceItem(scenery[i % 12].Info).Result!;
            // Sets the same size on the node and in the record, so the view and the level data
            // agree.
            item.Node.Box.Size = ((IDecorationAsset)item.WorkspaceAsset!).Record.size = new(70);
            item.PositionItem(new(random.Next(-375, 375), random.Next(-770, 770)));
        }
        host.Step(60);

        Measure("resting", _ => { });
        var middle = new Vector2(375, 770);
        host.Pointers.PressAt(0, middle);
        // The finger stays within 300 of the middle on both axes. The different divisors keep it
        // from repeating a simple circle.
        Measure("moved by a finger", i => host.Pointers.MoveTo(0, middle + new Vector2(MathF.Sin(i / 10f), MathF.Cos(i / 13f)) * 300));
        host.Pointers.ReleaseAt(0, middle);
        Measure("zoomed in", _ => host.Pointers.WheelAt(middle, new(0, 1)), 60);
        // Twice as many steps as zooming in, so the view passes its starting zoom and goes on
        // outwards.
        Measure("zoomed out", _ => host.Pointers.WheelAt(middle, new(0, -1)), 120);
        var asked = ListBench.Times(30, () => editor.HasUnsavedChanges());
        Console.WriteLine($"what is not saved, asked after every touch: {asked[15]:0.0} ms, slowest {asked[^1]:0.0} ms");

        // The move runs before the timer's frame but inside the timed action, so its cost counts.
        // With 300 frames the printed values are at index 150 and 285 of the sorted times.
        void Measure(string name, Action<int> move, int frames = 300)
        {
            var frame = 0;
            var times = ListBench.Times(
                frames,
                () =>
                {
                    move(frame++);
                    host.Step();
                }
            );
            Console.WriteLine(
                $"editor with {workspace.SpawnedItems.Count} items, {name}: {times[frames / 2]:0.00} ms a frame, "
                    + $"95% within {times[frames * 95 / 100]:0.00} ms, slowest {times[^1].Within(16)}"
            );
        }
    }
}
