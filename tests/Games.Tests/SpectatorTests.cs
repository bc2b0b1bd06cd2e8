/*
 * Opens each game of the asset list in an app of its own and makes the spectators on its board,
 * hidden ones included, react to a right and then to a wrong answer.
 */
namespace Games.Tests;

public class SpectatorTests
{
    public static TheoryData<string> Games => [.. new MinigameAssetList().Keys];

    [Theory, MemberData(nameof(Games))]
    public void Spectators_have_a_picture_for_right_and_wrong_answers(string game)
    {
        using var app = new AppHost();
        using var stage = new Stage(app, game);
        // A game without spectators passes, because the loop then has nothing to check.
        foreach (var animal in ((Component)stage.Game).Node.FindChildren<Spectator>(inactiveToo: true))
        {
            var face = animal.Node.FindChild<SpritePicture>(inactiveToo: true)!;
            animal.React(isCorrect: true);
            Assert.NotNull(face.Sprite);
            animal.React(isCorrect: false);
            Assert.NotNull(face.Sprite);
        }
    }
}
