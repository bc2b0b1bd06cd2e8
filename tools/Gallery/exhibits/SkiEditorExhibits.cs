using Engine;

namespace Velmora.Gallery;

/// <summary>The editor of the ski slope with each of its tabs.</summary>
internal static class SkiEditorExhibits
{
    [Exhibit("editors/skiing-items", After = 3.5)]
    private static void Items(Node page) => Show<DrawerPanel_DownhillSkiingTrackItems>();

    [Exhibit("editors/skiing-skier", After = 3.5)]
    private static void Skier(Node page) => Show<DrawerPanel_DownhillSkiingHero>();

    [Exhibit("editors/skiing-snow", After = 3.5)]
    private static void Snow(Node page) => Show<DrawerPanel_DownhillSkiingBackground>();

    /// <summary>A new slope, and the first few things on it.</summary>
    [Exhibit("editors/skiing-first", After = 4.5)]
    private static void First(Node page) =>
        EditorExhibits.Show<DrawerPanel_DownhillSkiingTrackItems>(
            new SkiingTemplate(),
            editor =>
            {
                var workspace = editor.Controls.Workspace;
                foreach (var item in workspace.SpawnedItems)
                    workspace.DestroyWorkspaceItem(item);
                for (var i = 0; i < 6; i++)
                    App.Timers.After(0.8 + 0.4 * i, () => workspace.SpawnWorkspaceItem(SkiPresets.Hurdles[0]));
            }
        );

    private static void Show<T>()
        where T : DrawerPanel =>
        EditorExhibits.Show<T>(new SkiingTemplate(), editor => ((DownhillSkiingGameLabPanel)editor).Guide.Node.On = true);
}
