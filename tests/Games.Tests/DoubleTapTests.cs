/*
 * Plays whole rounds of the games whose controller derives directly from TapAnswerController, and
 * presses the spot of every right answer a second time shortly afterwards. The careful player of
 * CareTests names the answer, and the round must end with all answers right and no penalty.
 */
using System.Numerics;

namespace Games.Tests;

/// <summary>In all games that are answered by one tap, a double tap counts as one answer.</summary>
public sealed class DoubleTapTests
{
    private const double Thinking = 0.8;

    /// <summary>Seconds between the two taps.</summary>
    private static readonly double[] Stutter = [0.08, 0.15, 0.22, 0.28];

    /// <summary>
    /// MgKey is an instance member, so a controller of each type is created just to read it.
    /// </summary>
    public static readonly HashSet<string> Games =
    [
        .. typeof(MG_reflex)
            .Assembly.GetTypes()
            .Where(type => type is { IsAbstract: false, BaseType.IsGenericType: true })
            .Where(type => type.BaseType!.GetGenericTypeDefinition() == typeof(TapAnswerController<>))
            .Select(type => ((IMiniGameController)Activator.CreateInstance(type)!).MgKey),
    ];

    public static TheoryData<string> Played => [.. Games.Intersect(CareTests.Players.Keys).Order()];

    [Theory, MemberData(nameof(Played))]
    public void Double_taps_on_right_answers_cause_no_mistake(string key)
    {
        using var app = new AppHost();
        app.Clock.SetCalendar(new(2026, 3, 1, 12, 0, 0, TimeSpan.Zero));
        using var stage = new Stage(app, key);
        var next = CareTests.Players[key].CreateDelegate<Func<IMiniGameController, Node>>();
        // Holds the sizes of the first turn. Buttons that first appear later are not compared.
        Dictionary<Node, Vector2>? sizes = null;
        for (var tap = 0; stage.Finished.Count == 0; tap++)
        {
            stage.WaitForTurn();
            app.StepFor(Thinking);
            if (!stage.Game.GamePlaying)
                continue;
            var parts = stage.Game.Node.FindChildren<Component>().Where(part => part is ClickReaction or SignDisc);
            var now = parts.ToDictionary(part => part.Node, part => part.Node.Scale);
            sizes ??= now;
            // Animations of the buttons must not change their size for good.
            Assert.All(now.Where(one => sizes.ContainsKey(one.Key)), one => Assert.Equal(sizes[one.Key].X, one.Value.X, 0.001f));
            var (game, answer) = (stage.Game, next(stage.Game));
            // The spot is worked out before the first tap, because the answer may move or vanish
            // after it. The second press hits whatever is there by then.
            var at = PointerSystem.ToScreen(answer.ToWorld(answer.Box.Area.Center));
            stage.Tap(answer);
            // The pauses take turns, so a round of four or more answers can try them all.
            app.StepFor(Stutter[tap % Stutter.Length]);
            app.Pointers.PressAt(0, at);
            app.Step();
            app.Pointers.ReleaseAt(0, at);
            app.Step();
        }
        var round = stage.Finished[0];
        Assert.Equal((round.achieved.Of, 0), (round.achieved.Right, round.penaltyCount));
    }
}
