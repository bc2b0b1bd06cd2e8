/*
 * Registers drawings for the game, each as a template under a fixed key, and lists the keys that
 * the options panel offers. MG_quantum takes its defaults from the Stock keys, and
 * ModPanelBuilder_SquidHop reads the three arrays. The squid also carries HopPoses, through which
 * the game swaps its picture while it hops or flinches.
 */
namespace Velmora;

/// <summary>Heroes, tiles and grounds of the game.</summary>
internal static class HopAssets
{
    /// <summary>
    /// Constants, because the Template attributes below need them.
    /// </summary>
    public const string StockHero = "SH_squid",
        StockSafe = "SH_10",
        StockDanger = "SH_11",
        StockGround = "SH_BG_water";

    /// <summary>
    /// Zones holds safe and dangerous drawings together, since both tile tabs offer the whole list.
    /// Each critter preset must have a key.
    /// </summary>
    public static readonly string[] Heroes = [StockHero, .. new Critters().Presets.Select(preset => preset.key!)],
        Zones = [StockSafe, StockDanger, "SH_12", "SH_13", "SH_14", "SH_15"],
        Grounds = [StockGround, "SH_BG_waves", "SH_BG_sand", "SH_BG_night"];

    [Template(StockHero)]
    private static Node Squid()
    {
        var node = PictureAsset.New("hop/squid");
        // HopPoses changes the sprite of this same picture, so it must get it before the first
        // pose.
        node.Add<HopPoses>().Picture = node.Get<PictureAsset>()!.Picture;
        return node;
    }

    [Template(StockSafe)]
    private static Node Lily() => PictureAsset.New("hop/safe-lily");

    [Template(StockDanger)]
    private static Node Urchin()
    {
        var node = PictureAsset.New("hop/danger-urchin");
        Sleeper.On(node, node.Get<PictureAsset>()!.Picture, (Rgba.White, "hop/danger-urchin"), (Rgba.White, "hop/danger-urchin-asleep"));
        return node;
    }

    [Template("SH_12")]
    private static Node Ring() => PictureAsset.New("hop/safe-ring");

    [Template("SH_13")]
    private static Node Drum() => PictureAsset.New("hop/safe-drum");

    [Template("SH_14")]
    private static Node Jelly() => PictureAsset.New("hop/danger-jelly");

    [Template("SH_15")]
    private static Node Whirl() => PictureAsset.New("hop/danger-whirl");

    [Template(StockGround)]
    private static Node Water() => Ground("water-calm", 0.5f);

    [Template("SH_BG_waves")]
    private static Node Waves() => Ground("water", 0.5f);

    [Template("SH_BG_sand")]
    private static Node Sand() => Ground("sand", 1);

    [Template("SH_BG_night")]
    private static Node Night() => Ground("night", 1);

    /// <param name="alpha">Opacity. Water shows the depth below it.</param>
    private static Node Ground(string sprite, float alpha)
    {
        var node = PictureAsset.New("hop/" + sprite);
        // Fills the whole tile, even one that is not square, so that neighbouring grounds meet
        // without a gap.
        var picture = node.Get<PictureAsset>()!.Picture;
        (picture.KeepAspect, picture.Color) = (false, Rgba.White.WithAlpha(alpha));
        return node;
    }
}

/// <summary>Poses of a hero that looks different in the air and after a wrong step.</summary>
public sealed class HopPoses : Component
{
    internal SpritePicture Picture { get; set; } = null!;

    public void Stand() => Picture.Key = "hop/squid";

    public void Jump() => Picture.Key = "hop/squid-jump";

    public void Flinch() => Picture.Key = "hop/squid-ouch";
}
