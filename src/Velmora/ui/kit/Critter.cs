/*
 * Shows an animal's picture and lays eyelids over it for a short blink. The face is a separate
 * picture node, and this graphic on top draws nothing while the eyes are open. OnFrame derives the
 * blink from the time since the critter was shown and changes _isShut, which Draw then reads. The
 * lid colour follows from the face's key, so both are set together through Face.
 */
using Engine;
using SkiaSharp;

namespace Velmora;

/// <summary>An animal whose face shows a mood. It blinks from time to time.</summary>
public sealed class Critter : Graphic
{
    /// <summary>
    /// Seconds from blink to blink, seconds with closed eyes, and the side of the square in which
    /// the eyelids are laid out.
    /// </summary>
    private const float Each = 3.7f,
        Shut = 0.13f,
        Grid = 200;

    private static readonly SKPaint Skin = new() { IsAntialias = true },
        Lash =
            new()
            {
                IsAntialias = true,
                IsStroke = true,
                StrokeWidth = 6,
                StrokeCap = SKStrokeCap.Round,
                Color = Look.Ink.ToSkColor(1),
            };
    private static readonly SKPath Lashes = SKPath.ParseSvgPathData("M59 107q11 8 22 0M119 107q11 8 22 0");

    private SpritePicture _face = null!;
    private Rgba? _lid;
    private bool _isShut;
    private double _since;

    public Critter() => Hits = false;

    /// <param name="face">Key of any picture. Only the animals of <see cref="Lid"/> blink.</param>
    public static Critter On(Node parent, string face, float x, float y, float side)
    {
        var node = parent.Put("Critter", x, y, side, side);
        var picture = node.Fill("Face").Picture(face);
        var critter = node.Fill("Lids").Add<Critter>();
        // Must be set before Face, whose setter writes to the picture.
        critter._face = picture;
        critter.Face = face;
        return critter;
    }

    public string Face
    {
        set
        {
            _face.Key = value;
            _lid = Lid(value);
        }
    }

    // Colour of the eyelids; null for faces that don't blink, such as laughing ones with closed eyes.
    private static Rgba? Lid(string face) =>
        face switch
        {
            "critters/owl" or "critters/owl-sorry" => Look.Cream,
            "critters/fox" or "critters/fox-sorry" => "#FF8F4A",
            "critters/bear" or "critters/bear-sorry" => "#C98452",
            "critters/koala" or "critters/koala-sorry" => "#A9B4EC",
            "critters/panda" or "critters/panda-sorry" => "#4B4690",
            _ => default(Rgba?),
        };

    protected override bool TellsChanges => true;

    protected override void OnShow() => _since = App.Clock.RawTime;

    protected override void OnFrame()
    {
        // The eyes close in the last 0.13 seconds of each 3.7, so the first blink begins about
        // 3.57 seconds after OnShow.
        var isShut = _lid != null && (App.Clock.RawTime - _since) % Each > Each - Shut;
        // It doesn't blink behind a popup.
        if (isShut != _isShut && !(isShut && Node.IsCovered()))
            Change(ref _isShut, isShut);
    }

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        if (!_isShut || _lid is not { } lid)
            return;
        canvas.Save();
        // The coordinates below are for a square of 200, so the lids fit the eyes at any size.
        canvas.Scale(width / Grid, height / Grid);
        Skin.Color = lid.ToSkColor(alpha);
        canvas.DrawOval(70, 106, 12, 14, Skin);
        canvas.DrawOval(130, 106, 12, 14, Skin);
        Lash.Color = Look.Ink.ToSkColor(alpha);
        canvas.DrawPath(Lashes, Lash);
        canvas.Restore();
    }
}
