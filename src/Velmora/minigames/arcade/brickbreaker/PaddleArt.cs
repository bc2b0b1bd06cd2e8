/*
 * Builds the node trees for the paddle and ball looks. The paddle templates share Build, which
 * joins a stretching middle, two ends of fixed width and a shadow, using sprites named after the
 * look. The ball templates pass one picture each to PictureAsset. The Looks tables repeat the keys
 * of the Template attributes, so a key has to change in both places.
 */
namespace Velmora;

/// <summary>Looks of the paddle. The ends are beside the node's rectangle, which is the part that stretches.</summary>
public static class PaddleArt
{
    /// <summary>
    /// Width of an end piece. The ends lie outside the node's box, so the drawn paddle is 90 wider
    /// than the box: 140 at the starting width of 50.
    /// </summary>
    private const float Cap = 45;

    public static readonly (string Key, string Title, string Icon)[] Looks =
    [
        ("BB_Paddle_Flat", "Fair", "brick/paddle-fair"),
        ("BB_Paddle_Candy", "Candy", "brick/paddle-candy"),
        ("BB_Paddle_Lights", "Lights", "brick/paddle-lights"),
        ("BB_Paddle_Log", "Log", "brick/paddle-log"),
        ("BB_Paddle_Dog", "Dog", "brick/paddle-dog"),
    ];

    [Template("BB_Paddle_Flat")]
    private static Node BuildFair() => Build("fair");

    [Template("BB_Paddle_Candy")]
    private static Node BuildCandy() => Build("candy");

    [Template("BB_Paddle_Lights")]
    private static Node BuildLights() => Build("lights");

    [Template("BB_Paddle_Log")]
    private static Node BuildLog() => Build("log");

    [Template("BB_Paddle_Dog")]
    private static Node BuildDog() => Build("dog");

    private static Node Build(string look)
    {
        var node = new Node("Paddle");
        node.Box.Size = new(50, 44);
        var asset = node.Add<ConfigurableMinigameAsset>();
        var shadow = node.Fill("Shadow");
        (shadow.Box.InsetMin, shadow.Box.InsetMax) = (new(-Cap, -18), new(Cap, -20));
        shadow.AddBox(new BoxStyle { Fill = Look.Ink.WithAlpha(0.32f), Corner = 22 }).Hits = false;
        // The middle reaches one unit under each end, so that no gap shows at the joints when it
        // stretches.
        Part("middle", 0, 1, -1, 1);
        Part("left", 0, 0, -Cap, 0);
        Part("right", 1, 1, 0, Cap);
        node.Add<Collider>().Enabled = false;
        // Has to follow the parts, because it can detect just the sprites that exist by then.
        asset.DetectSpriteRenderers();
        return node;

        void Part(string name, float from, float to, float left, float right)
        {
            var sprite = $"brick/paddle-{look}-{name}";
            var part = node.Fill(sprite);
            (part.Box.AnchorMin, part.Box.AnchorMax) = (new(from, 0), new(to, 1));
            (part.Box.InsetMin, part.Box.InsetMax) = (new(left, 0), new(right, 0));
            var picture = part.Add<SpritePicture>();
            (picture.Key, picture.Hits, picture.KeepAspect) = (sprite, false, false);
            // Equal anchors mark an end, which keeps its width while the box stretches. The middle
            // gets no collider, since the node has one for the box itself.
            if (from == to)
                part.Add<Collider>().Enabled = false;
        }
    }
}

/// <summary>Looks of balls, apart from plain colours.</summary>
public static class BallArt
{
    /// <summary>
    /// Each icon is also the picture that the template with the same key builds.
    /// </summary>
    public static readonly (string Key, string Title, string Icon)[] Looks =
    [
        ("BB_Ball_Beach", "Beach", "brick/ball-beach"),
        ("BB_Ball_Star", "Star", "brick/ball-star"),
        ("BB_Ball_Melon", "Melon", "brick/ball-melon"),
        ("BB_Ball_Bulb", "Bulb", "brick/ball-bulb"),
        ("BB_Ball_Frog", "Frog", "brick/ball-frog"),
    ];

    [Template("BB_Ball_Beach")]
    private static Node BuildBeach() => PictureAsset.New("brick/ball-beach");

    [Template("BB_Ball_Star")]
    private static Node BuildStar() => PictureAsset.New("brick/ball-star");

    [Template("BB_Ball_Melon")]
    private static Node BuildMelon() => PictureAsset.New("brick/ball-melon");

    [Template("BB_Ball_Bulb")]
    private static Node BuildBulb() => PictureAsset.New("brick/ball-bulb");

    [Template("BB_Ball_Frog")]
    private static Node BuildFrog() => PictureAsset.New("brick/ball-frog");
}
