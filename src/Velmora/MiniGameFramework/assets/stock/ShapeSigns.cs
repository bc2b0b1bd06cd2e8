/*
 * Gives four plain shapes fixed keys that do not describe them: "this" is the circle, "is" the
 * square, "an" the triangle and "example" the star.
 */
namespace Velmora;

/// <summary>The plain signs of the options named "Shape".</summary>
internal static class ShapeSigns
{
    public static readonly string[] Keys = ["this", "is", "an", "example"];

    [Template("this")]
    private static Node Circle() => PictureAsset.New("shapes/circle");

    [Template("is")]
    private static Node Square() => PictureAsset.New("shapes/square");

    [Template("an")]
    private static Node Triangle() => PictureAsset.New("shapes/triangle");

    [Template("example")]
    private static Node Star() => PictureAsset.New("shapes/star");
}
