/*
 * Tests ContentStore on a temporary folder that is built anew for each test and deleted
 * afterwards. The sample files contain their own relative paths, so the text read back tells which
 * file a key has found. Log entries are collected in _log to count complaints. The last two tests
 * cover Load, whose requests run in the background and finish in the order asked.
 */
using System.Globalization;

namespace Engine.Tests;

public sealed class ContentTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("velmora-test").FullName;
    private readonly AppHost _host = new();
    private readonly List<string> _log = [];

    public ContentTests()
    {
        foreach (
            var file in new[]
            {
                "sprites/fruits/pear.svg",
                "sprites/fruits/apple.svg",
                "sprites/toys/apple.svg",
                "sprites/toys/apples.svg",
                "sounds/ping.ogg",
                "settings/app.json",
            }
        )
        {
            Directory.CreateDirectory(Path.GetDirectoryName(Path.Combine(_folder, file))!);
            File.WriteAllText(Path.Combine(_folder, file), file);
        }
        Directory.CreateDirectory(Path.Combine(_folder, "labels"));
        File.WriteAllText(Path.Combine(_folder, "labels/MG_Image.txt"), "toys/apple\nfruits/*\n");
        Log.Received += Keep;
    }

    public void Dispose()
    {
        // The event is static, so without this it would keep calling finished test instances.
        Log.Received -= Keep;
        _host.Dispose();
        Directory.Delete(_folder, true);
    }

    private void Keep(LogEntry entry) => _log.Add(entry.Text);

    [Fact]
    public void Files_are_found_by_key_and_never_by_path()
    {
        var content = new ContentStore(_folder);
        Assert.Equal("sprites/fruits/pear.svg", File.ReadAllText(content.Sprite("pear")!.Path));
        // The short and the longer key must lead to the same object, not just to equal ones.
        Assert.Same(content.Sprite("pear"), content.Sprite("fruits/pear"));
        Assert.Equal("settings/app.json", content.Text("settings/app"));
        // The label's lines keep their order, and the wildcard's matches are sorted: apple comes
        // before pear, although pear was written first.
        Assert.Equal(["toys/apple", "fruits/apple", "fruits/pear"], content.Under("MG_Image"));
        Assert.True(content.Has("ping"));
        Assert.Empty(_log);

        foreach (var _ in Enumerable.Range(0, 3))
        {
            Assert.Null(content.Sprite("apple")); // two files have this name
            Assert.Null(content.Text("../settings/app"));
            Assert.Null(content.Text(Path.Combine(_folder, "settings/app.json")));
        }
        // Nine failed requests for three different keys leave three entries, so a repeated failure
        // is not logged again.
        Assert.Equal(3, _log.Count);
    }

    /// <summary>
    /// Thai sorting ignores punctuation, so a wrong comparison would treat each key as a folder and list cards twice.
    /// </summary>
    [Fact]
    public void A_label_gives_the_same_keys_in_every_language()
    {
        CultureInfo.CurrentCulture = new("th-TH");
        Assert.Equal(["toys/apple", "fruits/apple", "fruits/pear"], new ContentStore(_folder).Under("MG_Image"));
    }

    /// <summary>A player's level may request thousands of things, and the next game has to wait for them.</summary>
    [Fact]
    public void Requests_complete_without_frames()
    {
        // The host is never stepped here, so a queue that advanced only with frames would time
        // out.
        var content = new ContentStore(_folder);
        var last = Enumerable.Range(0, 2000).Select(i => content.Load(() => $"{i}")).Last();
        Assert.True(SpinWait.SpinUntil(() => last.IsCompleted, TimeSpan.FromSeconds(20)));
    }

    [Fact]
    public void Requests_complete_in_the_order_asked()
    {
        var content = new ContentStore(_folder);
        using var gate = new ManualResetEventSlim();
        var order = new List<string>();
        var all = Task.WhenAll(
            Ask(
                "slow",
                () =>
                {
                    gate.Wait();
                    return "slow";
                }
            ),
            Ask("broken", () => throw new IOException("as planned")),
            Ask("fast", () => "fast")
        );
        _host.Step(5);
        // "fast" has nothing to wait for, yet it must not overtake the blocked first request.
        Assert.Empty(order);
        gate.Set();
        Assert.True(_host.StepWhileWaiting(() => all.IsCompleted));
        Assert.Equal(["slow=slow", "broken=", "fast=fast"], order);

        // A load that throws yields null instead of an exception, which makes the entry "broken=".
        async Task Ask(string name, Func<string?> load) => order.Add(name + "=" + await content.Load(load));
    }
}
