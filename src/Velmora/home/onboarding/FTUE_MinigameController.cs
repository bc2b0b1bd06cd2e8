namespace Velmora;

/// <summary>Hides buttons that cost something during the first rounds.</summary>
public sealed class FTUE_MinigameController : BaseConditionalOverlay
{
    private const int ExperiencedRounds = 3;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    public override bool shouldShow => _localUser.basicMinigameStats.allTime.roundCount < ExperiencedRounds;

    /// <param name="hidden">The buttons to hide.</param>
    public static void On(Node host, Node hidden) =>
        new Node(nameof(FTUE_MinigameController), host) { On = false }
            .Add<FTUE_MinigameController>()
            ._hideElements.Add(hidden);
}
