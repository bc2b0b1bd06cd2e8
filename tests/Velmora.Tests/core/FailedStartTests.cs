namespace Velmora.Tests;

public class FailedStartTests : TestApp
{
    [Fact]
    public void A_game_that_cannot_be_built_says_so_and_can_be_tried_again()
    {
        var tries = 0;
        LoaderScene.ShowFailure(new InvalidOperationException("outside", new IOException("The disk is gone")), () => tries++);
        Host.StepFor(2);
        Assert.Contains(App.Scenes.All<Label>(), label => label.Text.Contains("The disk is gone"));
        Host.Tap(App.Scenes.All<Slab>().Single().Node);
        Host.StepFor(1);
        Assert.Equal(1, tries);
    }
}
