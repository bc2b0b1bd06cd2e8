using Velmora.Tests;

namespace Velmora.Gallery;

/// <summary>The level editors, each with the stock level of its game.</summary>
internal static class EditorExhibits
{
    public static void Show(MinigameAssetLocation game)
    {
        var records = new StandInRecords().With(() => VersionedMiniGameList.Shipped);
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
        });
    }
}
