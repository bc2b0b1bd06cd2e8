using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>
/// Draws the loaded scenes. The logical screen has 750 x 1540 units with the world's origin in its middle. The scale is the
/// number of pixels per unit.
/// </summary>
public static partial class Renderer
{
    public const float Width = 750,
        Height = 1540;

    /// <summary>
    /// Units. Larger things are not drawn: sizes may come from other players' levels, and filling such a thing with stripes
    /// would take forever.
    /// </summary>
    private const float MaxSize = 1_000_000;

    private static readonly List<CanvasLayer> Ordered = [];
    private static readonly SKNoDrawCanvas Nowhere = new(8192, 8192);
    private static SKCanvas? _mayBeDrawnAgain;
    private static bool _paintingAhead;

    // Number of graphics that this frame has finished, and how many of them the second pass still has to skip.
    private static int _finished,
        _toSkip;

    /// <summary>Pixels per unit in the picture that is being drawn. Cached bitmaps are made for it.</summary>
    public static float PixelScale { get; private set; } = 1;

    /// <summary>Draws a frame over the last one.</summary>
    /// <param name="pictureScale">Scale for the cached bitmaps while the real one is still changing.</param>
    public static void Draw(SKCanvas canvas, float scale, float left = 0, float top = 0, float? pictureScale = null) =>
        Draw(canvas, scale, left, top, pictureScale, until: null);

    /// <param name="until">Draws only what is below this layer. Null draws everything.</param>
    internal static void Draw(SKCanvas canvas, float scale, float left, float top, float? pictureScale, CanvasLayer? until)
    {
        PaintCache.TakeOrders();
        (_mayBeDrawnAgain, _finished) = (canvas, 0);
        try
        {
            DrawOnce(canvas, scale, left, top, pictureScale, until);
        }
        finally
        {
            _mayBeDrawnAgain = null;
        }
        if (!PaintCache.Deliver())
            return;
        // The second pass continues with the first graphic whose bitmap was missing.
        _toSkip = _finished;
        try
        {
            DrawOnce(canvas, scale, left, top, pictureScale, until);
        }
        finally
        {
            _toSkip = 0;
        }
    }

    /// <summary>Paints the bitmaps of a hidden page on other threads, so that it opens without delay.</summary>
    public static void PaintAhead(Node page)
    {
        PaintCache.TakeOrders(all: true);
        PaintCache.BeginToShow(goesOn: false);
        using var nowhere = new SKNoDrawCanvas((int)(Width * PixelScale), (int)(Height * PixelScale));
        var toScreen = new Matrix3x2(PixelScale, 0, 0, -PixelScale, Width / 2 * PixelScale, Height / 2 * PixelScale);
        // A page without a parent will fill the screen when it gets one.
        var size = page.Box.Size;
        if (page.Parent == null)
            page.Box.Size = new(Width, Height);
        _paintingAhead = true;
        try
        {
            DrawNode(nowhere, page, toScreen, 1, top: true);
        }
        finally
        {
            _paintingAhead = false;
            page.Box.Size = size;
            PaintCache.LetPaint();
        }
    }

    /// <param name="until">Draws only what is below this layer. Null draws everything.</param>
    internal static void DrawOnce(
        SKCanvas canvas,
        float scale,
        float left = 0,
        float top = 0,
        float? pictureScale = null,
        CanvasLayer? until = null
    )
    {
        PaintCache.BeginToShow(goesOn: _toSkip > 0);
        PixelScale = pictureScale ?? scale;
        var toScreen = new Matrix3x2(scale, 0, 0, -scale, left + Width / 2 * scale, top + Height / 2 * scale);
        Order();
        var next = 0;
        if (_ground != null)
        {
            if (_toSkip == 0)
                _ground.Draw(canvas);
            next = Ordered.IndexOf(_ground.Under!);
        }
        else
        {
            for (; next < Ordered.Count && Ordered[next].Order < 0; next++)
                DrawLayer(canvas, Ordered[next], toScreen);
            DrawScenes(canvas, toScreen);
        }
        for (; next < Ordered.Count && Ordered[next] != until; next++)
        {
            _watching?.Reach(Ordered[next]);
            DrawLayer(canvas, Ordered[next], toScreen);
        }
        canvas.ResetMatrix();
    }

    private static void DrawScenes(SKCanvas canvas, in Matrix3x2 toScreen)
    {
        var scenes = App.Scenes.Loaded;
        for (var s = 0; s < scenes.Count; s++)
        {
            for (var i = 0; i < scenes[s].Roots.Count; i++)
                DrawNode(canvas, scenes[s].Roots[i], toScreen, 1);
        }
    }

    /// <summary>Draws one subtree so that its rectangle fills the canvas from (0, 0) to (width, height), in pixels.</summary>
    public static void DrawSubtree(SKCanvas canvas, Node node, float width, float height) =>
        DrawSubtree(canvas, node, node.Box.Area, width, height);

    /// <summary>The same for another area, given in the node's own coordinates.</summary>
    public static void DrawSubtree(SKCanvas canvas, Node node, Area area, float width, float height)
    {
        var before = PixelScale;
        var sx = width / MathF.Max(area.Width, 0.01f);
        var sy = height / MathF.Max(area.Height, 0.01f);
        PixelScale = MathF.Max(sx, sy);
        if (Matrix3x2.Invert(node.World, out var fromWorld))
            DrawNode(canvas, node, fromWorld * new Matrix3x2(sx, 0, 0, -sy, -area.X * sx, area.Top * sy), 1, layersToo: true);
        canvas.ResetMatrix();
        PixelScale = before;
    }

    /// <summary>Draws a subtree into a rectangle of the canvas, wherever the subtree is in the world.</summary>
    internal static void DrawInside(SKCanvas canvas, Node node, SKRect into, float alpha)
    {
        var area = node.Box.Area;
        if (area.Width <= 0 || area.Height <= 0 || !Matrix3x2.Invert(node.World, out var fromWorld))
            return;
        var before = canvas.TotalMatrix;
        var pixels = PixelScale;
        var (sx, sy) = (into.Width / area.Width, into.Height / area.Height);
        var place = new Matrix3x2(before.ScaleX, before.SkewY, before.SkewX, before.ScaleY, before.TransX, before.TransY);
        PixelScale *= MathF.Max(sx, sy);
        canvas.Save();
        canvas.ClipRect(into);
        DrawNode(
            canvas,
            node,
            fromWorld * new Matrix3x2(sx, 0, 0, -sy, into.Left - area.X * sx, into.Top + area.Top * sy) * place,
            alpha,
            layersToo: true
        );
        canvas.Restore();
        canvas.SetMatrix(in before);
        PixelScale = pixels;
    }

    /// <summary>Saves the current screen, or one subtree, as a PNG file.</summary>
    public static void SavePng(string file, float scale = 1, Node? subtree = null)
    {
        LayoutSystem.Run();
        var size = subtree?.Box.Size ?? new(Width, Height);
        using var surface = SKSurface.Create(new SKImageInfo(Math.Max(1, (int)(size.X * scale)), Math.Max(1, (int)(size.Y * scale))));
        surface.Canvas.Clear(subtree == null ? SKColors.Black : SKColors.Transparent);
        if (subtree == null)
            DrawOnce(surface.Canvas, scale);
        else
            DrawSubtree(surface.Canvas, subtree, size.X * scale, size.Y * scale);
        using var image = surface.Snapshot();
        using var data = image.Encode(SKEncodedImageFormat.Png, 90);
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(file))!);
        using var stream = File.Create(file);
        data.SaveTo(stream);
    }

    /// <summary>Layers from back to front: by their order, then by their place in the tree.</summary>
    internal static List<CanvasLayer> Order()
    {
        Ordered.Clear();
        Ordered.AddRange(App.Host.Layers);
        // An insertion sort is fast for a few elements that are nearly sorted, keeps equal ones in place and allocates nothing.
        for (var i = 1; i < Ordered.Count; i++)
        {
            for (var k = i; k > 0 && Before(Ordered[k], Ordered[k - 1]); k--)
                (Ordered[k], Ordered[k - 1]) = (Ordered[k - 1], Ordered[k]);
        }

        return Ordered;
    }

    private static bool Before(CanvasLayer a, CanvasLayer b) => a.Order != b.Order ? a.Order < b.Order : TreeOrder(a.Node, b.Node) < 0;

    /// <summary>Negative when <paramref name="a"/> is drawn before <paramref name="b"/>.</summary>
    internal static int TreeOrder(Node a, Node b)
    {
        int da = Depth(a),
            db = Depth(b);
        var difference = da - db;
        while (da > db)
        {
            a = a.Parent!;
            da--;
        }
        while (db > da)
        {
            b = b.Parent!;
            db--;
        }
        if (a == b)
            return difference;
        while (a.Parent != b.Parent)
        {
            a = a.Parent!;
            b = b.Parent!;
        }
        return a.Index - b.Index;
    }

    private static int Depth(Node node)
    {
        var depth = 0;
        for (var above = node.Parent; above != null; above = above.Parent)
            depth++;
        return depth;
    }

    private static void DrawLayer(SKCanvas canvas, CanvasLayer layer, in Matrix3x2 toScreen)
    {
        var alpha = 1f;
        for (var above = layer.Node.Parent; above != null; above = above.Parent)
        {
            if (above.Get<OpacityGroup>() is { } group)
                alpha *= group.Alpha;
        }

        DrawNode(canvas, layer.Node, toScreen, alpha, top: true);
    }

    private static void DrawNode(SKCanvas canvas, Node node, in Matrix3x2 toScreen, float alpha, bool top = false, bool layersToo = false)
    {
        // Nodes that are destroyed at the end of this frame have often been replaced already.
        if (node.Destroyed || ((!node.On || node.IsFlat) && !(_paintingAhead && top)))
            return;
        var components = node.Components;
        Mask? mask = null;
        SortingGroup? sorting = null;
        var graphics = false;
        for (var i = 0; i < components.Count; i++)
        {
            switch (components[i])
            {
                case CanvasLayer { Enabled: true } when !top && !layersToo:
                    return;
                case OpacityGroup { Enabled: true } group:
                    alpha *= group.Alpha;
                    break;
                case Mask { Enabled: true } found:
                    mask = found;
                    break;
                case SortingGroup { Enabled: true } found:
                    sorting = found;
                    break;
                case Graphic { Enabled: true }:
                    graphics = true;
                    break;
            }
        }

        // Closed pages are faded out too, but must be painted when they are prepared in advance.
        if (alpha <= 0.001f && !_paintingAhead)
            return;

        if (graphics || mask != null)
        {
            var area = node.Rect?.Area ?? default;
            var matrix = new Matrix3x2(1, 0, 0, -1, area.X, area.Top) * node.World * toScreen;
            if (mask != null)
            {
                canvas.Save();
                SetMatrix(canvas, matrix);
                mask.Clip(canvas, area.Width, area.Height);
                _watching?.See(canvas, mask, mask.Looks, true, area.Width, area.Height, 1, -1);
                if (canvas.IsClipEmpty)
                {
                    canvas.Restore();
                    return;
                }
            }
            if (graphics && sorting == null)
            {
                SetMatrix(canvas, matrix);
                for (var i = 0; i < components.Count; i++)
                {
                    if (components[i] is Graphic { Enabled: true } graphic)
                        DrawGraphic(canvas, graphic, area, alpha);
                }
            }
        }
        if (sorting != null)
        {
            DrawSorted(canvas, node, toScreen, alpha, layersToo);
        }
        else
        {
            var children = node.Children;
            for (var i = 0; i < children.Count; i++)
                DrawNode(canvas, children[i], toScreen, alpha, layersToo: layersToo);
        }
        if (mask != null)
            canvas.Restore();
    }

    private static void DrawGraphic(SKCanvas canvas, Graphic graphic, in Area area, float alpha)
    {
        if (_toSkip > 0)
        {
            _toSkip--;
            return;
        }
        var reach = graphic.Overflow;
        if (
            MathF.Max(area.Width, area.Height) > MaxSize
            || reach >= 0 && canvas.QuickReject(new SKRect(-reach, -reach, area.Width + reach, area.Height + reach))
        )
        {
            _finished += PaintCache.Waits ? 0 : 1;
            return;
        }
        // The contents of a live picture are watched one by one, so it is drawn.
        if (_watching != null && graphic is not LivePicture)
        {
            _watching.See(canvas, graphic, graphic.Looks, graphic.Tells, area.Width, area.Height, alpha, reach);
            return;
        }
        var (done, waited) = (_finished, PaintCache.Waits);
        if (canvas == _mayBeDrawnAgain && waited)
        {
            // Everything from here on is drawn in the second pass. This call only finds out which bitmaps it needs.
            var matrix = canvas.TotalMatrix;
            canvas = Nowhere;
            canvas.SetMatrix(in matrix);
        }
        var saves = canvas.SaveCount;
        try
        {
            graphic.Draw(canvas, area.Width, area.Height, alpha);
        }
        catch (Exception e)
        {
            // Clips left over from the failed graphic would hide everything after it.
            canvas.RestoreToCount(saves);
            Log.Error($"'{graphic.Node.Path}' could not be drawn and is hidden", e);
            graphic.Enabled = false;
        }
        if (waited)
            return;
        // The second pass cannot continue in the middle of a graphic with several bitmaps. Then it starts from the beginning.
        _finished =
            !PaintCache.Waits ? done + (graphic.Enabled ? 1 : 0)
            : graphic is PaintedGraphic or SpritePicture or TiledPicture ? done
            : 0;
    }

    private static void SetMatrix(SKCanvas canvas, in Matrix3x2 m)
    {
        var matrix = new SKMatrix(m.M11, m.M21, m.M31, m.M12, m.M22, m.M32, 0, 0, 1);
        canvas.SetMatrix(in matrix);
    }
}
