/*
 * Shows the bubble shooter's editor with one drawer panel at a time. ShowWall passes the panel
 * type on to EditorExhibits.Show with a new BubbleShooterTemplate and no callback, so those
 * exhibits differ in their type argument alone. Decor calls Show itself, because it also has to
 * put an item into the level.
 */
using Engine;

namespace Velmora.Gallery;

/// <summary>The editor of the bubble shooter with each of its tabs.</summary>
internal static class BubbleEditorExhibits
{
    [Exhibit("editors/bubbles", After = 3.5)]
    private static void Bubbles(Node page) => ShowWall<DrawerPanel_Bubbles>();

    [Exhibit("editors/bubble-powers", After = 3.5)]
    private static void Powers(Node page) => ShowWall<DrawerPanel_BubbleShooterBubbles>();

    [Exhibit("editors/bubble-styles", After = 3.5)]
    private static void Styles(Node page) => ShowWall<DrawerPanel_BubbleShooterStyles>();

    [Exhibit("editors/bubble-sky", After = 3.5)]
    private static void Sky(Node page) => ShowWall<DrawerPanel_BubbleShooterBackground>();

    [Exhibit("editors/bubble-shooters", After = 3.5)]
    private static void Shooters(Node page) => ShowWall<DrawerPanel_BubbleShooterShooter>();

    [Exhibit("editors/bubble-decor", After = 3.5)]
    private static void Decor(Node page) =>
        EditorExhibits.Show<DrawerPanel_BubbleShooterDecorations>(
            new BubbleShooterTemplate(),
            editor =>
            {
                // The preset is found by name, so its place in the panel does not matter, but
                // First throws if none is called Rocket.
                var panel = editor.Controls.GameLabDrawer.GetPanel<DrawerPanel_BubbleShooterDecorations>()!;
                editor.Controls.Workspace.SpawnWorkspaceItem(panel.PanelPresets.First(preset => preset.name == "Rocket"));
            }
        );

    [Exhibit("editors/bubble-rules", After = 3.5)]
    private static void Rules(Node page) => ShowWall<DrawerPanel_BubbleShooterSettings>();

    /// <summary>
    /// The constraint lets this accept drawer panels only, as Show is given the type and no
    /// instance.
    /// </summary>
    private static void ShowWall<T>()
        where T : DrawerPanel => EditorExhibits.Show<T>(new BubbleShooterTemplate());
}
