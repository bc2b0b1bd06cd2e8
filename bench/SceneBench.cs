/*
 * Times frames of the scene layer on one offscreen surface shared by all measurements.
 * CompareWithHand draws the same content through nodes and through plain canvas calls and prints
 * the ratio. Crowd moves 400 sprites in one given way, Rest counts the garbage of a still page,
 * and Play times three gallery screens. Each measurement loads its own scene through Page, and
 * most run some frames first so that caches are full before the clock starts.
 */
using System.Numerics;
using Engine;
using SkiaSharp;
using Velmora.Gallery;

namespace Velmora.Bench;

/// <summary>Compares the scene layer with direct drawing on the software renderer.</summary>
internal static class SceneBench
{
    private const int Sprites = 300,
        Boxes = 100,
        Labels = 60,
        Side = 60;
    private const float Scale = 0.72f;
    private static readonly SKSurface Surface = SKSurface.Create(new SKImageInfo(540, 1109));
    private static readonly string[] Keys = ["critters/fox", "critters/panda", "critters/bunny", "icons/coin-1", "icons/gem-1"];
    private static readonly BoxStyle Style = new()
    {
        Fill = Look.Gold,
        FillTo = Look.Coral,
        Corner = 18,
    };

    [Bench("scene", "the drawing")]
    public static void Run()
    {
        using var host = new AppHost();
        host.Draw += () =>
        {
            Surface.Canvas.Clear();
            Renderer.Draw(Surface.Canvas, Scale);
        };
        CompareWithHand(host);
        Crowd(host, "standing", null);
        // The step is one unit long and its direction turns by 0.1 radians a frame, so a sprite
        // walks a circle of radius 10 in about 63 frames.
        Crowd(host, "wandering", (node, time) => node.Position += new Vector2(MathF.Sin(time), MathF.Cos(time)));
        // At three degrees a frame, the 130 frames that Crowd runs first make 390 degrees, more
        // than a full turn. A smaller step would need more of them.
        Crowd(host, "turning", (node, _) => node.Angle += 3);
        Crowd(host, "changing colour", (node, time) => node.Get<SpritePicture>()!.Color = new(1, 0.5f + 0.5f * MathF.Sin(time), 1));
        Rest(host);
        Play(host);
    }

    /// <summary>
    /// The page is assigned inside the callback, so this relies on Load running it before it
    /// returns.
    /// </summary>
    private static Node Page(string name)
    {
        Node page = null!;
        App.Scenes.Load(
            name,
            () =>
            {
                page = new Node("Screen");
                page.Box.Size = new(Look.Width, Look.Height);
            }
        );
        return page;
    }

    private static void CompareWithHand(AppHost host)
    {
        var page = Page("Turning");
        for (var i = 0; i < Boxes; i++)
            page.Put("Box", Place(i, Boxes).X, Place(i, Boxes).Y, 100, 60).AddBox(Style);
        for (var i = 0; i < Sprites; i++)
            page.Sprite(Keys[i % Keys.Length], Place(i, Sprites).X, Place(i, Sprites).Y, Side, Side).Node.Add<Turning>();
        for (var i = 0; i < Labels; i++)
            page.Text("Label " + i, TextStyle.Body, Place(i, Labels).X, Place(i, Labels).Y, 140, 32).OneLine();

        // The pictures are painted once at the final scale, so drawing by hand only copies pixels.
        // A side of 60 becomes 43.2, rounded up to 44 pixels.
        var sprites = Keys.Select(key => Picture(Side, Side, canvas => Engine.Sprites.Get(key)!.Paint(canvas, Side, Side, Rgba.White)))
            .ToArray();
        var box = Picture(100, 60, canvas => Box.Paint(canvas, Style, 100, 60));
        using var font = new SKFont(Fonts.Get(TextStyle.Body.Face), TextStyle.Body.Size)
        {
            Edging = SKFontEdging.Antialias,
            Subpixel = true,
        };
        var texts = Enumerable.Range(0, Labels).Select(i => SKTextBlob.Create("Label " + i, font)!).ToArray();
        using var ink = new SKPaint { Color = Look.Cream.ToSkColor(), IsAntialias = true };
        var angle = 0f;
        var turns = new Dictionary<(int, int), SKImage>();

        // Draws in the order in which the page was filled: boxes, sprites, labels. The angle grows
        // by one degree a call, like that of Turning, so both sides do the same work.
        void ByHand()
        {
            var canvas = Surface.Canvas;
            canvas.Clear();
            angle++;
            for (var i = 0; i < Boxes; i++)
            {
                canvas.DrawImage(
                    box,
                    MathF.Round(Place(i, Boxes).X * Scale),
                    MathF.Round(Place(i, Boxes).Y * Scale),
                    SKSamplingOptions.Default
                );
            }

            for (var i = 0; i < Sprites; i++)
            {
                var turned = Turned(i % sprites.Length, (int)angle % 360);
                // A turned picture is larger than the sprite, so it is placed by its middle.
                // Sprite 2 stands at 74, 9.7; its middle at 104, 39.7 becomes 74.9, 28.6 in
                // pixels.
                var middle = (Place(i, Sprites) + new Vector2(Side / 2f)) * Scale;
                canvas.DrawImage(
                    turned,
                    MathF.Round(middle.X - turned.Width / 2f),
                    MathF.Round(middle.Y - turned.Height / 2f),
                    SKSamplingOptions.Default
                );
            }
            // The text was made at its unscaled size, so the canvas scales it. Boxes and sprites
            // are placed in pixels, so the matrix must be reset before the next call.
            canvas.SetMatrix(SKMatrix.CreateScale(Scale, Scale));
            for (var i = 0; i < Labels; i++)
                canvas.DrawText(texts[i], Place(i, Labels).X, Place(i, Labels).Y + 24, ink);
            canvas.ResetMatrix();
        }

        // Cache turned pictures, as the scene layer does too.
        SKImage Turned(int sprite, int degrees)
        {
            if (turns.TryGetValue((sprite, degrees), out var ready))
                return ready;
            // The diagonal of a square of 43.2 pixels is about 61, so 65 pixels hold it at any
            // angle.
            var side = (int)MathF.Ceiling(Side * Scale * 1.5f);
            using var surface = SKSurface.Create(new SKImageInfo(side, side));
            surface.Canvas.Translate(side / 2f, side / 2f);
            surface.Canvas.RotateDegrees(degrees);
            surface.Canvas.DrawImage(sprites[sprite], -Side * Scale / 2, -Side * Scale / 2, new SKSamplingOptions(SKFilterMode.Linear));
            // The cache holds at most 1,800 images, five sprites at 360 whole degrees.
            return turns[(sprite, degrees)] = surface.Snapshot();
        }

        // A full rotation fills the cache with every angle.
        for (var i = 0; i < 360; i++)
        {
            host.Step();
            ByHand();
        }

        // Alternate between both, so that other load on the machine affects them equally.
        List<double> layer = [],
            hand = [];
        for (var i = 0; i < 300; i++)
        {
            layer.Add(Time(() => host.Step()));
            hand.Add(Time(ByHand));
        }
        Console.WriteLine(
            $"300 turning sprites, 100 boxes, 60 labels: {Median(layer):N2} ms a frame, by hand {Median(hand):N2} ms, "
                + $"ratio {(Median(layer) / Median(hand)).Within(1.3, "to 1")}"
        );
    }

    // 400 sprites that all move in the same way, as in a busy game.
    private static void Crowd(AppHost host, string what, Action<Node, float>? live)
    {
        const int many = 400;
        var page = Page(what);
        for (var i = 0; i < many; i++)
        {
            var place = Place(i, many);
            var sprite = page.Sprite(Keys[i % Keys.Length], place.X, place.Y, Side, Side).Node;
            // Standing sprites get no component, so no code of their own runs in a frame.
            if (live == null)
                continue;
            // The index serves as the start time, so the sprites move out of step with each other.
            // Live must be set before the next frame, because OnFrame calls it without a check.
            var own = sprite.Add<Living>();
            (own.Live, own.Time) = (live, i);
        }
        // A full rotation fills the cache with every angle.
        host.Step(130);
        var times = new List<double>();
        for (var i = 0; i < 200; i++)
            times.Add(Time(() => host.Step()));
        Console.WriteLine($"{many} sprites {what}: {Median(times):N2} ms a frame");
    }

    /// <summary>
    /// Spreads items over the page without chance, so each run draws the same picture. Item 20 of
    /// 300 stands at 740 % 690 = 50 across and 97.3 down. The height grows evenly and stays below
    /// 1460.
    /// </summary>
    private static Vector2 Place(int i, int count) => new(i * 37 % 690, (float)i / count * 1460);

    private static SKImage Picture(float width, float height, Action<SKCanvas> paint)
    {
        // Rounding up keeps the last, partly covered pixel. The canvas is scaled, so the callback
        // paints in unscaled units.
        using var surface = SKSurface.Create(new SKImageInfo((int)MathF.Ceiling(width * Scale), (int)MathF.Ceiling(height * Scale)));
        surface.Canvas.Scale(Scale);
        paint(surface.Canvas);
        return surface.Snapshot();
    }

    private static void Rest(AppHost host)
    {
        var page = Page("Resting").Fill("Page");
        page.Ground();
        page.AddPageHead("Resting", "Nothing moves here");
        FillList(page.Put("List", 0, 130, Look.Width, 1400), 14);
        // Work left over from opening the page happens in these frames and stays out of the count.
        host.Step(100);
        var before = GC.GetAllocatedBytesForCurrentThread();
        host.Step(1000);
        Console.WriteLine(
            $"Resting screen: {(GC.GetAllocatedBytesForCurrentThread() - before) / 1000.0:N0} bytes of garbage a frame (below 1024)"
        );
    }

    // The busiest screen of the gallery: a rotating wheel above a list, with all controls.
    private static void Play(AppHost host)
    {
        foreach (var name in new[] { "playground", "playground-guests", "playground-chest" })
        {
            Exhibits.All[name].Build(Page(name).Fill("Page"));
            host.Step(20);
            var times = new List<double>();
            for (var i = 0; i < 300; i++)
                times.Add(Time(() => host.Step()));
            times.Sort();
            Console.WriteLine($"{name}: {times[150]:N2} ms a frame, slowest {times[^1].Within(16)}");
        }
    }

    private static void FillList(Node list, int rows)
    {
        for (var i = 0; i < rows; i++)
        {
            var row = list.AddRow("Row", Look.Margin, i * 92, Look.Content);
            Avatar.On(row.Put("Face", 16, 12, 56, 56), i % 2 == 0 ? "avatars/mei" : "avatars/tariq");
            row.Text("Player " + i, TextStyle.Name, 90, 24, 300, 32).OneLine();
            row.Text((i * 731).ToString("N0"), TextStyle.Number, 480, 16, 204, 48, Align.End);
        }
    }

    /// <summary>
    /// Uses the same clock as the other benchmarks, so that hand drawing and the layer are measured
    /// alike.
    /// </summary>
    private static double Time(Action frame)
    {
        var start = VisitBench.ThreadTime();
        frame();
        return VisitBench.ThreadTime() - start;
    }

    /// <summary>
    /// For an even number of times this takes the upper of the two middle ones: entry 150 of 300.
    /// An empty list throws.
    /// </summary>
    private static double Median(List<double> times) => times.Order().ElementAt(times.Count / 2);

    private sealed class Turning : Component
    {
        protected override void OnFrame() => Node.Angle++;
    }

    private sealed class Living : Component
    {
        public Action<Node, float> Live = null!;
        public float Time;

        /// <summary>
        /// The time advances before the call, so a sprite that starts at 3 first sees 3.1.
        /// </summary>
        protected override void OnFrame() => Live(Node, Time += 0.1f);
    }
}
