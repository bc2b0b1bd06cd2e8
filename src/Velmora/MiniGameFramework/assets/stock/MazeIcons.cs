namespace Velmora;

/// <summary>Who runs through the maze, to what, and from whom.</summary>
internal static class MazeIcons
{
    [Template("CM_mouse")] private static Node Mouse() => PictureAsset.New("critters/mouse");
    [Template("CM_mouse_goal")] private static Node Cheese() => PictureAsset.New("groceries/cheese");
    [Template("CM_mouse_enemy")] private static Node Cat() => PictureAsset.New("critters/cat");
}
