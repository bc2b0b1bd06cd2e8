namespace Engine.Tests;

public sealed class DeviceTests
{
    [Theory]
    [InlineData("https://host/a b?x=1", "https://host/a%20b?x=1")]
    [InlineData("velmora://game/1", "velmora://game/1")]
    [InlineData("file:///etc/passwd", null)]
    [InlineData("--version", null)]
    [InlineData("javascript:alert(1)", null)]
    public void Only_link_schemes_reach_the_system(string address, string? opened)
    {
        string? seen = null;
        var links = new Links("velmora", text => { seen = text; return true; });
        Assert.Equal(opened != null, links.Open(address));
        Assert.Equal(opened, seen);
    }

    [Fact]
    public void Mail_fields_cannot_add_others()
    {
        var seen = "";
        new Links(open: text => { seen = text; return true; }).Mail("help@host", "Hi & bye?", "1\n&cc=x");
        Assert.Equal("mailto:help@host?subject=Hi%20%26%20bye%3F&body=1%0A%26cc%3Dx", seen);
    }

    [Fact]
    public async Task Remote_settings_fall_back_to_the_last_ones_seen()
    {
        var cache = Path.Combine(Directory.CreateTempSubdirectory("velmora-test").FullName, "settings");
        var text = (string?)null;
        RemoteSettings Start() => new(() => Task.FromResult(text), cache);

        var first = Start();
        await first.Fetch();
        Assert.Equal((SettingsOrigin.Default, "{}"), (first.Origin, first.GetJson("state")));

        text = """{"state":{"open":true},"note":"{\"a\":1}"}""";
        var second = Start();
        await second.Fetch();
        Assert.Equal((SettingsOrigin.Fresh, """{"open":true}""", """{"a":1}"""), (second.Origin, second.GetJson("state"), second.GetJson("note")));

        text = "<html>";
        var third = Start();
        await third.Fetch();
        Assert.Equal((SettingsOrigin.Cached, """{"open":true}"""), (third.Origin, third.GetJson("state")));
        Directory.Delete(Path.GetDirectoryName(cache)!, true);
    }
}
