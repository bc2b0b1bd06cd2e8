namespace Velmora;

/// <summary>The runner, goals and enemies of the maze game.</summary>
internal static class MazeIcons
{
    /// <summary>All assets that can be used in the maze.</summary>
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

/// <summary>An asset with a second, happy face that it shows after winning.</summary>
public sealed class Cheerful : Component
{
    private string? _calm;

    /// <summary>Sprite key of the happy face.</summary>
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
