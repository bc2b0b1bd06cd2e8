namespace Velmora;

/// <summary>Who runs through the maze, to what, and from whom.</summary>
internal static class MazeIcons
{
    /// <summary>All that can take one of those parts.</summary>
    public static readonly string[] Keys =
    [
        "CM_mouse",
        "CM_mouse_goal",
        "CM_mouse_enemy",
        .. new Critters().Presets.Select(preset => preset.key!).Where(key => key is not ("Critter_Cat" or "Critter_Mouse")),
        .. new Fruits().Presets.Take(8).Select(preset => preset.key!),
    ];

    [Template("CM_mouse")]
    private static Node Mouse()
    {
        var node = PictureAsset.New("critters/mouse");
        node.Add<Cheerful>().Joy = "critters/mouse-joy";
        return node;
    }

    [Template("CM_mouse_goal")]
    private static Node Cheese() => PictureAsset.New("groceries/cheese");

    [Template("CM_mouse_enemy")]
    private static Node Cat()
    {
        var node = PictureAsset.New("critters/cat");
        var face = node.Get<PictureAsset>()!.Picture;
        return Sleeper.On(node, face, (Rgba.White, "critters/cat"), (Rgba.White, "critters/cat-asleep"));
    }
}

/// <summary>An asset with a second face for when it has won.</summary>
public sealed class Cheerful : Component
{
    private string? _calm;

    /// <summary>Key of that face.</summary>
    public string Joy { get; set; } = "";

    public bool Happy
    {
        set
        {
            var face = Node.Get<PictureAsset>()!.Picture;
            _calm ??= face.Key;
            face.Key = value ? Joy : _calm;
        }
    }
}
