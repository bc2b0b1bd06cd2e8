namespace Velmora.Server;

/// <summary>The server's secrets. They are made at the first start and kept in the data folder.</summary>
internal sealed class Keys(ServerOptions options)
{
    /// <summary>Clients need it to sign in.</summary>
    public string Server { get; } = PrivateFiles.Key(Path.Combine(options.DataFolder, "server.key"), options.IsPlayersOwn);

    /// <summary>Signs session tokens and mailed passwords.</summary>
    public string Token { get; } = PrivateFiles.Key(Path.Combine(options.DataFolder, "token.key"), options.IsPlayersOwn);
}
