/*
 * Shows the squid game's editor on a new RereRazovTemplate, either plain, with a drawer tab chosen
 * by type argument, or after an action on the editor. Those actions run in the callback given to
 * EditorExhibits.Show, and Change is the shared one that opens the attributes of an item.
 */
using Engine;

namespace Velmora.Gallery;

/// <summary>The editor of the squid game with each of its tabs.</summary>
internal static class SquidEditorExhibits
{
    [Exhibit("editors/squid", After = 3.5)]
    private static void Course(Node page) => EditorExhibits.Show(new RereRazovTemplate());

    [Exhibit("editors/squid-items", After = 3.5)]
    private static void Items(Node page) => Show<DrawerPanel_RereRazovItems>();

    [Exhibit("editors/squid-hero", After = 3.5)]
    private static void Hero(Node page) => Show<DrawerPanel_RereRazovHero>();

    [Exhibit("editors/squid-water", After = 3.5)]
    private static void Water(Node page) => Show<DrawerPanel_RereRazovWater>();

    [Exhibit("editors/squid-scenery", After = 3.5)]
    private static void Scenery(Node page) => Show<DrawerPanel_RereRazovDecorations>();

    /// <summary>
    /// Triggers the tutorial button's click handler directly, with no pointer event behind it.
    /// </summary>
    [Exhibit("editors/squid-help", After = 3.5)]
    private static void Help(Node page) =>
        EditorExhibits.Show(new RereRazovTemplate(), editor => editor.Controls.TutorialButton.OnPointerClick(null));

    [Exhibit("editors/squid-weight", After = 3.5)]
    private static void Weight(Node page) =>
        EditorExhibits.Show(new RereRazovTemplate(), editor => Change(editor, editor.Node.FindChild<RereRazovHeroWorkspaceItem>()!));

    [Exhibit("editors/squid-gate", After = 3.5)]
    private static void Gate(Node page) =>
        EditorExhibits.Show(
            new RereRazovTemplate(),
            editor =>
            {
                // Takes the first gate found, so the template must contain at least one.
                var gate = editor.Node.FindChildren<GapObstacleWorkspaceItem>()[0];
                // Brings the gate into view before its attributes open, and without animation, so
                // the camera is already in place for the next step.
                editor.Controls.Workspace.CameraPanZoom.LookAt(gate.Node.Position, RereRazovTemplate.Height, animate: false);
                Change(editor, gate);
            }
        );

    /// <summary>
    /// Selects the item first and then opens the panel for it, with the asset taken from the same
    /// item so the two belong together.
    /// </summary>
    private static void Change(GameLabBasePanel editor, GameLabWorkspaceItem item)
    {
        editor.Controls.Workspace.SelectItem(item);
        editor.Controls.Workspace.OpenAttributesPanel(item, item.WorkspaceAsset);
    }

    private static void Show<T>()
        where T : DrawerPanel => EditorExhibits.Show<T>(new RereRazovTemplate());
}
