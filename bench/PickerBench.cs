/*
 * Registers a template for each sprite, fills a ModAssetList with them and scrolls it from top to
 * bottom three times, twice slowly and once fast. Init receives only names, so the templates are
 * registered before it. All three runs use the same list, so the second shows what is gained from
 * the first.
 */
using Engine;
using SkiaSharp;
using Velmora.Gallery;

namespace Velmora.Bench;

/// <summary>Measures scrolling through a picker in which every cell shows a live asset.</summary>
internal static class PickerBench
{
    [Bench("pickers", "scrolling through hundreds of live previews")]
    public static void Run()
    {
        using var surface = SKSurface.Create(new SKImageInfo(540, 1109));
        using var host = new AppHost();
        host.Draw += () => Renderer.Draw(surface.Canvas, 0.72f);
        var screen = new Node("Screen");
        screen.Box.Size = new(Look.Width, Look.Height);
        ScreenStage.Open();
        var sprites = App.Content.SpritesIn("").ToList();
        foreach (var sprite in sprites)
            Templates.Register("Bench_" + sprite, () => PictureAsset.New(sprite));
        var place = new Node("Picker", ScreenStage.Scope.Get<MainCanvases>().PanelCanvas);
        place.Box.Stretch();
        var list = ScreenStage.Scope.Get<AddressableAssetPool>().Create<ModAssetList>(ModWidgetKeys.ASSET_LIST)!;
        list.Node.SetParent(place, Keep.Local);
        list.Node.StretchToParent();
        list.Init(sprites.Select(sprite => "Bench_" + sprite), null, null);
        host.Step(30);
        foreach (var (name, speed) in new[] { ("the first time", 12f), ("again", 12f), ("fast", 90f) })
        {
            list.ScrollRect!.Offset = default;
            host.Step(30);
            // Speed is the distance per frame: a list 9,000 high takes 750 frames at 12, but 100
            // at 90.
            var frames = (int)(list.Layout.preferredHeight / speed);
            var times = ListBench.Times(
                frames,
                () =>
                {
                    list.ScrollRect.Offset += new System.Numerics.Vector2(0, speed);
                    host.Step();
                }
            );
            // The indexes need times in ascending order: of 750 frames, entry 375 is the middle
            // one and entry 742 marks 99%.
            Console.WriteLine(
                $"{sprites.Count} previews, {name}: {times[frames / 2]:N2} ms a frame, 99% within {times[frames * 99 / 100]:N2} ms, "
                    + $"slowest {times[^1].Within(16)}, {list.ListItems!.Count} alive"
            );
        }
    }
}
