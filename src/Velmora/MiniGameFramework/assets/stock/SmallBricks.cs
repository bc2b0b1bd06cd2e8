/*
 * Builds seven bricks that differ only in their sprite, where each template passes the colour part
 * of the sprite's name to Brick.
 */
namespace Velmora;

/// <summary>Square bricks for filling a board.</summary>
internal static class SmallBricks
{
    /// <summary>
    /// Same keys as the templates below, so a new brick needs both.
    /// </summary>
    public static readonly string[] Keys = ["brick001", "brick002", "brick003", "brick004", "brick005", "brick006", "brick007"];

    [Template("brick001")]
    private static Node Blue() => Brick("blue");

    [Template("brick002")]
    private static Node Coral() => Brick("coral");

    [Template("brick003")]
    private static Node Gold() => Brick("gold");

    [Template("brick004")]
    private static Node Mint() => Brick("mint");

    [Template("brick005")]
    private static Node Violet() => Brick("violet");

    [Template("brick006")]
    private static Node Wood() => Brick("wood");

    [Template("brick007")]
    private static Node Cream() => Brick("cream");

    /// <summary>
    /// For example, "blue" shows bricks/brick-blue-small.
    /// </summary>
    private static Node Brick(string color) => PictureAsset.New($"bricks/brick-{color}-small");
}
