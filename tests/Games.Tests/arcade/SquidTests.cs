using System.Numerics;

namespace Games.Tests;

public sealed class SquidTests : TestApp
{
    private const string Game = "rererazov";

    private Stage? _stage;

    public override void Dispose()
    {
        _stage?.Dispose();
        base.Dispose();
    }

    private MG_RereRazov Open(string level, Action<MG_RereRazov.RereRazovConfig>? change = null)
    {
        var config = SquidLevel.Read(level);
        change?.Invoke(config);
        return OpenStored(Json.Write(config));
    }

    private MG_RereRazov OpenStored(string level)
    {
        _stage?.Dispose();
        _stage = new Stage(Host, Game, level);
        return _stage.Get<MG_RereRazov>();
    }

    private static string Record(string key) =>
        VersionedMiniGameList.Shipped.miniGameList.Find(game => game.key == key)!.GetGameConfigJson()!;

    private void Stroke()
    {
        Host.Keyboard.KeyDown(Key.Space);
        Host.Keyboard.KeyUp(Key.Space);
        Host.Step();
    }

    /// <summary>Plays until the round is over.</summary>
    /// <returns>The seconds that it took.</returns>
    private double Swim(MG_RereRazov game, double atMost = 120)
    {
        var (player, start) = (new SquidPlayer(Host, game), App.Clock.Time);
        Host.StepUntil(() =>
        {
            player.Play();
            return _stage!.Finished.Count > 0;
        }, atMost);
        return App.Clock.Time - start;
    }

    [Theory]
    [InlineData("rererazov")]
    [InlineData("rererazov-pier")]
    [InlineData("rererazov-deep")]
    public void A_course_leads_to_its_end_and_care_pays(string record)
    {
        var game = OpenStored(Record(record));
        var time = Swim(game);
        var careful = _stage!.Finished.Single();
        File.AppendAllText("/tmp/squid/stat", $"SQUID {record}: {time:0.0} s, {game.ScoreEarned} points, {careful.achieved}" + "\n");

        game = OpenStored(Record(record));
        for (var i = 0; i < 8 * 40; i++)
        {
            Stroke();
            Host.StepFor(0.125);
        }
        File.AppendAllText("/tmp/squid/stat", $"SQUID {record}: hammering {game.ScoreEarned}, {game.LastCheckpoint} of {game.CheckpointCount}" + "\n");
        var hammering = game.ScoreEarned;

        game = OpenStored(Record(record));
        Host.StepFor(20);
        Assert.Equal(0, game.ScoreEarned);
        Assert.InRange(hammering, 0, careful.userScore / 3);
    }
}
