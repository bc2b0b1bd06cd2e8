using Engine;

namespace Velmora;

/// <summary>Throws paper confetti into the air, for something won.</summary>
public static class Confetti
{
    private static readonly Rgba[] Colors = [Look.Gold, Look.Coral, Look.Mint, Look.Sky, Look.Violet, Look.Cream, "#FF9AC8"];
    private const float Largest = 50;

    // Only a few sizes, so that the pieces share their cached bitmaps.
    private static readonly float[] Sizes = [0.5f, 0.75f, 1];
    private static readonly string[] Forms = ["shapes/confetti-chip", "shapes/confetti-dot", "shapes/confetti-ribbon"];

    /// <returns>
    /// The node of the confetti. On a popup it lies between the dimmed page and the card, elsewhere behind everything else on the node.
    /// </returns>
    public static Node Throw(Node over, int pieces = 40)
    {
        var area = over.Box.Area;
        var sky = over.Fill("Confetti");
        sky.Index = over.Get<Popup>()?._chrome.Node.Index ?? 0;
        var random = Random.Shared;
        for (var i = 0; i < pieces; i++)
        {
            var piece = new Node("Piece", sky) { Scale = new(Sizes[random.Next(Sizes.Length)]) };
            piece.Box.Size = new(Largest, Largest);
            var art = piece.Add<SpritePicture>();
            art.Key = Forms[random.Next(Forms.Length)];
            art.Color = Colors[random.Next(Colors.Length)];
            art.Hits = false;
            piece.Angle = random.Next(360);
            piece.Position = new((random.NextSingle() - 0.5f) * area.Width * 0.3f, area.Height * 0.1f);
            var goal = new System.Numerics.Vector2(
                (random.NextSingle() - 0.5f) * area.Width * 1.05f,
                (random.NextSingle() - 0.15f) * area.Height * 0.55f
            );
            piece
                .MoveTo(goal, 0.6f + random.NextSingle() * 0.4f)
                .Ease(Ease.OutQuad)
                .OnEnd(() => piece.MoveBy(new(0, -area.Height), 1.8f + random.NextSingle() * 1.4f).Ease(Ease.Linear).OnEnd(piece.Destroy));
            piece.SpinTo(piece.Angle + random.Next(-300, 300), 5);
        }
        return sky;
    }
}
