namespace Velmora;

/// <summary>The facts that decide which screen the player sees first.</summary>
public sealed record PlayerAtStart
{
    /// <summary>The player has accepted the current terms.</summary>
    public bool TermsAccepted { get; init; }
    public int Level { get; init; }

    /// <summary>Rounds played since the account was created.</summary>
    public int Rounds { get; init; }
    public bool HasName { get; init; }
    public bool LoggedOut { get; init; }
    public bool HasPhoto { get; init; }

    /// <summary>The player still has the default name.</summary>
    public bool IsGuest { get; init; }

    /// <summary>The app was opened by a link to a game.</summary>
    public bool LinkedGame { get; init; }

    /// <summary>In the duel with a bot, it is the player's turn to choose the game.</summary>
    public bool BotWaitsForChoice { get; init; }

    /// <summary>The player belongs to the experiment that shows the games on the home screen.</summary>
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
    /// <summary>Returns the screen of the first rule that matches.</summary>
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
