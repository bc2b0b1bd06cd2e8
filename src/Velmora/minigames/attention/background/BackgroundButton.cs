using System.Numerics;

namespace Velmora;

/// <summary>A coloured disc under the paint, and a dashed outline above it that stays visible.</summary>
public sealed class BackgroundButton : Component
{
    /// <summary>Corner radius that makes circles of any size round.</summary>
    private const float Round = 400;

    private const float Margin = 6,
        Lip = 13;

    private static readonly BoxStyle Outline = new()
    {
        Fill = Look.Ink.WithAlpha(0.17f),
        Corner = Round,
        Border = 9,
        BorderColor = Rgba.White,
        Dashed = true,
    };

    private Node disk = null!;
    private Box dashedCircle = null!;

    /// <param name="discs">Parent of the disc, below the paint. The outline lies above the paint, in the same cell.</param>
    public static BackgroundButton New(string name, Node discs, Node outlines, Rgba color)
    {
        var node = new Node(name, outlines);
        var circle = node.Add<BackgroundButton>();
        circle.Color = color;
        var target = Circle(node, Outline);
        circle.dashedCircle = target.Get<Box>()!;
        circle.button = target.Add<ClickReaction>();

        circle.disk = new Node(name, discs);
        var face = Circle(
            circle.disk,
            new BoxStyle
            {
                Fill = color,
                Corner = Round,
                // A lip would flatten the circle.
                Shadow = new(0, Lip, 0, Shapes.Shade(color, 0.38f)),
                Glow = Styles.CardShadow with { Y = 2 * Lip },
            }
        );
        face.Get<Box>()!.Hits = false;
        AddLayer("shapes/circle-light").Scale = new(1.2f);
        AddLayer("dots/eyes");
        AddLayer("dots/pupils");
        return circle;

        Node AddLayer(string sprite)
        {
            var layer = face.Fill("Layer").Add<SpritePicture>();
            (layer.Key, layer.Hits) = (sprite, false);
            return layer.Node;
        }

        static Node Circle(Node cell, BoxStyle style)
        {
            var face = cell.Fill("Room", Margin).Fill("Circle");
            face.Add<FitAspect>();
            face.AddBox(style);
            return face;
        }
    }

    public Rgba Color { get; private set; }

    public ClickReaction button { get; private set; } = null!;

    /// <summary>Moves the disc and its outline into the cell.</summary>
    public void PutInto(int cell)
    {
        var size = new Vector2(1f / BackgroundQuestions.Columns, 1f / BackgroundQuestions.Rows);
        var (row, column) = Math.DivRem(cell, BackgroundQuestions.Columns);
        var corner = new Vector2(column, BackgroundQuestions.Rows - 1 - row) * size;
        foreach (var part in (ReadOnlySpan<Node>)[Node, disk])
        {
            part.Box.Stretch();
            (part.Box.AnchorMin, part.Box.AnchorMax) = (corner, corner + size);
        }
    }

    public void ShowColor()
    {
        Node.On = false;
        disk.On = true;
        disk.ScaleTo(1, 0.2f).From(default).Ease(Ease.OutBack);
    }

    public void HideColor()
    {
        disk.On = false;
        Node.On = true;
        dashedCircle.Color = Rgba.White;
    }

    public void Reveal()
    {
        disk.On = Node.On = true;
        dashedCircle.Color = Rgba.Clear;
        disk.PunchScale(0.15f, 0.3f, 1, 0);
    }

    /// <summary>Fades the outline: another circle was the right one.</summary>
    public void Pale() => dashedCircle.Color = Rgba.White.WithAlpha(0.5f);

    /// <summary>Starts or stops the turning of the dashes.</summary>
    public void Turn(bool on)
    {
        Tweens.KillId(this);
        button.Node.Angle = 0;
        if (on)
            button.Node.SpinTo(-360, 6).Ease(Ease.Linear).Loops(-1).Id(this);
    }
}
