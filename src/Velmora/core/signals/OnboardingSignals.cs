/*
 * Signals about a new player's way through the app, from the welcome pages and guest login to the
 * tutorial and the first games. Those without fields report only that something happened; for the
 * others, the sender fills the fields first, as rounds and minigames start as null.
 */
namespace Velmora;

[Signal]
public sealed class ftueStepSignal
{
    public string name = "";
    public int step;
}

[Signal]
public sealed class LocalPlayerAttemptedGuestLoginSignal;

[Signal]
public sealed class ViewedWelcomePageSignal
{
    public int index;
}

[Signal]
public sealed class LocalPlayerStartedTutorialSignal;

[Signal]
public sealed class LocalPlayerDismissedTutorialSignal
{
    public GameRound round = null!;
}

[Signal]
public sealed class LocalPlayerCompletedTutorialSignal
{
    public GameRound round = null!;
}

[Signal]
public sealed class LocalUserTryGameSignal
{
    public MinigameDetails minigame = null!;
}

[Signal]
public sealed class LocalUserSignUpWithGameSignal
{
    public MinigameDetails minigame = null!;
}

[Signal]
public sealed class ViewedMiniGamePopupSignal
{
    public MinigameDetails minigame = null!;
}

[Signal]
public sealed class ViewedSagaLevelSummarySignal;
