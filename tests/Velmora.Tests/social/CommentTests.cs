/*
 * Tests the comments popup of a game: loading pages, posting, retrying and displaying. One handler
 * plays the server for the comment requests, and tests steer it through _posted and _lineIsDown,
 * which it reads anew at each request. The game "counting" has no comments, while other games have
 * 25 on two pages. A test normally calls Open, writes with Say, steps time and then compares the
 * list data or the visible labels.
 */
namespace Velmora.Tests;

public sealed class CommentTests : StageTests
{
    private readonly GameCommentsToastPopup _popup;
    private Reply _posted = Reply.With(new { });
    private bool _lineIsDown;

    public CommentTests()
    {
        // The order of the arms matters. A broken line must win over everything else, and the
        // narrower "GetComments" cases must come before the general one, or the second page would
        // never be served.
        Server.On<LogEventRequest_MinigameRequest>(request =>
            (string)request.JSONData["action"]! switch
            {
                _ when _lineIsDown => Reply.Lost,
                "PostComment" => _posted,
                "GetComments" when request.JSONString.Contains("counting") => Reply.With(
                    new { comments = Array.Empty<object>(), cursor = "" }
                ),
                "GetComments" when request.JSONString.Contains("second") => Page("", 21, 25),
                "GetComments" => Page("second", 1, 20),
                _ => Reply.With(new { details = new { commentCount = 25 + Posts.Count() } }),
            }
        );
        _popup = Screens.OpenPopup<GameCommentsToastPopup>();
    }

    protected override void Bind(Bindings bindings) => Player.Ready().iq = 9;

    /// <summary>
    /// Both bounds are included. The content is itself written as JSON inside the reply, so the
    /// client has to parse it separately. An empty cursor goes with the last page.
    /// </summary>
    private static Reply Page(string cursor, int from, int to) =>
        Reply.With(
            new
            {
                cursor,
                comments = Enumerable
                    .Range(from, to - from + 1)
                    .Select(i => new
                    {
                        senderId = "amara",
                        createTime = App.Clock.UtcNow.ToUnixTimeSeconds(),
                        content = Json.Write(new { message = $"comment {i}" }),
                    }),
            }
        );

    /// <summary>
    /// Evaluated anew at each use. The handler adds its count to 25, so the comment counter
    /// includes each post received so far, even a refused one.
    /// </summary>
    private IEnumerable<LogEventRequest_MinigameRequest> Posts =>
        Server.All<LogEventRequest_MinigameRequest>().Where(request => request.Action == "PostComment");

    private CommentsList List => _popup.Node.FindChild<CommentsList>(true)!;
    private IEnumerable<string> Said => List.Data!.Select(comment => comment.content.message);

    /// <summary>
    /// Takes no time step after the tap, so a check directly after Say sees what the client does
    /// before any reply.
    /// </summary>
    private void Say(string text)
    {
        var field = _popup.Node.FindChild<InputField>(true)!;
        field.Text = text;
        Host.Tap(_popup.Node.FindChildren<RaisedButton>().Single(slab => slab.Sign?.Kind == Material.Icons.MaterialIconKind.Send).Node);
    }

    private IEnumerable<string> Shown => _popup.Node.FindChildren<Label>().Where(label => label.Node.OnInTree).Select(label => label.Text);

    /// <summary>
    /// Steps only half a second. With a Server.Delay of 1 the comments are still on their way when
    /// this returns.
    /// </summary>
    private void Open(string game)
    {
        _popup.Setup(game, null);
        Host.StepFor(0.5);
    }

    [Fact]
    public void Older_comments_load_without_repeats()
    {
        Open("reflex");
        // There are only two pages, so at least the last pass reaches the end with nothing older
        // to load. It must not fetch a page again.
        for (var i = 0; i < 3; i++)
        {
            List.ScrollRect!.Offset = List.ScrollRect.Range;
            Host.StepFor(0.5);
        }
        Assert.Equal(Enumerable.Range(1, 25).Select(i => $"comment {i}"), Said);
    }

    [Fact]
    public void An_emoji_shakes_at_every_tap_until_its_row_is_gone()
    {
        Open("counting");
        Say("::4");
        Host.StepFor(0.5);
        var emoji = _popup.Node.FindChild<EmojiButton>()!;
        var picture = emoji.EmojiImage.Node;
        for (var tap = 1; tap <= 3; tap++)
        {
            Host.Tap(emoji.Node);
            Assert.True(Tweens.Any(picture), $"Tap {tap} has no effect");
            Host.StepFor(0.4);
        }
        // Emptying the list removes the row. A tween left on its picture would go on working on
        // something no longer shown.
        List.Init([]);
        Assert.False(Tweens.Any(picture));
    }

    /// <summary>Ten comments of maximum length would fill ten screens.</summary>
    [Fact]
    public void A_long_comment_is_shortened_until_tapped()
    {
        Open("reflex");
        Say(string.Join("\n", Enumerable.Range(1, 10).Select(i => $"line {i}")));
        Host.StepFor(1);
        var comment = List.Data![0];
        // Read anew at each call, because the tap changes the layout height of the same comment.
        float Height() => List.GetLayoutElementForData(comment)!.minHeight;
        var folded = Height();
        Assert.InRange(folded, 110, 260);
        Host.Tap(_popup.Node.FindChildren<Label>().First(label => label.Text == "Read more" && label.Node.OnInTree).Node);
        Host.StepFor(0.2);
        Assert.True(Height() > folded * 1.5f);
        Assert.DoesNotContain("Read more", Shown);
    }

    [Fact]
    public void A_new_comment_is_shown_at_once_and_returns_to_the_input_field_when_refused()
    {
        Open("reflex");
        Server.Delay = 1;
        Say("  Hello <b>all</b> ");
        // No time has passed since the tap, so the comment comes from the client itself. Outer
        // spaces are gone, but the tags stay as typed.
        Assert.Equal("Hello <b>all</b>", Said.First());
        Host.StepFor(1.5);
        Assert.Equal("Hello <b>all</b>", Said.First());

        // A refused comment leaves the list again, and its text returns to the field so that it
        // need not be retyped.
        _posted = Reply.Refused();
        Say("Too much");
        Host.StepFor(1.5);
        Assert.DoesNotContain("Too much", Said);
        Assert.Equal("Too much", _popup.Node.FindChild<InputField>(true)!.Text);
        Assert.StartsWith("Request Error", Alert);
    }

    [Fact]
    public void A_new_comment_is_counted_once_when_the_counters_reload()
    {
        var games = Main.Get<MiniGameManager>();
        _ = games.GetMinigameDynamicDetails("reflex");
        Open("reflex");
        // Lets the counters loaded above grow old, so that the next call has to ask the server
        // again.
        Host.StepFor(150);
        Say("Hello");
        Host.StepFor(1);
        var counters = games.GetMinigameDynamicDetails("reflex");
        Assert.Equal(26, games.GetCachedDynamicDetails("reflex")!.commentCount);
        Assert.True(Host.StepWhileWaiting(() => counters.IsCompleted));
        // The server already includes the new comment: 25 + 1 = 26. Adding the local one again
        // after the reload would give 27.
        Assert.Equal(26, counters.Result!.commentCount);
    }

    [Fact]
    public void A_retried_comment_keeps_its_id()
    {
        Open("reflex");
        _posted = Reply.Lost;
        Say("Hello");
        Host.StepFor(3);
        Assert.Equal("Hello", _popup.Node.FindChild<InputField>(true)!.Text);
        _posted = "{}";
        Host.StepFor(5);
        for (var i = 0; i < 2; i++)
        {
            Say("Hello");
            Host.StepFor(1);
        }
        var ids = Posts.Select(request => request.Params!.GetString("commentId")).ToArray();
        // Two of the five requests come from the loop, so the first Say made three attempts by
        // itself. The fourth request repeats the failed text and keeps its id, which lets a server
        // recognise it. The fifth follows a success, so the same text is now a new comment with a
        // new id.
        Assert.Equal(5, ids.Length);
        Assert.Single(ids[..4].Distinct());
        Assert.NotEqual(ids[0], ids[4]);
    }

    [Fact]
    public void Late_comments_are_not_shown_for_another_game()
    {
        Server.Delay = 1;
        Open("reflex");
        Server.Delay = 0;
        // This empty list arrives first and the comments for "reflex" about half a second later.
        // They must be dropped, or the notice for an empty list would disappear.
        Open("counting");
        Host.StepFor(2);
        Assert.Contains("Nobody has said anything yet", Shown);
    }

    [Fact]
    public void Writing_a_comment_before_the_list_has_loaded_still_loads_it()
    {
        _lineIsDown = true;
        Open("reflex");
        Say("Hello");
        Host.StepFor(2.5);
        Assert.Contains("Try again", Shown);

        _lineIsDown = false;
        Host.StepFor(5);
        // Posting is the only action here; "Try again" is never tapped. The new comment must not
        // make the list look loaded and hide the existing ones.
        Say("Hello");
        Host.StepFor(0.5);
        Assert.Contains("comment 1", Said);
    }

    [Fact]
    public void A_comment_written_while_the_list_loads_reloads_it()
    {
        Server.Delay = 1;
        Open("reflex");
        Say("Hello");
        Host.StepFor(4);
        // The first request was sent before the comment existed, so its reply may lack it. A
        // second one brings the list up to date.
        Assert.Equal(2, Server.All<LogEventRequest_MinigameRequest>().Count(request => request.JSONString.Contains("GetComments")));
    }

    [Fact]
    public void A_comment_of_the_widest_letters_has_a_limited_height()
    {
        Open("reflex");
        Say(new string('\u2031', 500));
        Assert.InRange(List.GetLayoutElementForData(List.Data![0])!.minHeight, 0, 1100);
    }

    /// <summary>
    /// The age is measured from time zero, with five seconds added to the whole days. Weeks are
    /// rounded to the nearest: 10 days are 1.4 weeks and give 1, 11 days are 1.6 and give 2. One
    /// day still counts as "today", and "yesterday" starts at two.
    /// </summary>
    [Theory]
    [InlineData(0, "today")]
    [InlineData(1, "today")]
    [InlineData(2, "yesterday")]
    [InlineData(5, "5 days ago")]
    [InlineData(10, "1 week ago")]
    [InlineData(11, "2 weeks ago")]
    [InlineData(45, "2 months ago")]
    [InlineData(75, "2 months ago")]
    [InlineData(400, "1 year ago")]
    public void The_age_of_a_comment_is_shown_in_words(int days, string words) =>
        Assert.Equal(words, new Comment { createTime = 0 }.Age(days * 86_400_000L + 5_000));
}
