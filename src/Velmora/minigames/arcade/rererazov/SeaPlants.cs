/*
 * Builds the sea bed plants as templates that differ only in their picture and in whether they
 * sway.
 */
namespace Velmora;

/// <summary>Plants for the sea bed. They sway, and their dull colours tell them from obstacles.</summary>
internal static class SeaPlants
{
    [Template("RR_Weed_Kelp")]
    private static Node BuildKelp() => Build("weed-kelp");

    [Template("RR_Weed_Grass")]
    private static Node BuildGrass() => Build("weed-grass");

    [Template("RR_Weed_Fan")]
    private static Node BuildFan() => Build("weed-fan");

    [Template("RR_Weed_Tubes")]
    private static Node BuildTubes() => Build("weed-tubes", sways: false);

    private static Node Build(string sprite, bool sways = true)
    {
        var node = PictureAsset.New("squid/" + sprite);
        node.Get<PictureAsset>()!.Picture.Color = "#8CA6D2";
        // Tubes leave here without a Swell and stand still. The others turn up to 3 degrees around
        // their foot in a wave of 4.5 seconds.
        if (!sways)
            return node;
        var swell = node.Add<Swell>();
        (swell.Rooted, swell.Turn, swell.Seconds) = (true, 3, 4.5f);
        return node;
    }
}
