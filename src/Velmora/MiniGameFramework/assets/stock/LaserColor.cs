/*
 * Builds four gun assets whose nodes carry the colour of their beam, so that a game can read it
 * from the LaserColor component instead of deriving it from the sprite.
 */
namespace Velmora;

/// <summary>The beam colour of a gun.</summary>
public sealed class LaserColor : Component
{
    /// <summary>
    /// Repeats the keys of the templates below, so a new gun needs an entry here too.
    /// </summary>
    public static readonly string[] Guns = ["Laser_gun_01", "Laser_gun_02", "Laser_gun_03", "Laser_gun_04"];

    public Rgba AssignedLaserColor { get; private set; }

    [Template("Laser_gun_01")]
    private static Node Gold() => Gun("gun", Look.Gold);

    [Template("Laser_gun_02")]
    private static Node Mint() => Gun("gun-mint", Look.MintText);

    [Template("Laser_gun_03")]
    private static Node Pink() => Gun("gun-pink", "#FF9AE0");

    [Template("Laser_gun_04")]
    private static Node Blue() => Gun("gun-blue", Look.Sky);

    /// <summary>Creates a gun that points to the right.</summary>
    private static Node Gun(string sprite, Rgba beam)
    {
        var node = PictureAsset.New("lightbeams/" + sprite);
        node.Add<LaserColor>().AssignedLaserColor = beam;
        return node;
    }
}
