namespace Velmora;

public sealed class ftueStepSignal
{
    public string name = "";
    public int step;
}

public sealed class LocalPlayerAttemptedGuestLoginSignal;

public sealed class ViewedWelcomePageSignal
{
    public int index;
}

public sealed class LocalPlayerStartedTutorialSignal;

public sealed class LocalPlayerDismissedTutorialSignal
{
    public GameRound round = null!;
}

public sealed class LocalPlayerCompletedTutorialSignal
{
    public GameRound round = null!;
}

public sealed class LocalUserTryGameSignal
{
    public MinigameDetails minigame = null!;
}

public sealed class LocalUserSignUpWithGameSignal
{
    public MinigameDetails minigame = null!;
}

public sealed class ViewedMiniGamePopupSignal
{
    public MinigameDetails minigame = null!;
}

public sealed class ViewedSagaLevelSummarySignal;
