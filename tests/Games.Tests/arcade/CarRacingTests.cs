using System.Numerics;

namespace Games.Tests;

public sealed class CarRacingTests : TestApp
{
    private const string Key = "racing";

    /// <summary>All twenty kinds of road, and a bridge.</summary>
    private const string EveryRoad = "88424412317479332699";

    private Stage? _stage;

    public override void Dispose()
    {
        _stage?.Dispose();
        base.Dispose();
    }

    private MG_CarRacing Open(string level, Action<MG_CarRacing.CarRacingConfig>? change = null)
    {
        var config = RaceLevel.Read(level);
        change?.Invoke(config);
        _stage = new Stage(Host, Key, Json.Write(config));
        return _stage.Get<MG_CarRacing>();
    }

    private (int Frames, int Hits) Drive(MG_CarRacing game, int seconds)
    {
        var player = new RacePlayer(Host, game);
        var (frame, hits) = (0, 0);
        game.Hero.Rigidbody.Hit += _ => hits++;
        for (; frame < 60 * seconds && game.IsRacing; frame++)
        {
            player.Play();
            Host.Step();
        }
        return (frame, hits);
    }

    [Theory]
    [InlineData("idle")]
    [InlineData("left")]
    [InlineData("hammer")]
    [InlineData("late")]
    public void MeasureBad(string how)
    {
        foreach (var rec in (string[])["racing", "racing-bridge", "racing-night"])
        {
            _stage?.Dispose();
        var level = VersionedMiniGameList.Shipped.miniGameList.Find(game => game.key == rec)!.GetGameConfigJson();
        _stage = new Stage(Host, Key, level);
        var game = _stage.Get<MG_CarRacing>();
        var random = new Random(1);
        var (hits, far) = (0, 0f);
        game.Hero.Rigidbody.Hit += _ => hits++;
        var player = new RacePlayer(Host, game) { Ahead = how == "late" ? 0.2f : 0.42f };
        var old = Console.Out;
        for (var f = 0; f < 60 * 60 && game.IsRacing; f++)
        {
            if (how == "late") player.Play();
            if (how == "left" && f == 10) Host.Keyboard.KeyDown(Engine.Key.Left);
            if (how == "hammer" && f % 12 == 0) { Host.Keyboard.KeyUp(Engine.Key.Left); Host.Keyboard.KeyUp(Engine.Key.Right); Host.Keyboard.KeyDown(random.Next(2) == 0 ? Engine.Key.Left : Engine.Key.Right); }
            Host.Step();
            var nodes = game._track.config!.trackNodes;
            if (f % 5 == 0) far = MathF.Max(far, Enumerable.Range(0, nodes.Count * 10).Min(i => Vector2.Distance(RaceLine.At(nodes, i / 10f).Place, game.Hero.Rigidbody.Place)));
        }
        File.AppendAllText("/tmp/bad.txt", $"{how} {rec} hits {hits} score {game.ScoreEarned} laps {game.Laps.Count} tile {game._track.CurrentTileIndex} far {far}\n");
        }
    }

    [Theory]
    [InlineData("racing")]
    [InlineData("racing-bridge")]
    [InlineData("racing-night")]
    [InlineData("")]
    public void Measure(string record)
    {
        var level = record == "" ? Json.Write(RaceLevel.Read("track = " + EveryRoad)) : VersionedMiniGameList.Shipped.miniGameList.Find(game => game.key == record)!.GetGameConfigJson();
        _stage = new Stage(Host, Key, level);
        var game = _stage.Get<MG_CarRacing>();
        var r = Drive(game, 200);
        throw new Exception($"{record} {r} {game.ScoreEarned} " + string.Join(", ", game.Laps) + " " + game._track.CurrentTileIndex + game.Hero.Rigidbody.Place + string.Join(' ', game._track.config!.trackNodes.Select(n => n.NodeType).Distinct().Count()));
    }
}
