namespace Velmora.Server;

/// <summary>What clients show to reach this server, and what it signs their sessions and the passwords that it mails with.</summary>
internal sealed class Keys(ServerOptions options)
{
    // Made on first start.
    public string Server { get; } = PrivateFiles.Key(Path.Combine(options.DataFolder, "server.key"), options.IsPlayersOwn);

    public string Token { get; } = PrivateFiles.Key(Path.Combine(options.DataFolder, "token.key"), options.IsPlayersOwn);
}
