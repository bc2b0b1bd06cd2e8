using System.Numerics;

namespace Velmora;

/// <summary>Defines how far objects overlap when they are stacked as a block.</summary>
public sealed class RC_asset : Component
{
    /// <summary>Offset between neighbours: to the side, upwards and between layers. Measured for cells of 232 units.</summary>
    public Vector3 cellOffset { get; set; } = new(32, 50, 20);

    [Template("RC_paperRoll")]
    private static Node PaperRoll()
    {
        var node = PictureAsset.New("products/paper-roll");
        node.Add<RC_asset>().cellOffset = new(32, 68, 36);
        return node;
    }
}
