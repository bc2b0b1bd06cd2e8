/*
 * Builds a summary row from a framed box, a title on the left and points on the right. New creates
 * the row with empty labels, and Setup then fills in the texts and picks the frame, so call them
 * in this order.
 */
namespace Velmora;

/// <summary>One row in the summary of an arcade game: a reason and its points.</summary>
public sealed class BonusPointsWidget : Component
{
    private static readonly BoxStyle Normal = new()
    {
        Fill = Look.Night7,
        Corner = 28,
        Border = 4,
        BorderColor = Look.Line,
        Shadow = Styles.ButtonShadow,
    };
    private static readonly BoxStyle Special = Normal with { BorderColor = Look.Gold, Glow = Styles.GoldGlow };

    private Label _titleLabel = null!,
        _pointsLabel = null!;
    private Box _borderRect = null!;

    /// <summary>Fades the whole row.</summary>
    public OpacityGroup CanvasGroup { get; private set; } = null!;

    public static BonusPointsWidget New(Node parent, string name = "BonusPoints")
    {
        var node = new Node(name, parent);
        node.Box.Size = new(600, 96);
        var row = node.Add<BonusPointsWidget>();
        row.CanvasGroup = node.Add<OpacityGroup>();
        row._borderRect = node.AddBox(Normal);
        row._titleLabel = node.Text("", TextStyle.SmallTitle.At(38), 34, 0, 350, 96).OneLine();
        // The columns meet at 384, which is 34 + 350, and the points end at 566, so both sides
        // keep a margin of 34.
        row._pointsLabel = node.Text("", TextStyle.BigNumber, 384, 0, 182, 96, Align.End).Tone(Look.Gold).Shrink(26);
        row._pointsLabel.Wrap = false;
        return row;
    }

    public void Setup(string label, string points, bool specialColor)
    {
        _titleLabel.Text = label;
        _pointsLabel.Text = points;
        // Assigns a style in both cases, so a row that was special loses its gold frame when it is
        // set up again.
        _borderRect.Style = specialColor ? Special : Normal;
    }
}
