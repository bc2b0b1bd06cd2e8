/*
 * Opens the jigsaw puzzle editor on a new template for each exhibit, varying the drawer panel and
 * the theme. Show goes straight to a panel, while Press also clicks something in it to reach what
 * lies behind. The page node goes unused, because EditorExhibits does the opening.
 */
using Engine;

namespace Velmora.Gallery;

/// <summary>The editor of the jigsaw puzzle with each of its tabs.</summary>
internal static class JigsawEditorExhibits
{
    [Exhibit("editors/jigsaw-pictures", After = 6)]
    private static void Pictures(Node page) => Show<DrawerPanel_JigsawPuzzleImages>();

    [Exhibit("editors/jigsaw-pieces", After = 6)]
    private static void Pieces(Node page) => Show<DrawerPanel_JigsawPuzzleSettings>();

    [Exhibit("editors/jigsaw-board", After = 6)]
    private static void Board(Node page) => Show<DrawerPanel_JigsawPuzzleBoard>();

    [Exhibit("editors/jigsaw-sky", After = 6)]
    private static void Sky(Node page) => Show<DrawerPanel_JigsawPuzzleSky>();

    /// <summary>
    /// Names no panel type, unlike the exhibits above.
    /// </summary>
    [Exhibit("editors/jigsaw-closed", After = 6)]
    private static void Closed(Node page) => EditorExhibits.Show(new JigsawPuzzleTemplate(), theme: "fair");

    [Exhibit("editors/jigsaw-photos", After = 6)]
    private static void Photos(Node page) =>
        EditorExhibits.Show<DrawerPanel_JigsawPuzzleImages>(new JigsawPuzzleTemplate(), theme: "photos");

    [Exhibit("editors/jigsaw-library", After = 6)]
    private static void Library(Node page) => Press<DrawerPanel_JigsawPuzzleImages>("Edit");

    /// <summary>
    /// The button is found by the name of its icon, "Pencil", rather than by a caption.
    /// </summary>
    [Exhibit("editors/jigsaw-icon", After = 6)]
    private static void Icon(Node page) => Press<DrawerPanel_GameInfo>(Material.Icons.MaterialIconKind.Pencil.ToString());

    /// <summary>
    /// The panel is looked up when the timer fires, half a second after the editor is handed over,
    /// not when the timer is set.
    /// </summary>
    private static void Press<T>(string word)
        where T : DrawerPanel =>
        EditorExhibits.Show<T>(
            new JigsawPuzzleTemplate(),
            editor => App.Timers.After(0.5, () => Find(editor.Node.FindChild<T>()!, word).OnPointerClick(null)),
            "market"
        );

    /// <summary>
    /// Matches the node's own name or the exact text of a label inside it and takes the first hit.
    /// First throws if nothing matches, so a renamed button breaks the exhibit.
    /// </summary>
    private static ClickReaction Find(Component panel, string word) =>
        panel
            .Node.FindChildren<ClickReaction>()
            .First(click => click.Node.Name == word || click.Node.FindChildren<Label>().Any(label => label.Text == word));

    private static void Show<T>()
        where T : DrawerPanel => EditorExhibits.Show<T>(new JigsawPuzzleTemplate(), theme: "market");
}
