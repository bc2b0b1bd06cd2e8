using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>
/// A column that fills its rectangle, with the free end on top and the foot on the sea bed. Upside down it hangs from the surface. Sand
/// and sky hide the parts that reach beyond the rectangle.
/// </summary>
public sealed class ColumnArt : Graphic
{
    public const float Width = 160;

    private const float EndHeight = 160,
        EndCovers = 110,
        BodyHeight = 200,
        FootWidth = 200,
        FootHeight = 100,
        FootAbove = 78;

    // Edges of the collider as shares of the width, and the length of the soft tips that do not collide.
    private const float HullLeft = 0.2f,
        HullRight = 0.8f,
        Tip = 14;

    private struct Part
    {
        public Sprite? Sprite;
        public float Width,
            Height;
        public SpriteImage Kept;

        public void Draw(SKCanvas canvas, float middle, float y, float alpha, Rgba tint)
        {
            if (Sprite == null)
                return;
            var into = SKRect.Create(Width, Height);
            canvas.Save();
            // Move the canvas and not the rectangle, because the cached image belongs to the rectangle.
            canvas.Translate(middle - Width / 2, y);
            if (!canvas.QuickReject(into))
                Sprite.Draw(canvas, into, ref Kept, alpha, tint);
            canvas.Restore();
        }
    }

    private Part _end,
        _endLight,
        _body,
        _bodyLight,
        _foot;

    public override float Overflow => BodyHeight;

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        var middle = width / 2;
        for (var y = EndCovers; y < height; y += BodyHeight)
        {
            _body.Draw(canvas, middle, y, alpha, Color);
            _bodyLight.Draw(canvas, middle, y, alpha, Rgba.White);
        }
        _foot.Draw(canvas, middle, height - FootAbove, alpha, Color);
        _end.Draw(canvas, middle, 0, alpha, Color);
        _endLight.Draw(canvas, middle, 0, alpha, Rgba.White);
    }

    /// <summary>Adds a column and its collider. It rises from the sea bed or hangs from the surface.</summary>
    /// <param name="column">Part of an obstacle that the column fills.</param>
    internal static ColumnArt On(Node column, string kind, bool hangs, bool tinted)
    {
        var node = column.Fill("Art");
        if (hangs)
            node.Scale = new(1, -1);
        var art = node.Add<ColumnArt>();
        art.Hits = false;
        (art._end, art._body) = (Load("end", Width, EndHeight), Load("body", Width, BodyHeight));
        if (tinted)
            (art._endLight, art._bodyLight) = (Load("end-light", Width, EndHeight), Load("body-light", Width, BodyHeight));
        if (!hangs)
            art._foot = Load("foot", FootWidth, FootHeight);

        var hull = column.Fill("Hull");
        (hull.Box.AnchorMin, hull.Box.AnchorMax) = (new(HullLeft, 0), new(HullRight, 1));
        (hull.Box.InsetMin, hull.Box.InsetMax) = hangs ? (new Vector2(0, Tip), Vector2.Zero) : (Vector2.Zero, new Vector2(0, -Tip));
        hull.Add<Collider>().Friction = 0;
        return art;

        Part Load(string part, float width, float height) =>
            new()
            {
                Sprite = Sprites.Get($"squid/column-{kind}-{part}"),
                Width = width,
                Height = height,
            };
    }
}
