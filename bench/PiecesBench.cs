/*
 * Cuts one picture into a grid of five by five pieces, four times in the same AppHost. While the
 * cutting task runs, this thread keeps stepping frames and remembers the longest. The finished
 * pieces then become nodes on the page, whose first two frames are timed, and cloning them is
 * timed last. Each round destroys its nodes, so the next one starts with an empty page.
 */
using System.Diagnostics;
using Engine;
using SkiaSharp;

namespace Velmora.Bench;

/// <summary>
/// Measures how long it takes to cut a picture into 25 pieces, and the frames during that time and when all pieces appear.
/// </summary>
internal static class PiecesBench
{
    private const int Count = 5;
    private const float Side = 120,
        Scale = 0.72f;
    private static readonly SKSurface Surface = SKSurface.Create(new SKImageInfo(540, 1109));

    [Bench("pieces", "cutting up a picture")]
    public static void Run()
    {
        using var host = new AppHost();
        host.Draw += () =>
        {
            Surface.Canvas.Clear();
            Renderer.Draw(Surface.Canvas, Scale);
        };
        var page = new Node("Screen");
        page.Box.Size = new(Look.Width, Look.Height);
        host.Step(5);
        for (var round = 1; round <= 4; round++)
        {
            var clock = Stopwatch.StartNew();
            // The index counts along the rows: piece 7 is in column 2 of row 1, so its square
            // starts at 240, 120.
            var cuts = Enumerable
                .Range(0, Count * Count)
                .Select(i => new PictureCut(
                    new JigsawOutline(1, -1, 1, -1).Path(Side, Side),
                    SKRect.Create(i % Count * Side, i / Count * Side, Side, Side)
                ))
                .ToArray();
            var cutting = CutPicture.Cut(Sprites.Get("pictures/jungle-friends")!, new(Count * Side, Count * Side), cuts);
            var worst = 0.0;
            while (!cutting.IsCompleted)
                worst = Math.Max(worst, Frame(host));
            // Completion is noticed only between frames, so this time can include the rest of the
            // frame that was running.
            var cut = clock.Elapsed.TotalMilliseconds;
            // The task has completed, so GetResult does not block here, but it throws if the
            // cutting failed.
            var nodes = cutting
                .GetAwaiter()
                .GetResult()
                .Select(
                    (piece, i) =>
                    {
                        var node = page.Put("Piece", 40 + i % Count * 135, 300 + i / Count * 135, Side, Side);
                        var picture = node.Add<PicturePiece>();
                        (picture.Piece, picture.State, node.Angle) = (piece, PieceState.Loose, 4);
                        return node;
                    }
                )
                .ToArray();
            var first = Frame(host);
            var second = Frame(host);
            clock.Restart();
            foreach (var node in nodes.ToArray())
                node.Clone(page).Destroy();
            var clones = clock.Elapsed.TotalMilliseconds;
            foreach (var node in nodes)
                node.Destroy();
            // One more frame with the nodes destroyed, so that this work does not fall into the
            // next round.
            Frame(host);
            Console.WriteLine(
                $"round {round}: cut in {cut:0} ms, longest frame meanwhile {worst:0.0} ms; "
                    + $"first frame with them {first:0.0} ms, then {second:0.0} ms; 25 clones {clones:0.00} ms"
            );
        }
    }

    private static double Frame(AppHost host)
    {
        var clock = Stopwatch.StartNew();
        host.Step();
        return clock.Elapsed.TotalMilliseconds;
    }
}
