namespace Velmora;

/// <summary>An asset that can sleep. It wakes up when a game lights it.</summary>
public sealed class Sleeper : Component
{
    /// <summary>All assets that a game can light. Some fall asleep in the dark, and others only get darker.</summary>
    public static readonly string[] Shapes = ["sleepyBall", "cactus", "blueBall", .. new Critters().Presets.Select(preset => preset.key!)];

    private SpritePicture _body = null!,
        _face = null!;
    private (Rgba Tint, string Face) _awake,
        _asleep;

    public bool Awake
    {
        set => (_body.Color, _face.Key) = value ? _awake : _asleep;
    }

    [Template("sleepyBall")]
    private static Node Ball()
    {
        var node = PictureAsset.New("dots/ball", "dots/ball-awake");
        return On(node, node.Find("Over")!.Get<SpritePicture>()!, (Look.Gold, "dots/ball-awake"), ("#5B53D2", "dots/ball-asleep"));
    }

    [Template("cactus")]
    private static Node Cactus()
    {
        var node = PictureAsset.New("plants/cactus-face");
        var body = node.Get<PictureAsset>()!.Picture;
        return On(node, body, (Rgba.White, "plants/cactus-face"), ("#B29ACB", "plants/cactus-asleep"));
    }

    internal static Node On(Node node, SpritePicture face, (Rgba, string) awake, (Rgba, string) asleep)
    {
        var sleeper = node.Add<Sleeper>();
        (sleeper._body, sleeper._face) = (node.Get<PictureAsset>()!.Picture, face);
        (sleeper._awake, sleeper._asleep) = (awake, asleep);
        sleeper.Awake = true;
        return node;
    }
}
