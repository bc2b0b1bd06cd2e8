/*
 * Shows the brick breaker's editor with one drawer tab open, or with the attributes of an item.
 * Open passes the wanted drawer panel and an optional callback to EditorExhibits.Show. Select
 * takes a brick that is already in the level, opens its attributes and switches to the tab with
 * the given label. Steps that depend on an opened panel run later from App.Timers. Presets are
 * mostly taken from BrickPresets by index, so their order there decides what is shown.
 */
using Engine;
using DrawerMode = Velmora.GameLabDrawer.DrawerMode;

namespace Velmora.Gallery;

/// <summary>The drawer of the brick breaker's editor with each of its tabs, and the settings of a brick.</summary>
internal static class DrawerExhibits
{
    [Exhibit("editors/drawer-bricks", After = 3)]
    private static void Bricks(Node page) => Open<DrawerPanel_BrickBlocks>();

    /// <summary>
    /// The current panel is read when the timer fires, as the callback may run before the drawer
    /// has one.
    /// </summary>
    [Exhibit("editors/drawer-bricks-end", After = 4)]
    private static void BricksEnd(Node page) =>
        Open<DrawerPanel_BrickBlocks>(editor =>
            App.Timers.After(0.5, () => editor.Controls.GameLabDrawer.CurrentPanel!.Node.FindChild<ScrollView>()!.Position = default)
        );

    [Exhibit("editors/drawer-small", After = 3.5)]
    private static void Small(Node page) =>
        Open<DrawerPanel_BrickBlocks>(editor => App.Timers.After(0.5, () => editor.Controls.GameLabDrawer.SetDrawerMode(DrawerMode.Small)));

    [Exhibit("editors/drawer-decor", After = 3)]
    private static void Decor(Node page) => Open<DrawerPanel_BrickBreakerDecorations>();

    [Exhibit("editors/drawer-saved", After = 3.5)]
    private static void Saved(Node page) =>
        Open<DrawerPanel_BrickBreakerFavorites>(editor =>
        {
            // Takes up to two presets from each category and moves to the next icon after each, so
            // no two favourites share one. The icons are consecutive enum values from YellowStar
            // on, so more categories also need more icons after it.
            var star = GameLabFavoriteIcon.YellowStar;
            foreach (var preset in BrickPresets.Categories.SelectMany(category => category.assetPresets.Take(2)))
                editor.Controls.Workspace.AddFavorite(preset.As(star++, preset.Info.configJson!));
        });

    [Exhibit("editors/drawer-sky", After = 3)]
    private static void Sky(Node page) => Open<DrawerPanel_BrickBreakerBackground>();

    [Exhibit("editors/drawer-paddle", After = 3)]
    private static void Paddle(Node page) => Open<DrawerPanel_BrickBreakerPaddle>();

    [Exhibit("editors/drawer-rules", After = 3)]
    private static void Rules(Node page) => Open<DrawerPanel_BrickBreakerSettings>();

    [Exhibit("editors/drawer-info", After = 3)]
    private static void Info(Node page) => Open<DrawerPanel_GameInfo>();

    [Exhibit("editors/drawer-publish", After = 3.5)]
    private static void Publish(Node page) => Open<DrawerPanel_GameInfo>(editor => editor.Controls.GameInfoPanel.OpenPublishGroup());

    /// <summary>
    /// Publishing is started from the callback of Save, so it does not run ahead of the saving. The
    /// group is opened before its button is looked up, and Last takes the final match if several
    /// buttons say Publish.
    /// </summary>
    [Exhibit("editors/drawer-launch", After = 3.5)]
    private static void Launch(Node page) =>
        Open<DrawerPanel_GameInfo>(editor =>
            editor.Save(() =>
            {
                editor.Controls.GameInfoPanel.OpenPublishGroup();
                editor.Node.FindChildren<RaisedButton>().Last(slab => slab.Text == "Publish").Click.OnPointerClick(null);
            })
        );

    [Exhibit("editors/attributes", After = 3.5)]
    private static void Attributes(Node page) => Select("Hit Count");

    [Exhibit("editors/attributes-color", After = 3.5)]
    private static void Color(Node page) => Select("Color");

    [Exhibit("editors/attributes-flip", After = 3.5)]
    private static void Flip(Node page) => Select("Flip");

    [Exhibit("editors/attributes-image", After = 5)]
    private static void Image(Node page) =>
        Open<DrawerPanel_BrickBreakerDecorations>(editor =>
        {
            var workspace = editor.Controls.Workspace;
            // The presets are read once and used again by the timer. They are found by name, and
            // First throws if one of the names is missing.
            var presets = editor.Controls.GameLabDrawer.GetPanel<DrawerPanel_BrickBreakerDecorations>()!.PanelPresets;
            foreach (var name in new[] { "Rainbow", "Fox", "Cloud", "Train" })
                workspace.SpawnWorkspaceItem(presets.First(preset => preset.name == name));
            // The star is spawned apart from the other four, and the attributes open a second
            // later. That step uses whatever item is selected at that moment and fails if there is
            // none.
            App.Timers.After(0.5, () => workspace.SpawnWorkspaceItem(presets.First(preset => preset.name == "Star")));
            App.Timers.After(1.5, () => workspace.OpenAttributesPanel(workspace.SelectedItem!, workspace.SelectedItem!.WorkspaceAsset));
        });

    [Exhibit("editors/photo-brick", After = 4)]
    private static void Photo(Node page) =>
        EditorExhibits.Show(
            new BrickBreakerTemplate(),
            async editor =>
            {
                var workspace = editor.Controls.Workspace;
                var photo = BrickPresets.Categories[0].assetPresets[^1];
                // The item has to exist before the preset, the position and the selection can be
                // applied, so the rest waits for the spawn. The photo preset is the last one of
                // the first category.
                var brick = (await workspace.SpawnWorkspaceItem(photo.Info))!;
                workspace.AddAssetPreset(brick, photo);
                brick.PositionItem(new(0, -200));
                workspace.SelectItem(brick);
                workspace.OpenAttributesPanel(brick, brick.WorkspaceAsset);
            }
        );

    private static void Open<T>(Action<GameLabBasePanel>? then = null)
        where T : DrawerPanel => EditorExhibits.Show<T>(new BrickBreakerTemplate(), then);

    /// <summary>
    /// The tab is the exact text of a label, including capitals, because it is compared with ==.
    /// </summary>
    private static void Select(string tab) =>
        EditorExhibits.Show(
            new BrickBreakerTemplate(),
            editor =>
            {
                var workspace = editor.Controls.Workspace;
                // Counts from the end of the spawned items, so the level must have at least 20. A
                // change to the template's level can make this another brick.
                var brick = workspace.SpawnedItems[^20];
                // The preset is attached before the panel opens, so that the panel can find it for
                // this brick.
                workspace.AddAssetPreset(brick, BrickPresets.Categories[0].assetPresets[0]);
                workspace.SelectItem(brick);
                workspace.OpenAttributesPanel(brick, brick.WorkspaceAsset);
                // The tabs are searched after a delay, since the panel has just been asked to
                // open. If no tab has the label, Find returns null and the next access throws.
                App.Timers.After(
                    0.3,
                    () =>
                    {
                        var panel = editor.Node.FindChild<ItemAttributesPanel>()!.Node;
                        panel
                            .FindChildren<ModPanelTab>()
                            .Find(found => found.Node.FindChildren<Label>(true).Exists(label => label.Text == tab))!
                            .Toggle.IsOn = true;
                        // The colour control slides out after its tab has been switched on. The
                        // other tabs need no second step.
                        if (tab == "Color")
                            panel.FindChild<ConfigurableAssetPropertyControl_Favorite>()!.ToggleSlideOut();
                    }
                );
            }
        );
}
