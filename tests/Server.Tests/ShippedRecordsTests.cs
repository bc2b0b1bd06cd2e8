/*
 * Tests how ShippedRecords builds one record from games.json and the files in the folder games.
 * The constructor writes a valid set to a temporary folder; a test then changes files and calls
 * Read, which loads the folder afresh and gives the version and the keys in list order. Reported
 * problems gather in _problems.
 */
using System.Text.Json.Nodes;
using Velmora;

namespace Server.Tests;

public sealed class ShippedRecordsTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("velmora-records-").FullName;
    private readonly List<string> _problems = [];

    public ShippedRecordsTests()
    {
        // "maze" has an order and "tower" has none, so the list is "maze tower": numbered entries
        // come first.
        Write("games.json", """{ "list": [] }""");
        Write("games/tower.json", """{ "key": "tower" }""");
        Write("games/maze.json", """{ "key": "maze", "order": 2 }""");
    }

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    private void Write(string file, string text)
    {
        var path = Path.Combine(_folder, file);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllText(path, text);
    }

    private (int Version, string Keys) Read()
    {
        var (version, text) = new ShippedRecords(_folder, _problems.Add).Read("games")!.Value;
        var record = JsonNode.Parse(text)!;
        // The version is also written into the record, as a string.
        Assert.Equal(version.ToString(), (string)record["version"]!);
        return (version, string.Join(' ', record["list"]!.AsArray().Select(entry => (string)entry!["key"]!)));
    }

    [Fact]
    public void A_new_file_is_a_new_entry_and_a_new_version()
    {
        var before = Read();
        Assert.Equal("maze tower", before.Keys);

        // One file may hold several entries. By order, beech (1) comes before maze (2), and oak
        // and tower follow without one.
        Write("games/acorns.json", """[{ "key": "oak" }, { "key": "beech", "order": 1 }]""");
        var after = Read();
        Assert.Equal("beech maze oak tower", after.Keys);
        Assert.NotEqual(before.Version, after.Version);

        File.Delete(Path.Combine(_folder, "games/acorns.json"));
        // Only line breaks and spaces differ from the first maze.json, so the version must return
        // to its old value.
        Write("games/maze.json", "{\r\n  \"key\":\"maze\",\r\n  \"order\":2\r\n}\r\n");
        Assert.Equal(before, Read());
        Assert.Empty(_problems);
    }

    /// <summary>
    /// In turn: empty, cut off, a repeated property, no key, a key that maze.json already has, and
    /// neither an object nor a list.
    /// </summary>
    [Theory]
    [InlineData("")]
    [InlineData("{ \"key\": \"broken\"")]
    [InlineData("{ \"key\": \"broken\", \"key\": \"twice\" }")]
    [InlineData("{ \"title\": \"No key\" }")]
    [InlineData("{ \"key\": \"maze\" }")]
    [InlineData("7")]
    public void A_broken_file_is_reported_and_the_others_are_loaded(string text)
    {
        Write("games/old.json", text);
        Assert.Equal("maze tower", Read().Keys);
        Assert.Contains("old.json", Assert.Single(_problems));
    }

    [Fact]
    public void A_copied_file_with_the_same_key_does_not_replace_the_original()
    {
        // If the copy won, its order 1 would put tower before maze. Its name sorts before
        // tower.json, so being read first must not decide.
        Write("games/copy.json", """{ "key": "tower", "order": 1 }""");
        Assert.Equal("maze tower", Read().Keys);
        Assert.Contains("copy.json", Assert.Single(_problems));
    }
}
