namespace Velmora.Tests;

public sealed class NakamaSettingsTests : IDisposable
{
    private readonly string _file = Path.GetTempFileName();

    public void Dispose() => File.Delete(_file);

    private NakamaSettings Load(string text)
    {
        File.WriteAllText(_file, text);
        return NakamaSettings.Load(_file, static _ => null);
    }

    [Theory]
    [InlineData("http", "192.168.1.20", 7350)]
    [InlineData("http", " 192.168.1.20 ", 7350)]
    [InlineData("https", "http://192.168.1.20:7350/", 1)]
    [InlineData("http", "http://192.168.1.20/", 7350)]
    [InlineData("http", "http://192.168.1.20:7350", 80)]
    public void An_address_may_be_copied_from_anywhere(string scheme, string address, int port)
    {
        var server = Load(
            Json.Write(
                new
                {
                    customClientSettings = new
                    {
                        scheme,
                        hostAddress = address,
                        port,
                        serverKey = "key\n",
                    },
                }
            )
        ).customClientSettings;
        Assert.Equal(("http", "192.168.1.20", 7350, "key"), (server.scheme, server.hostAddress, server.port, server.serverKey));
    }

    /// <summary>On a server of its own the game would begin with a new player.</summary>
    [Theory]
    [InlineData("""{ "useCustomClientSettings": true "debugBuild": true }""", true)]
    [InlineData("""{ “useCustomClientSettings”: true }""", true)]
    [InlineData("""{ "useCustomClientSettings": "perhaps" }""", true)]
    [InlineData("""{ "useCustomClientSettings": true }""", false)]
    [InlineData("""{ "customClientSettings": null }""", false)]
    public void A_file_that_cannot_be_read_is_not_passed_over(string text, bool isFaulty) =>
        Assert.Equal(isFaulty, Load(text).Fault != null);
}
