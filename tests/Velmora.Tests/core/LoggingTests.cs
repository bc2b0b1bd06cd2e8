/*
 * Checks what Logging puts into its buffer files. A test creates a Logging on the test's folders,
 * logs through it and reads the file back as one JSON object per line. Screenshots go to a fake
 * upload host that keeps the received forms. The entry count lives in the preferences, which the
 * tests both read and change to reach limits quickly.
 */
using Newtonsoft.Json.Linq;

namespace Velmora.Tests;

public class LoggingTests : TestApp
{
    private readonly List<string> _uploads = [];
    private readonly WebClient _web;

    public LoggingTests() => _web = new WebClient(new UploadHost(_uploads));

    /// <summary>
    /// Reads the stored number of buffered entries, not of uploads. The screenshot test waits on
    /// it, because such an entry is written after a delay.
    /// </summary>
    private static int Sent => VelmoraPrefs.Store.GetInt("log_bufferedCount");

    private sealed class UploadHost(List<string> uploads) : HttpMessageHandler
    {
        protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
        {
            var form = await request.Content!.ReadAsStringAsync(cancellationToken);
            // Uploads may arrive on different threads, and List does not allow concurrent writes.
            lock (uploads)
                uploads.Add(form);
            // The reply is the picture's address, which the log entry then carries as its
            // ScreenShot.
            return new() { Content = new StringContent($"https://pictures/{uploads.Count}") };
        }
    }

    /// <summary>
    /// The first line of a buffer file is not an entry and would disturb the checks, so it is
    /// skipped.
    /// </summary>
    private List<JObject> Entries(string file = "buffer1.log") =>
        [.. File.ReadAllLines(Path.Combine(Folders.Persistent, file)).Skip(1).Select(JObject.Parse)];

    [Fact]
    public void Each_log_entry_is_a_line_of_JSON()
    {
        using var logging = new Logging(Folders, _web);
        logging.Log("AUTH", "hello", new { a = 1 });
        // Set after the first entry on purpose: that one has no Player_Id, as the exact list of
        // names below shows, and the next one has it.
        Prefs.Set("LoggedInUserID", "me");
        logging.LogFormat("AUTH", "{0} and {1}", 1, "two");
        logging.LogInt("AUTH", "count", 5000);
        logging.Assert(true, "fine");
        logging.Assert(false, "broken");
        Log.Warn("not kept");

        var entries = Entries();
        // Six calls leave four entries: a passed assertion and the warning through Log write
        // nothing.
        Assert.Equal(4, entries.Count);
        Assert.Equal(
            ["LEVEL", "Category", "timestamp", "client", "Message", "Stack_Trace", "hello_context"],
            entries[0].Properties().Select(p => p.Name)
        );
        // The context is stored under a name built from the message, here "hello_context".
        Assert.Equal(1, (int)entries[0]["hello_context"]!["a"]!);
        Assert.Equal(("1 and two", "me"), ((string)entries[1]["Message"]!, (string)entries[1]["Player_Id"]!));
        Assert.Equal("5000", (string)entries[2]["IntValue"]!);
        Assert.Equal(("Error", "Assertion failed: broken"), ((string)entries[3]["LEVEL"]!, (string)entries[3]["Message"]!));
    }

    [Fact]
    public void Secrets_are_never_written_to_the_log_file()
    {
        using var logging = new Logging(Folders, _web);
        // Covers two ways for a secret to get in: as a property of the context object, and as JSON
        // inside a message text.
        logging.Log("AUTH", "sign-in", new { password = "hunter2", authToken = "tok123" });
        Log.Error("""reply {"refreshToken":"tok456"}""");
        var text = File.ReadAllText(Path.Combine(Folders.Persistent, "buffer1.log"));
        Assert.Contains("sign-in", text);
        foreach (var secret in new[] { "hunter2", "tok123", "tok456" })
            Assert.DoesNotContain(secret, text);
    }

    [Fact]
    public void A_full_log_file_is_replaced_by_a_flush_or_the_next_start()
    {
        using (var logging = new Logging(Folders, _web))
        {
            // Puts the count just below the limit. The next entry is still kept as the 999th; the
            // one after it is replaced by the overflow notice and lost.
            Prefs.Set("log_bufferedCount", 998);
            logging.Log("A", "999th");
            logging.Log("A", "lost");
            Assert.Equal(["999th", "Log buffer overflow, ignoring logs until next flush"], Entries().Select(e => (string)e["Message"]!));
        }
        // The first Logging is disposed by now. A new one changes to the other buffer file and
        // removes the full one.
        using (var logging = new Logging(Folders, _web))
        {
            logging.Log("A", "new run");
            Assert.Equal("new run", (string)Assert.Single(Entries("buffer2.log"))["Message"]!);
            Assert.False(File.Exists(Path.Combine(Folders.Persistent, "buffer1.log")));
        }
    }

    [Fact]
    public void Logging_continues_after_the_preferences_are_cleared()
    {
        using var logging = new Logging(Folders, _web);
        // Also wipes the logger's own stored state while it is running; the next entry must still
        // land in the first buffer.
        Prefs.DeleteAll();
        logging.Log("A", "after");
        Assert.Single(Entries());
    }

    [Fact]
    public void Only_the_first_of_many_entries_gets_a_screenshot()
    {
        using var logging = new Logging(Folders, _web);
        // Five entries within half a second give one screenshot. The other four are dropped
        // altogether, not written without a picture, as the final list of messages shows.
        for (var i = 0; i < 5; i++)
        {
            logging.LogWithScreen("A", "entry " + i, null, LogType.Log);
            Host.StepFor(0.1);
        }
        Assert.True(Host.StepWhileWaiting(() => Sent == 1));
        // After eleven seconds a screenshot is allowed again.
        Host.StepFor(11);
        logging.LogWithScreen("A", "later", null, LogType.Log);
        Assert.True(Host.StepWhileWaiting(() => Sent == 2));
        Assert.Equal(2, _uploads.Count);
        Assert.Contains("PNG", _uploads[0]);
        Assert.Equal(["entry 0", "later"], Entries().Select(e => (string)e["Message"]!));
        Assert.StartsWith("https://pictures/", (string)Entries()[0]["ScreenShot"]!);
    }
}
