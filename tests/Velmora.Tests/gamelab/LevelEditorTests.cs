using System.Numerics;
using System.Runtime.CompilerServices;

namespace Velmora.Tests;

/// <summary>Base class for the tests of a level editor. Opens the editor and simulates a server that stores the saved game.</summary>
public abstract class LevelEditorTests<TEditor> : StageTests
    where TEditor : GameLabBasePanel
{
    protected TEditor _editor = null!;

    /// <summary>The game that was saved last.</summary>
    protected MinigameDetails? _stored;

    /// <summary>Key of the game that the editor is for.</summary>
    protected abstract string Game { get; }

    protected GameLabWorkspace Workspace => _editor.Controls.Workspace;

    protected override void Bind(Bindings bindings)
    {
        Player.Ready();
        bindings.Instance(Substitute.For<IIQXPManager>());
        Server.On<LogEventRequest_GameLabRequest>(Answer);
    }

    /// <summary>Stores the game after a save request. Answers all other requests without data.</summary>
    protected Reply Answer(LogEventRequest_GameLabRequest request)
    {
        if (request.Action != "Save")
            return Reply.With(new { });
        var record = request.Params!.JSON;
        _stored = Json.Read<MinigameDetails>(record);
        return $$$"""{"scriptData":{"miniGameList":[{{{record}}}]}}""";
    }

    protected void Open(MinigameDetails game)
    {
        using var log = new LogLines();
        Screens.LoadGameLabPanel<TEditor>(Game, panel => _editor = panel!);
        Screens.PushPanel(_editor, animate: false);
        _editor.LabGameDetails = game;
        Wait();
        Assert.DoesNotContain("A part of the level could not be set up", log.Errors);
    }

    protected void OpenNew() =>
        Open(
            new()
            {
                key = "mine",
                assetId = Game,
                title = "Mine",
                creatorId = StandIns.PlayerId,
            }
        );

    /// <summary>Opens a remix that contains a favourite of the original maker.</summary>
    protected void OpenWithSaved(string preset, string record) =>
        Open(
            new()
            {
                key = "mine",
                assetId = Game,
                creatorId = StandIns.PlayerId,
                favoritePresets =
                [
                    new()
                    {
                        presetName = preset,
                        favoriteBadgeIcon = GameLabFavoriteIcon.YellowStar,
                        presetJson = record,
                    },
                ],
            }
        );

    /// <summary>Opens a copy of a stock level as the player's own game.</summary>
    protected void OpenStock(string record)
    {
        Assert.True(Host.StepWhileWaiting(() => Main.Get<MiniGameManager>().initComplete));
        VelmoraPrefs.IsFirstTimeFor("GameLabIntroPopup");
        var game = new MinigameDetails
        {
            key = Game,
            assetId = Game,
            title = "Mine",
            creatorId = StandIns.PlayerId,
        };
        game.ApplyTheme(new() { config = StockGames.Level(record) });
        Open(game);
    }

    /// <summary>New levels open with the drawer, which would cover a part of the level.</summary>
    protected void CloseDrawer()
    {
        _editor.Controls.GameLabDrawer.SetDrawerMode(GameLabDrawer.DrawerMode.Closed);
        Host.StepFor(0.5);
    }

    /// <summary>Waits until the editor has finished loading or saving.</summary>
    protected void Wait()
    {
        Host.Step();
        Assert.True(Host.StepWhileWaiting(() => !_editor.Node.Find("Blocker")!.On));
        Host.Step();
    }

    /// <summary>Saves the game, closes the editor and opens the game again.</summary>
    protected MinigameDetails Reopen()
    {
        Press(_editor.Controls.SaveButton);
        Wait();
        var saved = _stored!;
        Press(_editor.Controls.ExitButton);
        Assert.False(_editor.ActiveAndEnabled);
        Open(saved);
        return saved;
    }

    /// <summary>The editor is kept for the next game. It also kept megabytes of each earlier level.</summary>
    [Fact]
    public void Closed_levels_are_removed_from_memory()
    {
        var things = OpenFirst();
        Press(_editor.Controls.ExitButton);
        OpenNew();
        Assert.True(
            Host.StepWhileWaiting(
                () =>
                {
                    GC.Collect();
                    return !things.Exists(thing => thing.IsAlive);
                },
                10
            ),
            $"{things.Count(thing => thing.IsAlive)} of {things.Count} things stay"
        );
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    private List<WeakReference> OpenFirst()
    {
        OpenStock(StockGames.PlayedBy(Game).First());
        return Workspace.SpawnedItems.ConvertAll(item => new WeakReference(item));
    }

    /// <summary>Checks that a game that was only opened counts as unchanged and is stored as exactly the same text.</summary>
    protected void StoresTheSame(MinigameDetails saved)
    {
        Assert.False(_editor.HasUnsavedChanges());
        Press(_editor.Controls.SaveButton);
        Wait();
        Assert.Equal(saved.ParamObject.JSON, _stored!.ParamObject.JSON);
    }

    /// <summary>Plays three trial rounds and checks that they do not change the level.</summary>
    /// <param name="begun">Whether the round has started.</param>
    /// <param name="check">Checks the running round.</param>
    protected void TryThreeTimes<TGame>(Func<TGame, bool> begun, Action<TGame> check, double seconds, Action checkLevel)
    {
        // This also writes the workspace into the game.
        _editor.HasUnsavedChanges();
        var level = _editor.LabGameDetails!.JSON;
        for (var i = 0; i < 3; i++)
        {
            Press(_editor.Controls.PreviewButton);
            var host = Assert.IsType<PreviewModeGameController>(Screens.CurrentPanel);
            Assert.True(Host.StepWhileWaiting(() => host.MgController is TGame game && begun(game)));
            check((TGame)host.MgController!);
            Host.StepFor(seconds);
            host.View.BackButton.Click.OnPointerClick(null);
            Host.StepFor(1);
            Wait();
            checkLevel();
            _editor.HasUnsavedChanges();
            Assert.Equal(level, _editor.LabGameDetails!.JSON);
        }
    }

    /// <summary>Adds items from the drawer and waits until all are in the level.</summary>
    protected void Spawn(params ConfigurableMinigameAssetPreset[] presets)
    {
        var there = Workspace.SpawnedItems.Count + presets.Length;
        foreach (var preset in presets)
            Workspace.SpawnWorkspaceItem(preset);
        Assert.True(Host.StepWhileWaiting(() => Workspace.SpawnedItems.Count == there));
        Host.StepFor(0.5);
    }

    /// <summary>Adds the same item several times. Each must be visible and must not cover another.</summary>
    protected void LandSideBySide(ConfigurableMinigameAssetPreset preset, int count)
    {
        List<Vector2> places = [];
        for (var i = 0; i < count; i++)
        {
            Spawn(preset);
            Host.StepFor(0.3);
            var (place, size) = (Workspace.SpawnedItems[^1].Node.Position, Workspace.SpawnedItems[^1].Node.Box.Size);
            Assert.True(Workspace.InView.Contains(place), $"{preset.name} {i} is out of view at {place}");
            Assert.DoesNotContain(places, other => Vector2.Distance(other, place) < MathF.Min(size.X, size.Y) - 1);
            places.Add(place);
        }
    }

    protected void Press(ClickReaction button)
    {
        Host.Tap(button.Node);
        Host.StepFor(0.5);
    }
}
