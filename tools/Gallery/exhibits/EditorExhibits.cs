using Engine;
using Velmora.Tests;

namespace Velmora.Gallery;

/// <summary>Opens level editors with the stock level of their game. The exhibits of each editor are in its own file.</summary>
internal static class EditorExhibits
{
    /// <summary>Opens the editor with this tab of its drawer.</summary>
    public static void Show<T>(MinigameAssetLocation game, Action<GameLabBasePanel>? then = null, string? theme = null)
        where T : DrawerPanel =>
        Show(
            game,
            editor =>
            {
                editor.Controls.Workspace.OpenToolPanel<T>();
                then?.Invoke(editor);
            },
            theme
        );

    /// <param name="then">Called after the level has loaded.</param>
    /// <param name="theme">Id of a theme to open. Null for the stock level.</param>
    public static void Show(MinigameAssetLocation game, Action<GameLabBasePanel>? then = null, string? theme = null) =>
        Ready(game, then, theme)();

    /// <summary>Prepares everything that the editor needs. Call the result to open it.</summary>
    public static Action Ready(MinigameAssetLocation game, Action<GameLabBasePanel>? then = null, string? theme = null)
    {
        var records = new StandInRecords().With(() => VersionedMiniGameList.Shipped).With(LabExhibits.Templates);
        var screens = ScreenStage.Open(bindings => bindings.Instance<IConfigLoader>(records));
        ScreenStage.Server.On<LogEventRequest_GameLabRequest>(request =>
            Reply.With(
                new
                {
                    miniGameList = request.JSONData.TryGetValue("params", out var sent) && sent is RLData record
                        ? [record.BaseData]
                        : Array.Empty<object>(),
                }
            )
        );
        ScreenStage.Player.Ready();
        var details = VersionedMiniGameList.Shipped.miniGameList.First(stock => stock.key == game.key);
        (details.title, details.creatorId, details.state) = ("Up, Up, Balloon!", StandIns.PlayerId, MinigameState.Saved);
        if (theme != null)
            details.ApplyTheme(LabExhibits.Templates().First(one => one.assetId == game.key).themes.First(one => one.id == theme));
        return () =>
            screens.LoadGameLabPanel<GameLabBasePanel>(
                game.key,
                editor =>
                    Frames.Next(() =>
                    {
                        screens.PushPanel(editor, animate: false);
                        editor!.LabGameDetails = details;
                        if (then != null)
                            WhenBuilt(editor, then);
                    })
            );
    }

    private static async void WhenBuilt(GameLabBasePanel editor, Action<GameLabBasePanel> then)
    {
        var blocker = editor.Node.Find("Blocker")!;
        while (!blocker.On)
            await Frames.Pass();
        while (blocker.On)
            await Frames.Pass();
        then(editor);
    }
}
