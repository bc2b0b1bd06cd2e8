using Material.Icons;

namespace Velmora;

/// <summary>The first cell of a picker, in which the player adds something new. It scrolls with the entries.</summary>
public sealed class FirstCell : Component
{
    /// <summary>The style of an empty cell that can be filled.</summary>
    public static readonly BoxStyle Frame = new()
    {
        Fill = Look.Night9.WithAlpha(0.35f),
        Corner = PickerCell.Corner,
        Border = 4,
        BorderColor = Look.Line,
        Dashed = true,
    };

    private readonly InfiniteLayoutElement _place = new();

    public ClickReaction Click { get; private set; } = null!;

    /// <summary>Adds the cell to a list, which must already have a scroll view.</summary>
    public static FirstCell In(Node list, string text, MaterialIconKind kind = MaterialIconKind.PlusThick)
    {
        var node = new Node("Add", list.Get<ScrollView>()!.Content) { On = false };
        node.AddBox(Frame);
        Say(node, text, kind, Look.Mist);
        var cell = node.Add<FirstCell>();
        cell.Click = node.Add<ClickReaction>();
        cell._place.Transform = node;
        return cell;
    }

    /// <summary>Shows an icon and a word in the middle of a cell without a picture.</summary>
    public static void Say(Node cell, string text, MaterialIconKind kind, Rgba color)
    {
        var sign = new Node("Sign", cell) { Position = new(0, 10) }.Add<Glyph>();
        sign.Node.Box.Size = new(52);
        (sign.Kind, sign.Color, sign.Hits) = (kind, color, false);
        var word = new Node("Word", cell).Write(text, TextStyle.Strong.At(21), Align.Middle).OneLine().Shrink(20);
        (word.Node.Box.AnchorMin, word.Node.Box.AnchorMax) = (new(0, 0.5f), new(1, 0.5f));
        (word.Node.Box.InsetMin, word.Node.Box.InsetMax) = (new(4, -46), new(-4, -12));
    }

    /// <summary>Adds the cell to the layout, or removes it. Call it after each <c>Init</c> of the list, which clears the layout.</summary>
    public void Show(InfiniteLayoutGroup layout, bool visible)
    {
        layout.RemoveChild(_place);
        if (visible)
            layout.AddChild(_place, 0);
        Node.On = visible;
        layout.ForceLayoutCalculations();
    }
}
