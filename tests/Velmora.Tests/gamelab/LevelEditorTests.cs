namespace Velmora.Tests;

/// <summary>For the tests of a level editor: it stands on the screen, and a server keeps what is saved.</summary>
public abstract class LevelEditorTests<TEditor> : StageTests where TEditor : GameLabBasePanel
{
    protected TEditor _editor = null!;

    /// <summary>The game as it was saved last.</summary>
    protected MinigameDetails? _stored;

    /// <summary>The key of the game that the levels are for.</summary>
    protected abstract string Game { get; }

    protected GameLabWorkspace Workspace => _editor.Controls.Workspace;

    protected override void Bind(Bindings bindings)
    {
        Player.Ready();
        bindings.Instance(Substitute.For<IIQXPManager>());
        Server.On<LogEventRequest_GameLabRequest>(Answer);
    }

    /// <summary>A server that does what it is asked for.</summary>
    protected Reply Answer(LogEventRequest_GameLabRequest request)
    {
        if (request.Action != "Save") return Reply.With(new { });
        var record = request.Params!.JSON;
        _stored = Json.Read<MinigameDetails>(record);
        return $$$"""{"scriptData":{"miniGameList":[{{{record}}}]}}""";
    }

    protected void Open(MinigameDetails game)
    {
        Screens.LoadGameLabPanel<TEditor>(Game, panel => _editor = panel!);
        Screens.PushPanel(_editor, animate: false);
        _editor.LabGameDetails = game;
        Wait();
    }

    protected void OpenNew() => Open(new() { key = "mine", assetId = Game, title = "Mine", creatorId = StandIns.PlayerId });

    /// <summary>Until nothing is loaded or saved any more.</summary>
    protected void Wait()
    {
        Host.Step();
        Assert.True(Host.StepWhileWaiting(() => !_editor.Node.Find("Blocker")!.On));
        Host.Step();
    }

    protected void Press(ClickReaction button)
    {
        Host.Tap(button.Node);
        Host.StepFor(0.5);
    }
}
