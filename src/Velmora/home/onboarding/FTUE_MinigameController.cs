namespace Velmora;

/// <summary>In the first rounds nothing beside the game invites a tap that would cost something.</summary>
public sealed class FTUE_MinigameController : BaseConditionalOverlay
{
    private const int KnowsTheGames = 3;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    public override bool shouldShow => _localUser.basicMinigameStats.allTime.roundCount < KnowsTheGames;

    /// <param name="hidden">What the player does not need yet.</param>
    public static void On(Node host, Node hidden) =>
        new Node(nameof(FTUE_MinigameController), host) { On = false }
            .Add<FTUE_MinigameController>()
            ._hideElements.Add(hidden);
}
