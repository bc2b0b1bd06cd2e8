using Engine;
using Velmora.Tests;

namespace Velmora.Bench;

internal static class BubbleWorld
{
    /// <summary>A wall of 300 bubbles, most of which fall at the same time.</summary>
    [BusyWorld]
    private static void Bubbles()
    {
        using var host = new AppHost();
        using var scope = new Scope(null, DevSceneInstaller.InstallBindings);
        // All bubbles are connected only to the few in the middle of the top row.
        var rows = Enumerable
            .Range(0, 31)
            .Select(row => row % 2 == 0 ? "gmsgmsgms" : "gmsgmsgmsg")
            .Prepend("....c.....")
            .Prepend("...cc....");
        var level = BubbleLevel.Read($"c = #FF6D63\ng = #FFC53D\nm = #3BDCC0\ns = #6BDEF9\npowers: 10\n{string.Join('\n', rows)}");
        var game = WorldBench.Play<MG_BubbleShooter>(host, scope, "bubbleshooter", Json.Write(level));
        host.StepUntil(() => game.CanShoot);
        Console.WriteLine($"bubble shooter, {game.PlacedBubbles.Count} bubbles at rest: {WorldBench.Frames(host, 300)}");
        game.AddToBubbleDeletionQueue([.. game.PlacedBubbles.Take(2).Select(entry => entry.Value)], BubbleRemoval.Popped);
        var times = WorldBench.Frames(host, 300);
        Console.WriteLine($"bubble shooter, all but {game.PlacedBubbles.Count} of them falling: {times}");
    }
}
