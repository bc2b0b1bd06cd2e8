/*
 * Turns a node into a card of fixed size with a background and a hidden gold frame, and arranges
 * such cards in a scrolling grid. A cell must come from On, which fills the background and frame
 * that the other members use. SetSelected switches the frame, and Ground derives the glow from it.
 */
namespace Velmora;

/// <summary>The card of a template or theme, two in a row. The selected card is slightly larger and has a gold frame.</summary>
public sealed class ChoiceCell : Component
{
    /// <summary>
    /// Step is the distance from one row to the next: 248 + 18 = 266.
    /// </summary>
    public const float Width = 285,
        Height = 248,
        Corner = 36,
        Step = Height + Gap;
    private const float Gap = 18,
        Time = 0.15f,
        Grown = 1.03f;

    private Box _ground = null!;
    private OpacityGroup _frame = null!;

    public BoxStyle Ground
    {
        set => _ground.Style = value with { Glow = _frame.Node.On ? Styles.GoldGlow : null };
    }

    public static ChoiceCell On(Node item, BoxStyle ground)
    {
        item.Box.Size = new(Width, Height);
        var cell = item.Add<ChoiceCell>();
        cell._ground = item.AddBox(ground);
        item.Add<ClickReaction>();
        var frame = item.Fill("Frame", -2);
        frame
            .AddBox(
                new BoxStyle
                {
                    Fill = Rgba.Clear,
                    Corner = Corner + 2,
                    Border = 6,
                    BorderColor = Look.Gold,
                }
            )
            .Hits = false;
        cell._frame = frame.Add<OpacityGroup>();
        frame.On = false;
        return cell;
    }

    public void SetSelected(bool isSelected, bool animate)
    {
        // Stops running tweens first, so that a quick second call does not compete with them.
        Tweens.KillAll(_frame.Node);
        _frame.Node.On = isSelected;
        // Assigning the style to itself runs the setter, which adds or removes the glow. The frame
        // must be switched before this.
        Ground = _ground.Style;
        _frame.Alpha = 1;
        if (!isSelected || !animate)
            return;
        _frame.FadeTo(1, Time).From(0);
        _frame.Node.ScaleTo(1, Time).From(new(Grown));
    }

    /// <summary>Arranges the cards in two columns, with space for the glow of the selected one.</summary>
    public static void Grid(Node node)
    {
        var grid = node.AddScrolling<InfiniteGridLayoutGroup>();
        (grid.constraint, grid.constraintCount) = (InfiniteGridLayoutGroup.Constraint.FixedColumnCount, 2);
        (grid.cellSize, grid.spacing, grid.padding) = (new(Width, Height), new(16, Gap), new(32, 32, 12, 12));
    }
}
