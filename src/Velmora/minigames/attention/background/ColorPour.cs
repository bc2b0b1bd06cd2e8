/*
 * Moves a wavy mask down over a flat colour to look like pouring paint. New builds the nodes and
 * leaves them switched off. Pour shows them and tweens Cover from 0 to 1, Drain fades them out,
 * and Dry returns to the hidden, opaque state from which the next Pour starts.
 */
using SkiaSharp;

namespace Velmora;

/// <summary>Paint that pours down over a board, with a wave at its lower edge.</summary>
public sealed class ColorPour : Component
{
    private const float PourTime = 0.25f,
        DrainTime = 0.3f,
        WaveHeight = 50,
        LipHeight = 13,
        Above = 200;
    private const int Waves = 2,
        Corners = 48;

    private Mask[] _masks = [];
    private Box _lip = null!;
    private BoardGround _paint = null!;
    private OpacityGroup _group = null!;

    public static ColorPour New(Node board)
    {
        var node = board.Fill("Paint");
        node.On = false;
        var pour = node.Add<ColorPour>();
        pour._group = node.Add<OpacityGroup>();
        var (lip, face) = (node.Fill("Lip"), node.Fill("Face"));
        pour._lip = lip.Fill("Color").AddBox(new());
        pour._lip.Hits = false;
        pour._paint = face.Fill("Color").Add<BoardGround>();
        // Cover relies on this order: mask 0 is the lip, mask 1 the face above it.
        pour._masks = [lip.Add<Mask>(), face.Add<Mask>()];
        return pour;
    }

    /// <param name="level">0: all paint is above the board. 1: it covers the board.</param>
    private void Cover(float level)
    {
        for (var i = 0; i < _masks.Length; i++)
        {
            // The lip reaches 13 units lower than the face, so a darker strip shows below the
            // wave.
            var lower = i == 0 ? LipHeight : 0;
            _masks[i].Outline = (width, height) => Wave(width, level * (height + 2 * WaveHeight) - WaveHeight + lower);
        }
    }

    /// <param name="low">Distance of the wave's middle from the upper edge.</param>
    private static SKPath Wave(float width, float low)
    {
        using var edge = new SKPathBuilder();
        edge.MoveTo(0, -Above);
        edge.LineTo(width, -Above);
        // Goes from right to left, because the outline has just reached the upper right corner.
        for (var i = Corners; i >= 0; i--)
        {
            var at = (float)i / Corners;
            edge.LineTo(at * width, low + WaveHeight * MathF.Sin(at * Waves * MathF.Tau));
        }
        edge.Close();
        return edge.Detach();
    }

    public void Pour(Rgba color)
    {
        // Ends a fade that may still run, which would otherwise hide the new paint.
        Dry();
        // In a preview the board's ground is wider than the board.
        var ground = Node.Parent!.FindChild<BoardGround>()!.Node;
        // Half of the extra width goes to each side: a ground of 1000 over a board of 750 gives
        // 125.
        var beside = MathF.Max(0, ground.Box.CurrentSize.X * ground.Scale.X - Node.Parent.Box.CurrentSize.X) / 2;
        (Node.Box.InsetMin, Node.Box.InsetMax) = (new(-beside, 0), new(beside, 0));
        Node.On = true;
        _paint.Gradient = new(color, color);
        _lip.Style = new BoxStyle { Fill = Shapes.Shade(color, 0.4f) };
        TweenExtensions.Value(this, () => 0, Cover, 1, PourTime).From(0).Ease(Ease.InSine);
    }

    public void Drain()
    {
        // Stops the pour where it is, so the paint fades in its present shape.
        Tweens.Kill(this);
        _group.FadeTo(0, DrainTime).OnEnd(Dry);
    }

    public void Dry()
    {
        Tweens.KillAll(Node);
        Node.On = false;
        _group.Alpha = 1;
    }
}
