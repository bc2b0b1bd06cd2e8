namespace Velmora;

/// <summary>The colour of a gun's beam.</summary>
public sealed class LaserColor : Component
{
    public Rgba AssignedLaserColor { get; private set; }

    /// <summary>It shoots to the right.</summary>
    [Template("Laser_gun_01")]
    private static Node Gun()
    {
        var node = PictureAsset.New("lightbeams/gun");
        node.Add<LaserColor>().AssignedLaserColor = Look.Gold;
        return node;
    }

    [Template("brick001")] private static Node Brick() => PictureAsset.New("bricks/brick-blue-small");
}
