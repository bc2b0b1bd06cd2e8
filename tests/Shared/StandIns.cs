using NSubstitute;

namespace Velmora.Tests;

/// <summary>Simulated services that screens need. Change a value with <c>player.iq.Returns(7)</c>.</summary>
public static class StandIns
{
    public const string PlayerId = "b0700000000000000000beef";

    /// <summary>A signed-in player called Mei who has not played any game yet.</summary>
    public static ILocalUser Player()
    {
        var player = Substitute.For<ILocalUser>();
        player.velmoraID = PlayerId;
        player.name = "Mei";
        player.country = "DE";
        player.shortenedName.Returns("Mei");
        player.portrait.Returns("avatars/mei");
        player.isLocalPlayer.Returns(true);
        player.basicMinigameStats = new();
        player.detailedMinigameStats = new();
        player.achievements = [];
        player.publishedGameIds.Returns([]);
        player.favMinigames().Returns([]);
        player.likedMinigames().Returns([]);
        player.MiniGameShortCuts.Returns([]);
        player.externalIds.Returns([]);
        player.GetPlayerMinigameInfo("").ReturnsForAnyArgs((PlayerMinigameInfo?)null);
        return player;
    }

    /// <summary>Marks a manager as loaded. Calls everyone who waits for it, now and later.</summary>
    public static T Ready<T>(this T manager)
        where T : class, IRLConfig
    {
        var waiting = manager
            .ReceivedCalls()
            .Where(call => call.GetMethodInfo().Name == nameof(IRLConfig.NotifyOnInitComplete))
            .Select(call => (Action<bool>?)call.GetArguments()[0])
            .ToList();
        manager.initComplete.Returns(true);
        manager.WhenForAnyArgs(m => m.NotifyOnInitComplete(null)).Do(call => call.Arg<Action<bool>?>()?.Invoke(true));
        foreach (var callback in waiting)
            callback?.Invoke(true);
        return manager;
    }
}
