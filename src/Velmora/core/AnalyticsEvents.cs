/*
 * Holds tournament event names as constants, written as paths split by colons; an assembly that
 * uses one keeps the old text until it is rebuilt, because the compiler copies const values into
 * their users.
 */
namespace Velmora;

/// <summary>Names of tournament events.</summary>
public static class AnalyticsEvents
{
    public const string PlayerStartedTournament = "Tournament:StartEntry";
    public const string PlayerCompletedTournamentRound = "Tournament:Tournament:RoundCompleted";
    public const string PlayerSubmittedTournamentEntry = "Tournament:SubmitEntry";
    public const string PlayerCanceledTournamentEntry = "Tournament:CancelEntry";
    public const string PlayerAttemptedToReplayTournamentEntry = "Tournament:AttemptReplayEntry";
    public const string PlayerReplayedTournamentEntry = "Tournament:ReplayEntry";
    public const string PlayerClaimedTournamentReward = "Tournament:ClaimReward";
}
