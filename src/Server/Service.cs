using System.Reflection;
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>
/// Marks a class that the server creates once, at its start. The constructor's parameters are other services, such as the database, the wallet or
/// another feature. Two services that need each other use <see cref="Lazy{T}"/>. The interfaces below connect the class to the game.
/// </summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
internal sealed class ServiceAttribute : Attribute;

/// <summary>Answers calls of the client.</summary>
internal interface ICalls
{
    void AddTo(Functions functions);
}

/// <summary>Adds to the data that a game loads when it starts.</summary>
internal interface IAccountSection
{
    /// <param name="data">The sections, by the client's names for them.</param>
    /// <param name="config">The numbers of the rules that the client shows.</param>
    void AddToAccount(Call call, JsonObject data, JsonObject config);
}

/// <summary>Pushes changes to a player. After a lost connection the client asks for all of them again.</summary>
internal interface INews
{
    /// <summary>Pushes the current state again.</summary>
    void TellAgain(Call call);
}

/// <summary>
/// Adds members to players' profiles. Every profile gets every member, also empty lists: the client clears a list only when it gets
/// one.
/// </summary>
internal interface IProfileSection
{
    void AddTo(ProfileList profiles);
}

/// <summary>A reward for a video that the player has watched to the end.</summary>
internal interface IVideoReward
{
    /// <summary>The game's name for the screen that offers the video.</summary>
    string Placement { get; }

    /// <summary>Throws a <see cref="Refusal"/> when the player cannot earn it now. Runs before the video starts and before it pays.</summary>
    void Check(Call call);

    void Pay(Call call);
}

/// <summary>Work that runs without a call, such as ending a week or moving robots.</summary>
internal interface IPeriodic
{
    /// <summary>Time between two runs, at least a second. The first run comes right after the start, before any call.</summary>
    TimeSpan Every { get; }

    /// <summary>Does all that is due by now, in one transaction. The server may have been off for weeks.</summary>
    void Run(Work work);
}

/// <summary>Deletes what players no longer need, once a day.</summary>
internal interface IDaily
{
    void Tidy(Work work);
}

/// <summary>Runs once after each finished round of a player.</summary>
internal interface IAfterRound
{
    void AfterRound(Call call, string game);
}

/// <summary>Runs after a player has earned XP. Robots do not count.</summary>
internal interface IAfterXp
{
    /// <param name="xp">The player's XP with the amount.</param>
    void AfterXp(Call call, int amount, int xp);
}

internal static class Services
{
    /// <summary>Adds the marked classes of an assembly, by their own type and by each interface of this file.</summary>
    public static void AddMarked(this IServiceCollection services, Assembly assembly)
    {
        foreach (var type in assembly.GetTypes().Where(type => type.IsDefined(typeof(ServiceAttribute), false)))
        {
            services.AddSingleton(type);
            foreach (var contract in type.GetInterfaces().Where(contract => contract.Assembly == typeof(Services).Assembly))
                services.AddSingleton(contract, made => made.GetRequiredService(type));
        }
    }

    public sealed class Later<T>(IServiceProvider services) : Lazy<T>(services.GetRequiredService<T>)
        where T : notnull;
}
