/*
 * Shows the brick breaker's editor in several states for the gallery. Every method hands
 * EditorExhibits.Show a new BrickBreakerTemplate and a callback, which drives the editor it
 * receives: it selects a preset, spawns an item, opens the menu or fills the info panel. Steps
 * that have to follow the opening of a panel run later from App.Timers, with delays below the
 * After value of their exhibit.
 */
using Engine;

namespace Velmora.Gallery;

/// <summary>The editor of the brick breaker with each of its tabs.</summary>
internal static class BrickEditorExhibits
{
    [Exhibit("editors/placing", After = 3.5)]
    private static void Placing(Node page) =>
        EditorExhibits.Show<DrawerPanel_BrickBlocks>(
            new BrickBreakerTemplate(),
            editor => ((BrickBreakerGameLabPanel)editor).BrickSelectedAction(BrickPresets.Categories[1].assetPresets[2])
        );

    [Exhibit("editors/scenery", After = 3.5)]
    private static void Scenery(Node page) =>
        EditorExhibits.Show<DrawerPanel_Decorations>(
            new BrickBreakerTemplate(),
            editor =>
            {
                var workspace = editor.Controls.Workspace;
                // The tool panel and its fifth preset are looked up when the timer fires, not when
                // the callback runs.
                App.Timers.After(
                    0.5,
                    () => workspace.SpawnWorkspaceItem(workspace.GetToolPanel<DrawerPanel_Decorations>()!.PanelPresets![4])
                );
            }
        );

    [Exhibit("editors/menu", After = 3)]
    private static void Menu(Node page) =>
        EditorExhibits.Show(new BrickBreakerTemplate(), editor => editor.Controls.GameLabSideMenu.Open());

    [Exhibit("editors/icon", After = 4)]
    private static void Icon(Node page) =>
        EditorExhibits.Show(
            new BrickBreakerTemplate(),
            editor =>
            {
                var world = WorldRoot.Of(editor.Controls.Workspace.LevelCamera.Node);
                // Hide the area outside the field, which a round does not show either.
                editor.Controls.Workspace.SceneContent.Find("Beyond")!.On = false;
                var info = editor.Controls.GameInfoPanel;
                // The spread runs the query here, while Beyond is already off. The last argument
                // adds 154 to y, so 0, -200 and 250 give 154, -46 and 404.
                info.SetTextureOptions([
                    .. new[] { 0, -200, 250 }.Select(y => MinigameScreenshot.Of(world, new(0, y), 770, new(0, y + 154))),
                ]);
                editor.Controls.Workspace.OpenToolPanel(info);
                const Material.Icons.MaterialIconKind pencil = Material.Icons.MaterialIconKind.Pencil;
                // First throws if no button carries the pencil sign, so the info panel has to be
                // open before this runs.
                App.Timers.After(
                    0.5,
                    () => info.Node.FindChildren<RaisedButton>().First(slab => slab.Sign?.Kind == pencil).Click.OnPointerClick(null)
                );
            }
        );
}
