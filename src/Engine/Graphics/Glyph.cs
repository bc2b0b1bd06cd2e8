/*
 * Draws a Material icon as a filled vector path in one colour, on the largest square that fits
 * centred in the node's rectangle. The instance drawing method only works out that square and
 * hands over to the static one, which other drawing code can call without a node. An outline is
 * built on the first drawing of its kind, then kept in a static cache that all instances share.
 * Size, position and colour are applied at drawing time, so one cached path serves them all and
 * must not be changed or disposed by its users.
 */
using System.Collections.Concurrent;
using Material.Icons;
using SkiaSharp;

namespace Engine;

/// <summary>An icon in one colour.</summary>
public sealed class Glyph : Graphic
{
    /// <summary>
    /// Side of the square in which the outlines are given, including the triangle in Drawing. A
    /// side of 48 therefore draws at scale 2.
    /// </summary>
    private const float Grid = 24;
    private static readonly ConcurrentDictionary<MaterialIconKind, SKPath> Paths = new();
    private static readonly ConcurrentDictionary<MaterialIconKind, string> Names = new();
    /// <summary>
    /// Shared by all icons, so the static Draw sets the colour before each use and nothing may rely
    /// on the colour left by an earlier call.
    /// </summary>
    private static readonly SKPaint Ink = new() { IsAntialias = true };

    /// <summary>
    /// Graphic starts with Hits on. An icon turns it off, and a caller that needs pointer events
    /// can set it again after construction.
    /// </summary>
    public Glyph() => Hits = false;

    /// <summary>Loads the icons, which takes a moment.</summary>
    internal static void Warm()
    {
        // The result is dropped, as only the loading matters here. Paths stays empty, so each
        // outline is still built when first drawn.
        MaterialIconDataProvider.GetData(default);
        foreach (var kind in Enum.GetValues<MaterialIconKind>())
            Name(kind);
    }

    /// <summary>
    /// Caches the names of icons. The runtime sometimes drops its own cache, and finding thousands of names again takes most of
    /// a frame.
    /// </summary>
    public static string Name(MaterialIconKind kind) => Names.GetOrAdd(kind, static k => k.ToString());

    public MaterialIconKind Kind
    {
        get;
        set => Change(ref field, value);
    }
    /// <summary>
    /// Holds because Draw reads only Kind and Color besides its arguments, and both setters go
    /// through Change. A new property that affects the drawing must do the same, or the old picture
    /// stays.
    /// </summary>
    protected override bool TellsChanges => true;

    // The package's own triangle looks small and pointed beside the round letters of a button.
    private static string Drawing(MaterialIconKind kind) =>
        kind == MaterialIconKind.Play
            ? "M7 6.3Q7 3.2 9.7 4.7L20.2 10.7Q22.4 12 20.2 13.3L9.7 19.3Q7 20.8 7 17.7Z"
            : MaterialIconDataProvider.GetData(kind);

    /// <summary>
    /// The thin test comes first, so a kind on both lists would only be thickened. The caller owns
    /// the returned path.
    /// </summary>
    private static SKPath Read(MaterialIconKind kind)
    {
        var drawn = SKPath.ParseSvgPathData(Drawing(kind));
        if (IsThin(kind))
        {
            // GetFillPath returns a new path, so the parsed one can be disposed. The plain case
            // below returns the parsed path itself and must not dispose it.
            using (drawn)
            using (
                var pen = new SKPaint
                {
                    Style = SKPaintStyle.StrokeAndFill,
                    StrokeWidth = 1,
                    StrokeJoin = SKStrokeJoin.Round,
                }
            )
            {
                return pen.GetFillPath(drawn);
            }
        }
        if (!IsStroke(kind))
            return drawn;
        // Round the ends, to match the letters beside these icons.
        using (drawn)
        using (var round = SKPathEffect.CreateCorner(1.3f))
        using (var paint = new SKPaint { PathEffect = round })
            return paint.GetFillPath(drawn);
    }

    /// <summary>Whether the icon gets thicker lines, to match the letters beside it.</summary>
    private static bool IsThin(MaterialIconKind kind) =>
        kind
            is MaterialIconKind.Autorenew
                or MaterialIconKind.Cancel
                or MaterialIconKind.CheckboxBlankCircleOutline
                or MaterialIconKind.ClockOutline
                or MaterialIconKind.ContentCopy
                or MaterialIconKind.ExitToApp
                or MaterialIconKind.FlagOutline
                or MaterialIconKind.FlipHorizontal
                or MaterialIconKind.FlipVertical
                or MaterialIconKind.FormatLetterCase
                or MaterialIconKind.FormatListBulleted
                or MaterialIconKind.Grid
                or MaterialIconKind.Hanger
                or MaterialIconKind.HeartOutline
                or MaterialIconKind.ImageFilterCenterFocus
                or MaterialIconKind.ImageOutline
                or MaterialIconKind.Login
                or MaterialIconKind.Logout
                or MaterialIconKind.Magnify
                or MaterialIconKind.Menu
                or MaterialIconKind.Refresh
                or MaterialIconKind.Replay
                or MaterialIconKind.Restart
                or MaterialIconKind.RotateRight
                or MaterialIconKind.SourceBranch
                or MaterialIconKind.Speedometer
                or MaterialIconKind.SpeedometerMedium
                or MaterialIconKind.SpeedometerSlow
                or MaterialIconKind.StarOutline
                or MaterialIconKind.Tune
                or MaterialIconKind.TuneVertical
                or MaterialIconKind.UTurnLeft;

    /// <summary>Whether the icon consists of a few straight strokes.</summary>
    private static bool IsStroke(MaterialIconKind kind) =>
        kind
            is MaterialIconKind.Check
                or MaterialIconKind.CheckBold
                or MaterialIconKind.Close
                or MaterialIconKind.CloseThick
                or MaterialIconKind.Plus
                or MaterialIconKind.PlusThick
                or MaterialIconKind.ChevronLeft
                or MaterialIconKind.ChevronRight
                or MaterialIconKind.ChevronUp
                or MaterialIconKind.ChevronDown
                or MaterialIconKind.ArrowLeftBold
                or MaterialIconKind.ArrowRightBold
                or MaterialIconKind.ArrowUpBold
                or MaterialIconKind.ArrowDownBold
                or MaterialIconKind.ArrowLeftThick
                or MaterialIconKind.ArrowRightThick;

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        // A rectangle of 100 by 40 gives a side of 40, drawn at x 30 and y 0.
        var side = MathF.Min(width, height);
        Draw(canvas, Kind, (width - side) / 2, (height - side) / 2, side, Color, alpha);
    }

    public static void Draw(SKCanvas canvas, MaterialIconKind kind, float x, float y, float side, Rgba color, float alpha = 1)
    {
        var path = Paths.GetOrAdd(kind, Read);
        Ink.Color = color.ToSkColor(alpha);
        canvas.Save();
        // Moving before scaling keeps x and y in the caller's units. The other way round, an x of
        // 30 at scale 2 would land at 60.
        canvas.Translate(x, y);
        canvas.Scale(side / Grid);
        canvas.DrawPath(path, Ink);
        canvas.Restore();
    }
}
