/*
 * Opens the ski editor on a new SkiingTemplate with the drawer tab named by the type argument.
 */
using Engine;

namespace Velmora.Gallery;

/// <summary>The editor of the ski game with each of its tabs.</summary>
internal static class SkiEditorExhibits
{
    [Exhibit("editors/skiing-items", After = 3.5)]
    private static void Items(Node page) => Show<DrawerPanel_DownhillSkiingTrackItems>();

    [Exhibit("editors/skiing-skier", After = 3.5)]
    private static void Skier(Node page) => Show<DrawerPanel_DownhillSkiingHero>();

    [Exhibit("editors/skiing-snow", After = 3.5)]
    private static void Snow(Node page) => Show<DrawerPanel_DownhillSkiingBackground>();

    /// <summary>
    /// Also switches on the guide's node; the cast throws if the template opens any panel other
    /// than DownhillSkiingGameLabPanel.
    /// </summary>
    private static void Show<T>()
        where T : DrawerPanel =>
        EditorExhibits.Show<T>(new SkiingTemplate(), editor => ((DownhillSkiingGameLabPanel)editor).Guide.Node.On = true);
}
