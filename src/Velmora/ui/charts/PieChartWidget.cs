using System.Numerics;

namespace Velmora;

/// <summary>A ring chart. Its slices begin at the top and run clockwise, each with its value and title.</summary>
public sealed class PieChartWidget : Component
{
    public readonly record struct PieChartDataItem(string title, Rgba color, float value);

    /// <summary>Replaces the whole chart. Without positive values it stays empty.</summary>
    public void Init(IReadOnlyList<PieChartDataItem> dataItems)
    {
        foreach (var old in Node.Children.ToArray())
            old.Destroy();
        var (total, offset) = (dataItems.Sum(item => item.value), 0f);
        if (total <= 0)
            return;
        foreach (var item in dataItems)
        {
            Node.Fill(item.title).Add<PieSliceWidget>().Init(item.value, offset, total, item.color, item.title);
            offset += item.value;
        }
    }
}

/// <summary>One slice of the ring; its node fills the chart.</summary>
public sealed class PieSliceWidget : Component
{
    /// <summary>Gap between two slices, as a share of the full circle.</summary>
    private const float Division = 0.02f;

    /// <summary>Width of the ring, as a share of the chart's radius.</summary>
    private const float Ring = 0.42f;

    /// <summary>Distance between the ring and the texts, and the height of a line.</summary>
    private const float Off = 14,
        Line = 28;

    public void Init(float value, float offset, float total, Rgba color, string title)
    {
        var half = MathF.Min(Node.Box.Width, Node.Box.Height) / 2;
        var (from, share) = (offset / total + Division / 2, value / total - Division);
        // The slice is smaller than the gap beside it and could not be seen.
        if (share <= 0)
            return;
        var arc = Node.Add<Sector>();
        (arc.From, arc.Arc, arc.Ring, arc.Color, arc.Hits) = (from, share, Ring * half, color, false);

        var (sin, cos) = MathF.SinCos((from + share / 2) * MathF.Tau);
        var number = Write($"{value:N0}", TextStyle.Name);
        var name = Write(title, TextStyle.Label).Tone(Look.Mist);
        // The distance to the ring is the same for short and long texts.
        var wide = MathF.Max(number.Measure().X, name.Measure().X) / 2;
        var middle = new Vector2(sin * (half + Off + wide), cos * (half + Off + Line));
        number.Node.Position = middle + new Vector2(0, Line / 2);
        name.Node.Position = middle - new Vector2(0, Line / 2);

        Label Write(string text, TextStyle style)
        {
            var place = new Node("Label", Node);
            place.Box.Size = new(half, 40);
            return place.Write(text, style, Align.Middle).OneLine();
        }
    }
}
