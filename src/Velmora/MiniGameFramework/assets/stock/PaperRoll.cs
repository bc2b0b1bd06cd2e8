using System.Numerics;

namespace Velmora;

/// <summary>How far things that are stacked as a block overlap.</summary>
public sealed class RC_asset : Component
{
    /// <summary>To the side and upwards, in cells of 232 units, and from layer to layer.</summary>
    public Vector3 cellOffset { get; set; } = new(32, 50, 20);

    [Template("RC_paperRoll")]
    private static Node PaperRoll()
    {
        var node = PictureAsset.New("products/paper-roll");
        node.Add<RC_asset>().cellOffset = new(32, 68, 36);
        return node;
    }
}
