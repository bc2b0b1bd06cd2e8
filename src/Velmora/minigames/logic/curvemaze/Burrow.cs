/*
 * Draws a hole with round ends from stacked boxes, which can be dark or show the end of the lane.
 * New builds the layers once and leaves the burrow closed. Open and Close then only switch the
 * light and the lane and recolour the lane's face, so a burrow can be used again for each
 * question.
 */
namespace Velmora;

/// <summary>A hole below the field for the goal or an enemy.</summary>
public sealed class Burrow : Component
{
    private const float Width = 150,
        Height = 244,
        Lane = 44,
        Rim = 64;

    /// <summary>Height of the floor, from the middle of the burrow.</summary>
    public const float Floor = -22;

    private Node _light = null!,
        _lane = null!;
    private Box _laneFace = null!;

    public static Burrow New(Node parent, float y)
    {
        var node = new Node("Burrow", parent);
        node.Box.Size = new(Width, Height);
        node.Position = new(0, y);
        var burrow = node.Add<Burrow>();
        // The rim reaches 7 beyond the hole, so its corner radius grows by the same 7 to keep both
        // outlines parallel.
        node.Fill("Rim", -7).AddBox(new BoxStyle { Fill = "#9B86EE", Corner = Width / 2 + 7 }).Hits = false;
        node.Fill("Hole")
            .AddBox(
                new BoxStyle
                {
                    Fill = "#35267E",
                    FillTo = "#4E3AA0",
                    Corner = Width / 2,
                }
            )
            .Hits = false;
        burrow._light = node.Fill("Light");
        burrow
            ._light.AddBox(
                new BoxStyle
                {
                    Fill = "#FF974C",
                    FillTo = "#FFE07A",
                    Corner = Width / 2,
                }
            )
            .Hits = false;
        // Begins 46 above the hole to bridge the gap to the field. The face is 20 narrower than
        // this strip, which leaves a border of 10 on both sides.
        burrow._lane = node.Put("Lane", (Width - Rim) / 2, -46, Rim, 150);
        burrow._lane.AddBox(new BoxStyle { Fill = "#FFF0B8" }).Hits = false;
        burrow._laneFace = burrow._lane.Put("Face", (Rim - Lane) / 2, 0, Lane, 150).AddBox(new BoxStyle());
        burrow._laneFace.Hits = false;
        node.Put("Shade", (Width - 116) / 2, Height - 46, 116, 22).Add<Sector>().Color = Look.Ink.WithAlpha(0.35f);
        burrow.Close();
        return burrow;
    }

    public void Close() => _light.On = _lane.On = false;

    /// <summary>Shows that the lane ends here.</summary>
    /// <param name="lit">True for the burrow with the goal.</param>
    public void Open(Rgba lane, bool lit)
    {
        (_light.On, _lane.On) = (lit, true);
        _laneFace.Style = new BoxStyle { Fill = lane };
    }
}
