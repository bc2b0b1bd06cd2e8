namespace Velmora.Server;

/// <summary>How a game server is run. The defaults suit a server inside the game: loopback, any free port.</summary>
public sealed record ServerOptions
{
    /// <summary>Holds the database, the keys and the outbox; made on first start.</summary>
    public required string DataFolder { get; init; }

    /// <summary>
    /// The server inside the game. It puts a damaged database aside and starts with an empty one, in place of not starting. And it deletes
    /// accounts at once: nobody sends mails, and the game may never be started again.
    /// </summary>
    public bool IsPlayersOwn { get; init; }

    /// <summary>The address to listen on; anything but loopback lets other machines in.</summary>
    public string Host { get; init; } = "127.0.0.1";

    /// <summary>0 takes any free port.</summary>
    public int Port { get; init; }

    /// <summary>The records that the game and the server share.</summary>
    public string RecordFolder { get; init; } = ShippedRecords.Folder;

    /// <summary>Mails to players are written here for the operator to send; by default "outbox" in the data folder.</summary>
    public string? OutboxFolder { get; init; }

    /// <summary>Where players write to whoever runs the server.</summary>
    public string? SupportAddress { get; init; }

    /// <summary>Where the game's pictures are served; pictures shipped with the game need no host.</summary>
    public string ImageHost { get; init; } = "https://images.invalid";

    /// <summary>Pictures, levels and crowds of new players leave so many bytes free on the disk, for what is worth more.</summary>
    public long KeptFree { get; init; } = 500L * 1024 * 1024;

    /// <summary>Bytes left on the disk, where tests say it: other programs write there too.</summary>
    internal long? Left { get; init; }

    internal long Free => Left ?? new DriveInfo(DataFolder).AvailableFreeSpace;

    internal bool HasRoomFor(long bytes) => Free - bytes >= KeptFree;

    /// <summary>The app's identifier at Apple. Without it Apple sign-in is refused.</summary>
    public string? AppleClientId { get; init; }

    /// <summary>Opens the list of experiments to test launchers that know this key.</summary>
    public string? HttpKey { get; init; }
}
