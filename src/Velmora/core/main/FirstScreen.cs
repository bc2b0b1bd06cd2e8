namespace Velmora;

/// <summary>What decides the screen that a player sees first.</summary>
public sealed record PlayerAtStart
{
    /// <summary>The present terms are accepted, on the account or just now.</summary>
    public bool TermsAccepted { get; init; }
    public int Level { get; init; }

    /// <summary>Rounds played since the account was made.</summary>
    public int Rounds { get; init; }
    public bool HasName { get; init; }
    public bool LoggedOut { get; init; }
    public bool HasPhoto { get; init; }

    /// <summary>The name is still the one that everybody begins with.</summary>
    public bool IsGuest { get; init; }

    /// <summary>A link to a game opened the app.</summary>
    public bool LinkedGame { get; init; }

    /// <summary>In the duel with one of the bots it is the player's turn to choose the game.</summary>
    public bool BotWaitsForChoice { get; init; }

    /// <summary>The player takes part in the trial of the games as home screen.</summary>
    public bool GamesAreHome { get; init; }
}

public enum FirstScreen
{
    Welcome,
    Terms,
    LinkedGame,
    StockGames,
    SignUp,
    Name,
    Photo,
    Duels,
    BotDuel,
    Games,
}

public static class FirstScreens
{
    /// <summary>The first rule that fits wins.</summary>
    public static FirstScreen Choose(PlayerAtStart player) =>
        player switch
        {
            { TermsAccepted: false, Level: < 2 } => FirstScreen.Welcome,
            { TermsAccepted: false } => FirstScreen.Terms,
            { LoggedOut: true } => FirstScreen.SignUp,
            { Rounds: < 1, LinkedGame: true } => FirstScreen.LinkedGame,
            { Rounds: < 1 } => FirstScreen.StockGames,
            { HasName: false } => FirstScreen.SignUp,
            { Rounds: 1, HasPhoto: false, IsGuest: true } => FirstScreen.Name,
            { Rounds: 1, HasPhoto: false } => FirstScreen.Photo,
            { Rounds: 1 } => FirstScreen.Duels,
            { Rounds: 2, BotWaitsForChoice: true } => FirstScreen.BotDuel,
            { LinkedGame: true } => FirstScreen.LinkedGame,
            { GamesAreHome: true } => FirstScreen.Games,
            _ => FirstScreen.Duels,
        };
}
