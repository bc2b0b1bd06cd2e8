namespace Games.Tests;

/// <summary>A round counts in full if the player closes the window while the finished game still shows its points.</summary>
public sealed class LastMoveTests
{
    /// <summary>Seconds that a player needs at least to close the window after the last move.</summary>
    private const double Soon = 0.3;
    private const double Longest = 600;

    public static TheoryData<string> Games => [.. CareTests.Players.Keys.Order()];

    [Theory, MemberData(nameof(Games))]
    public void All_points_are_kept_as_soon_as_the_last_move_is_made(string game)
    {
        using var app = new AppHost { FrameRate = 30 };
        app.Clock.SetCalendar(new(2026, 3, 1, 12, 0, 0, TimeSpan.Zero));
        using var stage = new Stage(app, game, StockGames.Level(game));
        var play = CareTests.Perfect(app, stage, new Random(1));
        double lastMove = 0;
        List<(double At, int? Kept)> after = [];
        while (stage.Finished.Count == 0 && app.Clock.RawTime < Longest)
        {
            if (stage.Game.GamePlaying)
            {
                play();
                lastMove = app.Clock.RawTime;
                after.Clear();
                continue;
            }
            if (CareTests.Continue(stage) is { } goOn)
                stage.Tap(goOn.Node);
            app.StepFor(0.1);
            after.Add((app.Clock.RawTime, stage.KeptScore));
        }
        var score = Assert.Single(stage.Finished).userScore;
        Assert.All(after.Where(moment => moment.At > lastMove + Soon), moment => Assert.Equal(score, moment.Kept));
    }
}
