namespace Velmora;

/// <summary>Simple objects for counting and memory games. Games may colour them.</summary>
internal static class Dots
{
    [Template("blueBall")]
    private static Node Ball()
    {
        var node = PictureAsset.New("bubbles/bubble-glossy", "bubbles/bubble-glossy-light");
        node.Get<PictureAsset>()!.Picture.Color = "#4A9BFF";
        return node;
    }
}
