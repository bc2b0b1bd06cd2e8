using System.Numerics;
using System.Runtime.CompilerServices;

namespace Velmora.Tests;

/// <summary>For the tests of a level editor: it stands on the screen, and a server keeps what is saved.</summary>
public abstract class LevelEditorTests<TEditor> : StageTests
    where TEditor : GameLabBasePanel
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

    /// <summary>A remix, with something that its first maker had saved to build with.</summary>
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

    /// <summary>A level that comes with the app, as a player's own one.</summary>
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

    /// <summary>New levels begin with the drawer open; here the whole field is worked on.</summary>
    protected void CloseDrawer()
    {
        _editor.Controls.GameLabDrawer.SetDrawerMode(GameLabDrawer.DrawerMode.Closed);
        Host.StepFor(0.5);
    }

    /// <summary>Until nothing is loaded or saved any more.</summary>
    protected void Wait()
    {
        Host.Step();
        Assert.True(Host.StepWhileWaiting(() => !_editor.Node.Find("Blocker")!.On));
        Host.Step();
    }

    /// <summary>Saves the game, leaves the editor and comes back.</summary>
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

    /// <summary>The editor stays for the next time, and kept megabytes of every level that was ever opened in it.</summary>
    [Fact]
    public void Earlier_levels_are_let_go()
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

    /// <summary>A game that was only opened has not changed and is stored to the last character as before.</summary>
    protected void StoresTheSame(MinigameDetails saved)
    {
        Assert.False(_editor.HasUnsavedChanges());
        Press(_editor.Controls.SaveButton);
        Wait();
        Assert.Equal(saved.ParamObject.JSON, _stored!.ParamObject.JSON);
    }

    /// <summary>Plays a round of the level and comes back; that changes nothing about it.</summary>
    /// <param name="begun">The round is under way.</param>
    /// <param name="check">What holds then.</param>
    protected void TryThreeTimes<TGame>(Func<TGame, bool> begun, Action<TGame> check, double seconds, Action checkLevel)
    {
        // The question writes the level down.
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

    /// <summary>Takes things from the drawer and waits until they stand in the level.</summary>
    protected void Spawn(params ConfigurableMinigameAssetPreset[] presets)
    {
        var there = Workspace.SpawnedItems.Count + presets.Length;
        foreach (var preset in presets)
            Workspace.SpawnWorkspaceItem(preset);
        Assert.True(Host.StepWhileWaiting(() => Workspace.SpawnedItems.Count == there));
        Host.StepFor(0.5);
    }

    /// <summary>Takes a thing from the drawer again and again: each one lands in view, and none covers another.</summary>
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
