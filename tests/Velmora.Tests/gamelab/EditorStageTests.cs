namespace Velmora.Tests;

/// <summary>A level editor on the real main scene, with a server that keeps what it is given.</summary>
/// <param name="template">The key of its game.</param>
public abstract class EditorStageTests<T>(string template) : StageTests where T : GameLabBasePanel
{
    protected T _editor { get; private set; } = null!;

    /// <summary>What was saved last.</summary>
    protected MinigameDetails? Stored { get; private set; }

    protected GameLabWorkspace Workspace => _editor.Controls.Workspace;

    protected override void Bind(Bindings bindings)
    {
        Player.Ready();
        bindings.Instance(Substitute.For<IIQXPManager>());
        Server.On<LogEventRequest_GameLabRequest>(request => request.Action == "Save" ? Keep(request.Params!.JSON) : Reply.With(new { }));
    }

    private Reply Keep(string record)
    {
        Stored = Json.Read<MinigameDetails>(record);
        return $$$"""{"scriptData":{"miniGameList":[{{{record}}}]}}""";
    }

    protected void Open(MinigameDetails game)
    {
        Screens.LoadGameLabPanel<T>(template, panel => _editor = panel!);
        Screens.PushPanel(_editor, animate: false);
        _editor.LabGameDetails = game;
        Wait();
    }

    protected void OpenNew() => Open(new() { key = "mine", assetId = template, title = "Mine", creatorId = StandIns.PlayerId });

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
