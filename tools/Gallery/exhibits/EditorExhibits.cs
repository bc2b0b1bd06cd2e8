using Engine;
using Velmora.Tests;

namespace Velmora.Gallery;

/// <summary>The level editors, each with the stock level of its game.</summary>
internal static class EditorExhibits
{
    [Exhibit("editors/placing", After = 3.5)]
    private static void Placing(Node page) => Show<DrawerPanel_BrickBlocks>(new BrickBreakerTemplate(), editor =>
        ((BrickBreakerGameLabPanel)editor).BrickSelectedAction(BrickPresets.Categories[1].assetPresets[2]));

    [Exhibit("editors/scenery", After = 3.5)]
    private static void Scenery(Node page) => Show<DrawerPanel_Decorations>(new BrickBreakerTemplate(), editor =>
    {
        var workspace = editor.Controls.Workspace;
        App.Timers.After(0.5, () => workspace.SpawnWorkspaceItem(workspace.GetToolPanel<DrawerPanel_Decorations>()!.PanelPresets![4]));
    });

    [Exhibit("editors/menu", After = 3)]
    private static void Menu(Node page) => Show(new BrickBreakerTemplate(), editor => editor.Controls.GameLabSideMenu.Open());

    [Exhibit("editors/icon", After = 4)]
    private static void Icon(Node page) => Show(new BrickBreakerTemplate(), editor =>
    {
        var world = WorldRoot.Of(editor.Controls.Workspace.LevelCamera.Node);
        var info = editor.Controls.GameInfoPanel;
        info.SetTextureOptions(
        [
            .. new[] { 0, -200, 250 }.Select(y =>
                new MinigameScreenshot(world.Picture(new(-770, y - 770, 1540, 1540), 1024, 1024), new(0.5f, 0.6f))),
        ]);
        editor.Controls.Workspace.OpenToolPanel(info);
        const Material.Icons.MaterialIconKind pencil = Material.Icons.MaterialIconKind.Pencil;
        App.Timers.After(0.5, () => info.Node.AllBelow<Slab>().First(slab => slab.Sign?.Kind == pencil).Click.OnPointerClick(null));
    });

    [Exhibit("editors/bubbles", After = 3.5)] private static void Bubbles(Node page) => ShowWall<DrawerPanel_Bubbles>();
    [Exhibit("editors/bubble-powers", After = 3.5)] private static void Powers(Node page) => ShowWall<DrawerPanel_BubbleShooterBubbles>();
    [Exhibit("editors/bubble-styles", After = 3.5)] private static void Styles(Node page) => ShowWall<DrawerPanel_BubbleShooterStyles>();
    [Exhibit("editors/bubble-sky", After = 3.5)] private static void Sky(Node page) => ShowWall<DrawerPanel_BubbleShooterBackground>();
    [Exhibit("editors/bubble-shooters", After = 3.5)] private static void Shooters(Node page) => ShowWall<DrawerPanel_BubbleShooterShooter>();
    [Exhibit("editors/bubble-rules", After = 3.5)] private static void Rules(Node page) => ShowWall<DrawerPanel_BubbleShooterSettings>();

    private static void ShowWall<T>() where T : DrawerPanel => Show<T>(new BubbleShooterTemplate());

    /// <summary>With that tab open.</summary>
    public static void Show<T>(MinigameAssetLocation game, Action<GameLabBasePanel>? then = null) where T : DrawerPanel => Show(game, editor =>
    {
        editor.Controls.Workspace.OpenToolPanel<T>();
        then?.Invoke(editor);
    });

    /// <param name="then">When the level stands.</param>
    public static void Show(MinigameAssetLocation game, Action<GameLabBasePanel>? then = null)
    {
        var records = new StandInRecords().With(() => VersionedMiniGameList.Shipped).With(LabExhibits.Templates);
        var screens = ScreenStage.Open(bindings => bindings.Instance<IConfigLoader>(records));
        ScreenStage.Server.On<LogEventRequest_GameLabRequest>(request =>
            Reply.With(new { miniGameList = request.JSONData.TryGetValue("params", out var stored) ? [stored!] : Array.Empty<object>() }));
        ScreenStage.Player.Ready();
        var details = VersionedMiniGameList.Shipped.miniGameList.First(stock => stock.key == game.key);
        (details.title, details.creatorId, details.state) = ("Up, Up, Balloon!", StandIns.PlayerId, MinigameState.Saved);
        screens.LoadGameLabPanel<GameLabBasePanel>(game.key, editor =>
        {
            screens.PushPanel(editor, animate: false);
            editor!.LabGameDetails = details;
            if (then != null) App.Timers.After(2, () => then(editor));
        });
    }
}
