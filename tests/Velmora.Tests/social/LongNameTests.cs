/*
 * Puts a name of thirty W letters on the local player and on an opponent called amara, then opens
 * screen after screen and measures the laid-out text. Bind supplies the prepared server replies,
 * and the test walks from the home page through the profile card and the comments to the full
 * profile. HasRoom does the measuring: it waits for the name to appear on a page and then compares
 * the labels around it with their boxes.
 */
using System.Numerics;

namespace Velmora.Tests;

/// <summary>Screens with a player whose name has the maximum length and width.</summary>
public sealed class LongNameTests : StageTests
{
    private static readonly string Long = new('W', 30);

    protected override void Bind(Bindings bindings)
    {
        bindings.Instance(Substitute.For<IIQXPManager>().Ready());
        Player.Ready().iq = 9;
        Player.shortenedName.Returns(Long);
        Server.Answer = _ => "{}";
        var amara = new
        {
            id = "amara",
            displayName = Long,
            country = "gh",
        };
        // The same object answers both the match request and the profile request, so the opponent
        // carries the long name whichever reply is read.
        Server.On<LogEventRequest_RequestPVPMatches>(Reply.With(new { matches = new[] { "amara" }, players = new[] { amara } }));
        Server.On<LogEventRequest_PlayerProfiles>(Reply.With(new { profiles = new[] { amara } }));
        Server.On<LogEventRequest_MinigameRequest>(
            Reply.With(new { comments = new[] { new { senderId = "amara", content = """{"message":"Hello"}""" } } })
        );
    }

    [Fact]
    public void The_longest_name_fits_on_all_screens()
    {
        // The card looked up below depends on the loaded matches, so the page is opened only after
        // loading has finished.
        Assert.True(Host.StepWhileWaiting(() => Main.Get<PingPongManager>().initComplete));
        var home = Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false).Node;
        // The card is checked by itself first, because the wait in HasRoom ends as soon as one
        // label of the given page shows the name.
        HasRoom(home.FindChild<SuggestedMatchCarouselCard>(true)!.Node);
        HasRoom(home);
        Screens.ShowProfileCard(Main.Get<PlayerManager>().Get("amara")!);
        HasRoom(Screens.CurrentPopup!.Node);
        var comments = Screens.OpenPopup<GameCommentsToastPopup>();
        comments.Setup("reflex", null);
        HasRoom(comments.Node);
        comments.Close();

        var profile = Screens.SetRootPanelGeneric<FullPlayerProfilePanel>(animate: false);
        profile.Player = Player;
        HasRoom(profile.Node);
        Host.Tap(profile.Node.FindChild<PlayerCountry>(true)!.Node);
        Assert.StartsWith("You can only change country flag", Alert);
        Screens.CurrentPopup!.Close();
        // The closed alert gets a second to go before the next tap aims at the page beneath it.
        Host.StepFor(1);
        Host.Tap(profile.Node.FindChild<PlayerEditDisplayNameWidget>(true)!.Node.Find("Line/Edit")!);
        Host.StepFor(0.2);
        Assert.True(profile.Node.FindChild<InputField>(true)!.HasFocus);
    }

    // Names and the parts beside them must stay inside their own nodes, and those inside their parents.
    private void HasRoom(Node page)
    {
        Assert.True(Host.StepWhileWaiting(() => Names().Any(), 20), string.Join("|", page.Texts()));
        Host.StepFor(1);
        foreach (
            var label in Names()
                .SelectMany(name => name.Node.Parent!.FindChildren<Label>())
                .Where(label => label.Node.OnInTree && label.Text.Length > 0)
        )
        {
            var words = label.Strips(0, label.CharCount).ToList();
            var (own, around) = (label.Node.Box, label.Node.Parent!.Box);
            // Strips are measured from the label's own corner. With a width of 100, text may reach
            // from just above -1 to just below 101; vertically the tolerance is three units.
            Assert.True(words.Min(word => word.Left) > -1 && words.Max(word => word.Right) < own.Size.X + 1, label.Text);
            Assert.True(words.Min(word => word.Top) > -3 && words.Max(word => word.Bottom) < own.Size.Y + 3, label.Text);
            // Only the horizontal extent is compared with the parent, so a label may be taller
            // than its parent.
            Assert.True(own.Corners.Min(At) > around.Corners.Min(At) - 1 && own.Corners.Max(At) < around.Corners.Max(At) + 1, label.Text);
        }

        // The query runs afresh on each call, so the wait above notices labels that are filled
        // later.
        IEnumerable<Label> Names() => page.FindChildren<Label>().Where(label => label.Node.OnInTree && label.Text.Contains(Long));

        static float At(Vector2 corner) => corner.X;
    }
}
