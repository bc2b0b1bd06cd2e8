using Material.Icons;

namespace Velmora;

/// <summary>
/// Functions that build the controls of the <see cref="ItemAttributesPanel"/>. Each control fills the panel below the tabs.
/// </summary>
public static class PropertyRow
{
    public const float Width = Look.Width - 2 * Look.SheetMargin,
        Height = 270;

    private const float Gap = 16,
        ToggleHeight = 190,
        SignSide = 56;

    private static readonly BoxStyle Chosen = Styles.Selected(Styles.SheetTab with { Fill = Look.SelectedCell });

    public static Node Template(string name)
    {
        var node = new Node(name);
        node.Box.Size = new(Look.Width, Height);
        return node;
    }

    /// <summary>Adds buttons in a row below the tabs. They share the width; hidden ones take no space.</summary>
    /// <param name="group">The group in which only one is selected; null for independent buttons.</param>
    public static Toggle[] Toggles(Node node, ToggleGroup? group, params (string Text, MaterialIconKind? Sign)[] options) =>
        Toggles(node, group, 24, ToggleHeight, options);

    /// <param name="top">Distance from the upper edge of the node.</param>
    public static Toggle[] Toggles(
        Node node,
        ToggleGroup? group,
        float top,
        float height,
        params (string Text, MaterialIconKind? Sign)[] options
    )
    {
        var row = node.Put("Toggles", Look.SheetMargin, top, Width, height);
        row.Add<Row>().Spacing = Gap;
        return [.. options.Select(option => Option(row, group, height, option.Text, option.Sign))];
    }

    /// <summary>Calls back with the index of each button that is selected.</summary>
    public static void Listen(this Toggle[] toggles, Action<int> chosen)
    {
        foreach (var (i, toggle) in toggles.Index())
        {
            toggle.Changed += on =>
            {
                if (on)
                    chosen(i);
            };
        }
    }

    private static Toggle Option(Node row, ToggleGroup? group, float height, string text, MaterialIconKind? sign)
    {
        var node = new Node(text, row);
        node.Box.Size = new(100, height);
        node.Add<LayoutElement>().FlexibleWidth = 1;
        var box = node.AddBox(Styles.SheetTab);
        var content = node.Fill("Content");
        var column = content.Add<Column>();
        (column.Align, column.Spacing) = (Corner.Middle, 10);
        var glyph = sign is { } kind ? content.Sign(kind, Look.Mist, 0, 0, SignSide) : null;
        new Node("Label", content).Write(text, TextStyle.Strong.At(24), Align.Middle).Wrap = false;
        var toggle = node.Add<Toggle>();
        toggle.Shown += on =>
        {
            box.Style = on ? Chosen : Styles.SheetTab;
            if (glyph != null)
                glyph.Color = on ? Look.Gold : Look.Mist;
        };
        toggle.Group = group;
        var click = node.Add<ClickReaction>();
        (click.PulseOnClick, click.ClickSound) = (false, "toggle");
        return toggle;
    }
}
