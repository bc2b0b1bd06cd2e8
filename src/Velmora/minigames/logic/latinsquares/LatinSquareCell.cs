using System.Numerics;

namespace Velmora;

/// <summary>A number or its shape, on the board, in the row below it, or moving between them.</summary>
public sealed class LatinSquareCell : Component, IPointerDown, IPressable
{
    private const float Cell = 220,
        Grown = 1.1f,
        Rim = 8;

    private Box _background = null!,
        _shine = null!;

    /// <summary>Plate behind the content. Without it, some shapes would not be visible on a cell of their colour.</summary>
    private Box _plate = null!;
    private Node _blank = null!,
        _selected = null!,
        contentParent = null!;
    private Label label = null!;

    /// <summary>The number of the cell.</summary>
    public int intTag { get; private set; }

    public event Action? Pressed;

    /// <summary>False: the cell shows only that its number is missing.</summary>
    public bool isVisible
    {
        get;
        set
        {
            field = value;
            contentParent.On = label.Node.On = value;
            _blank.On = !value;
        }
    } = true;

    public bool isSelected
    {
        get;
        set
        {
            field = value;
            _selected.On = value;
            // A selected cell is above its neighbours, because it is larger.
            if (value)
                Node.Index = Node.Parent!.Children.Count;
            Tweens.KillId((this, "size"));
            Node.ScaleTo(value ? Grown : 1, 0.1f).Ease(Ease.OutSine).Id((this, "size"));
        }
    }

    public Rgba color
    {
        set =>
            _background.Style = _background.Style with
            {
                Fill = value,
                LipColor = value == Look.Cream ? Look.CreamLip : RaisedButton.Shade(value),
            };
    }

    /// <param name="rim">Colour of the frame around a selected cell.</param>
    public static LatinSquareCell New(Node parent, string name, float side, Rgba rim, float lip = 12, Shadow? shadow = null)
    {
        var scale = side / Cell;
        var node = new Node(name, parent);
        node.Box.Size = new(side);
        var cell = node.Add<LatinSquareCell>();
        cell._background = node.AddBox(
            new BoxStyle
            {
                Fill = Look.Cream,
                LipColor = Look.CreamLip,
                Lip = lip,
                Corner = 44 * scale,
                TopLight = 3,
                Shadow = shadow,
            }
        );
        var face = node.Fill("Content");
        face.Box.InsetMin = new(0, lip);
        cell._blank = face.Fill("Blank", 22 * scale);
        cell
            ._blank.AddBox(
                new BoxStyle
                {
                    Fill = Look.Ink.WithAlpha(0.12f),
                    Corner = 34 * scale,
                    Border = 8 * scale,
                    BorderColor = Look.Ink.WithAlpha(0.55f),
                    Dashed = true,
                }
            )
            .Hits = false;
        cell.contentParent = face.Fill("Shape", 16 * scale);
        cell._plate = cell.contentParent.AddBox(new BoxStyle { Fill = Look.Night8, Corner = 34 * scale });
        cell._plate.Hits = false;
        cell.label = face.Fill("Number").Write("", TextStyle.Board.At(160 * scale), Align.Middle).Tone(Look.Ink);
        cell._shine = node.Fill("Shine").AddBox(new BoxStyle { Fill = Look.MintText, Corner = 44 * scale });
        cell._shine.Hits = false;
        cell._shine.Color = Rgba.Clear;
        cell._selected = node.Fill("Selected", -8);
        cell
            ._selected.AddBox(
                new BoxStyle
                {
                    Fill = Rgba.Clear,
                    Corner = 52 * scale,
                    Border = 10,
                    BorderColor = rim,
                }
            )
            .Hits = false;
        cell._selected.On = cell._blank.On = false;
        return cell;
    }

    /// <param name="contentTemplate">The shape to show; null shows the digit.</param>
    public void Setup(int number, Node? contentTemplate)
    {
        foreach (var old in contentParent.Children.ToList())
            old.Destroy();
        intTag = number;
        label.Text = contentTemplate == null ? $"{number}" : "";
        _plate.Enabled = contentTemplate != null;
        if (contentTemplate == null)
            return;
        var shape = contentTemplate.Clone(contentParent);
        shape.On = true;
        shape.Box.Stretch();
        (shape.Box.InsetMin, shape.Box.InsetMax) = (new(Rim), new(-Rim));
    }

    /// <summary>Flashes the cell, such as after the right number.</summary>
    public void Shine()
    {
        Tweens.Complete(_shine);
        _shine.FadeTo(0.9f, 0.1f).Loops(2, Loop.BackAndForth);
    }

    void IPointerDown.OnPointerDown(PointerEvent e) => Pressed?.Invoke();
}
