using System.Reflection;

namespace Games.Tests;

/// <summary>Marks the tests of a game whose next question depends on the player's answer by its rules.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class BuildsOnAnswersAttribute(string game) : Attribute
{
    public string Game => game;
}

/// <summary>
/// Both players of a duel play the same seed on different devices and must see the same puzzle. This is checked for every game,
/// at the start and after each question.
/// </summary>
public class SamePuzzleTests
{
    public static TheoryData<string> Games => [.. new MinigameAssetList().Keys];

    private static readonly HashSet<string> BuildsOnAnswers =
    [
        .. typeof(SamePuzzleTests)
            .Assembly.GetTypes()
            .Select(type => type.GetCustomAttribute<BuildsOnAnswersAttribute>()?.Game)
            .OfType<string>(),
    ];

    private sealed record Device(int FrameRate, float Width = Look.Width, float Height = Look.Height, bool Taps = false);

    [Theory, MemberData(nameof(Games))]
    public void Devices_and_taps_do_not_change_the_questions(string game)
    {
        var idle = Play(game, new(60));
        AssertSame(idle, Play(game, new(23, Taps: !BuildsOnAnswers.Contains(game))), places: true);
        AssertSame(idle, Play(game, new(30, 1400, 900)), places: false);
    }

    private static void AssertSame(List<BoardView> here, List<BoardView> there, bool places)
    {
        Assert.Equal(here.Count, there.Count);
        for (var i = 0; i < here.Count; i++)
        {
            if (here[i].DifferenceTo(there[i], places) is { } difference)
                Assert.Fail($"Question {i + 1} shows {difference}");
        }
    }

    /// <summary>Taps like the second part of a double tap, before the question can be seen. This must have no effect.</summary>
    private static void TapUnseen(Stage stage, Node board)
    {
        foreach (var button in board.FindChildren<ClickReaction>().TakeLast(2))
            stage.Tap(button.Node);
    }

    private static List<BoardView> Play(string key, Device device)
    {
        using var app = new AppHost { FrameRate = device.FrameRate };
        // The time is the seed of a solo round.
        app.Clock.SetCalendar(new(2026, 3, 1, 12, 0, 0, TimeSpan.Zero));
        using var stage = new Stage(app, key, null, device.Width, device.Height);
        var board = ((Component)stage.Game).Node;
        var asked = new List<BoardView>();
        do
        {
            if (device.Taps && DoubleTapTests.Games.Contains(key))
                TapUnseen(stage, board);
            asked.Add(BoardView.Watch(app, board, () => stage.Game.GamePlaying));
            if (stage.Game.MG_numberOfQuestions == 0)
                break;
            var buttons = board.FindChildren<ClickReaction>().ToList();
            if (device.Taps && buttons.Count > 0)
                stage.Tap(buttons[asked.Count % buttons.Count].Node);
            app.StepUntil(() => !stage.Game.GamePlaying, 60);
            app.StepUntil(() => stage.Game.GamePlaying || stage.Finished.Count > 0);
        } while (stage.Finished.Count == 0);
        return asked;
    }
}
