/*
 * Writes settings text to a temporary file and checks what NakamaSettings.Load makes of it.
 * Addresses may carry their own scheme and port, which then take precedence over the separate
 * fields. Text that can't be read as settings, such as a missing comma, curly quotes or a word in
 * place of a boolean, sets Fault; a null customClientSettings doesn't.
 */
namespace Velmora.Tests;

public sealed class NakamaSettingsTests : IDisposable
{
    private readonly string _file = Path.GetTempFileName();

    public void Dispose() => File.Delete(_file);

    private NakamaSettings Load(string text)
    {
        File.WriteAllText(_file, text);
        // The function answers null to whatever it is asked, so the result depends on the text
        // alone.
        return NakamaSettings.Load(_file, static _ => null);
    }

    /// <summary>
    /// All rows lead to the same server. In the third, http and 7350 from the address replace https
    /// and 1. In the fourth the address has no port, so the port field's 7350 applies and not the
    /// usual 80 of http.
    /// </summary>
    [Theory]
    [InlineData("http", "192.168.1.20", 7350)]
    [InlineData("http", " 192.168.1.20 ", 7350)]
    [InlineData("https", "http://192.168.1.20:7350/", 1)]
    [InlineData("http", "http://192.168.1.20/", 7350)]
    [InlineData("http", "http://192.168.1.20:7350", 80)]
    public void A_server_address_is_read_with_or_without_scheme_and_port(string scheme, string address, int port)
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
        // The key was written with a line break at its end, which loading removes.
        Assert.Equal(("http", "192.168.1.20", 7350, "key"), (server.scheme, server.hostAddress, server.port, server.serverKey));
    }

    /// <summary>With invalid settings, the game must not start its built-in server, where the player would be a new one.</summary>
    [Theory]
    [InlineData("""{ "useCustomClientSettings": true "debugBuild": true }""", true)]
    [InlineData("""{ “useCustomClientSettings”: true }""", true)]
    [InlineData("""{ "useCustomClientSettings": "perhaps" }""", true)]
    [InlineData("""{ "useCustomClientSettings": true }""", false)]
    [InlineData("""{ "customClientSettings": null }""", false)]
    public void An_invalid_settings_file_is_reported(string text, bool isFaulty) => Assert.Equal(isFaulty, Load(text).Fault != null);
}
