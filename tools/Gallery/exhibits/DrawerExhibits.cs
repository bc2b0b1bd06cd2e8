using Engine;
using DrawerMode = Velmora.GameLabDrawer.DrawerMode;

namespace Velmora.Gallery;

/// <summary>The drawer of the brick breaker's editor, tab by tab, and the sheet that changes a brick.</summary>
internal static class DrawerExhibits
{
    [Exhibit("editors/drawer-bricks", After = 3)] private static void Bricks(Node page) => Open<DrawerPanel_BrickBlocks>();

    [Exhibit("editors/drawer-small", After = 3.5)]
    private static void Small(Node page) => Open<DrawerPanel_BrickBlocks>(editor =>
        App.Timers.After(0.5, () => editor.Controls.GameLabDrawer.SetDrawerMode(DrawerMode.Small)));

    [Exhibit("editors/drawer-decor", After = 3)] private static void Decor(Node page) => Open<DrawerPanel_BrickBreakerDecorations>();

    [Exhibit("editors/drawer-saved", After = 3.5)]
    private static void Saved(Node page) => Open<DrawerPanel_BrickBreakerFavorites>(editor =>
    {
        var star = GameLabFavoriteIcon.YellowStar;
        foreach (var preset in BrickPresets.Categories.SelectMany(category => category.assetPresets.Take(2)))
            editor.Controls.Workspace.AddFavorite(preset.As(star++, preset.Info.configJson!));
    });

    [Exhibit("editors/drawer-sky", After = 3)] private static void Sky(Node page) => Open<DrawerPanel_BrickBreakerBackground>();
    [Exhibit("editors/drawer-paddle", After = 3)] private static void Paddle(Node page) => Open<DrawerPanel_BrickBreakerPaddle>();
    [Exhibit("editors/drawer-rules", After = 3)] private static void Rules(Node page) => Open<DrawerPanel_BrickBreakerSettings>();
    [Exhibit("editors/drawer-info", After = 3)] private static void Info(Node page) => Open<DrawerPanel_GameInfo>();

    [Exhibit("editors/drawer-publish", After = 3.5)]
    private static void Publish(Node page) => Open<DrawerPanel_GameInfo>(editor => editor.Controls.GameInfoPanel.OpenPublishGroup());

    [Exhibit("editors/attributes", After = 3.5)] private static void Attributes(Node page) => Select("Hit Count");
    [Exhibit("editors/attributes-color", After = 3.5)] private static void Color(Node page) => Select("Color");
    [Exhibit("editors/attributes-flip", After = 3.5)] private static void Flip(Node page) => Select("Flip");

    private static void Open<T>(Action<GameLabBasePanel>? then = null) where T : DrawerPanel => Edit(editor =>
    {
        var drawer = editor.Controls.GameLabDrawer;
        drawer.OpenPanel(drawer.GetPanel<T>()!);
        then?.Invoke(editor);
    });

    private static void Select(string tab) => Edit(editor =>
    {
        var workspace = editor.Controls.Workspace;
        var brick = workspace.SpawnedItems[^20];
        workspace.AddAssetPreset(brick, BrickPresets.Categories[0].assetPresets[0]);
        workspace.SelectItem(brick);
        workspace.OpenAttributesPanel(brick, brick.WorkspaceAsset);
        App.Timers.After(0.3, () =>
        {
            var panel = editor.Node.Below<ItemAttributesPanel>()!.Node;
            panel.AllBelow<ModPanelTab>().Find(found => found.Node.AllBelow<Label>(true).Exists(label => label.Text == tab))!.Toggle.IsOn = true;
            if (tab == "Color") panel.Below<ConfigurableAssetPropertyControl_Favorite>()!.ToggleSlideOut();
        });
    });

    /// <summary>When the level stands.</summary>
    private static void Edit(Action<GameLabBasePanel> show)
    {
        EditorExhibits.Show(new MinigameAssetList().Locations.First(game => game.key == "brickbreaker"));
        App.Timers.After(2, () => show((GameLabBasePanel)ScreenStage.Scope.Get<DisplayManager>().CurrentPanel!));
    }
}
