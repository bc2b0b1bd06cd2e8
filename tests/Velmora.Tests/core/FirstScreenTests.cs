/*
 * Checks the choice of the first screen as a table. Each row pairs a player's state at the start
 * with the screen expected for it, and the theory passes the state to FirstScreens.Choose and
 * compares. Most of the rows change a few facts of one well-known player, so that the row shows
 * what tips the decision.
 */
namespace Velmora.Tests;

public class FirstScreenTests : TestApp
{
    /// <summary>
    /// Baseline for the rows built with "with", which copies the record and leaves this shared one
    /// unchanged.
    /// </summary>
    private static readonly PlayerAtStart Known = new()
    {
        TermsAccepted = true,
        Level = 5,
        Rounds = 3,
        HasName = true,
        HasPhoto = true,
    };

    /// <summary>
    /// Rows with several facts set fix which one wins: a logged-out player with a linked game still
    /// gets SignUp, and at two rounds a waiting bot beats the linked game.
    /// </summary>
    public static TheoryData<PlayerAtStart, FirstScreen> Players =>
        new()
        {
            {
                new() { Level = 1 },
                FirstScreen.Welcome
            },
            { Known with { TermsAccepted = false }, FirstScreen.Terms },
            {
                new() { TermsAccepted = true, Level = 1 },
                FirstScreen.StockGames
            },
            {
                new()
                {
                    // Differs from the row before by LinkedGame alone, which turns StockGames into
                    // LinkedGame.
                    TermsAccepted = true,
                    Level = 1,
                    LinkedGame = true,
                },
                FirstScreen.LinkedGame
            },
            { Known with { HasName = false }, FirstScreen.SignUp },
            { Known with { LoggedOut = true, LinkedGame = true }, FirstScreen.SignUp },
            { Known with { LoggedOut = true, Rounds = 0 }, FirstScreen.SignUp },
            { Known with { Rounds = 1, HasPhoto = false }, FirstScreen.Photo },
            { Known with { Rounds = 1, HasPhoto = false, IsGuest = true }, FirstScreen.Name },
            { Known with { Rounds = 1, LinkedGame = true }, FirstScreen.Duels },
            { Known with { Rounds = 2, BotWaitsForChoice = true, LinkedGame = true }, FirstScreen.BotDuel },
            { Known with { Rounds = 2, LinkedGame = true }, FirstScreen.LinkedGame },
            { Known with { GamesAreHome = true }, FirstScreen.Games },
            { Known with { BotWaitsForChoice = true }, FirstScreen.Duels },
        };

    /// <summary>
    /// The rows are read when the theory runs and not listed one by one during test discovery.
    /// </summary>
    [Theory, MemberData(nameof(Players), DisableDiscoveryEnumeration = true)]
    public void Each_player_sees_the_right_first_screen(PlayerAtStart player, FirstScreen screen) =>
        Assert.Equal(screen, FirstScreens.Choose(player));
}
