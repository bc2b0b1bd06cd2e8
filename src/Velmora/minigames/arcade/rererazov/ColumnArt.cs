using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>
/// A column as long as its rectangle: the free end above, its foot on the sea bed. Turned upside down it hangs from the surface.
/// What it lacks below its rectangle is hidden by the sand or the sky.
/// </summary>
public sealed class ColumnArt : Graphic
{
    public const float Width = 160;

    private const float EndHeight = 160, EndCovers = 110, BodyHeight = 200, FootWidth = 200, FootHeight = 100, FootAbove = 78;

    // The hull in shares of the width, and how far the soft tips reach out of it.
    private const float HullLeft = 0.2f, HullRight = 0.8f, Tip = 24;

    private string _kind = "";
    private bool _tinted, _stands;
    private SpriteImage _end, _endLight, _body, _bodyLight, _foot;

    public override float Overflow => BodyHeight;

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        var left = (width - Width) / 2;
        for (var y = EndCovers; y < height; y += BodyHeight)
            Layers("body", ref _body, ref _bodyLight, SKRect.Create(left, y, Width, BodyHeight));
        if (_stands)
            Part("foot", ref _foot, SKRect.Create((width - FootWidth) / 2, height - FootAbove, FootWidth, FootHeight), Color);
        Layers("end", ref _end, ref _endLight, SKRect.Create(left, 0, Width, EndHeight));

        void Layers(string part, ref SpriteImage kept, ref SpriteImage light, SKRect into)
        {
            Part(part, ref kept, into, Color);
            if (_tinted) Part(part + "-light", ref light, into, Rgba.White);
        }

        void Part(string part, ref SpriteImage kept, SKRect into, Rgba tint)
        {
            if (!canvas.QuickReject(into)) Sprites.Get($"squid/column-{_kind}-{part}")?.Draw(canvas, into, ref kept, alpha, tint);
        }
    }

    /// <summary>A column with its hull, from the sea bed up or from the surface down.</summary>
    /// <param name="column">The part of an obstacle that it fills.</param>
    internal static ColumnArt On(Node column, string kind, bool hangs, bool tinted)
    {
        var node = column.Fill("Art");
        if (hangs) node.Scale = new(1, -1);
        var art = node.Add<ColumnArt>();
        (art._kind, art._tinted, art._stands, art.Hits) = (kind, tinted, !hangs, false);
        var hull = column.Fill("Hull");
        (hull.Box.AnchorMin, hull.Box.AnchorMax) = (new(HullLeft, 0), new(HullRight, 1));
        (hull.Box.InsetMin, hull.Box.InsetMax) = hangs ? (new Vector2(0, Tip), Vector2.Zero) : (Vector2.Zero, new Vector2(0, -Tip));
        hull.Add<Collider>().Friction = 0;
        return art;
    }
}
