namespace Velmora.Server;

/// <summary>The settings of a game server. The defaults suit a server inside the game: loopback, any free port.</summary>
public sealed record ServerOptions
{
    /// <summary>Holds the database, the keys and the outbox; made on first start.</summary>
    public required string DataFolder { get; init; }

    /// <summary>True for the server inside the game. It replaces a damaged database by its copy or an empty one. Others do not start.</summary>
    public bool IsPlayersOwn { get; init; }

    /// <summary>The address to listen on; anything but loopback lets other machines in.</summary>
    public string Host { get; init; } = "127.0.0.1";

    /// <summary>0 takes any free port.</summary>
    public int Port { get; init; }

    /// <summary>The folder of the records that the game and the server share.</summary>
    public string RecordFolder { get; init; } = ShippedRecords.Folder;

    /// <summary>The folder where mails to players wait for the operator's mailer; null is "outbox" in the data folder.</summary>
    public string? OutboxFolder { get; init; }

    /// <summary>The operator's e-mail address, for players who need help.</summary>
    public string? SupportAddress { get; init; }

    /// <summary>Where the game's pictures are served; pictures shipped with the game need no host.</summary>
    public string ImageHost { get; init; } = "https://images.invalid";

    /// <summary>Bytes of the disk that pictures and levels leave free for everything else.</summary>
    public long KeptFree { get; init; } = 500L * 1024 * 1024;

    /// <summary>Free bytes of the disk in tests; null asks the disk.</summary>
    internal long? Left { get; init; }

    internal long Free => Left ?? new DriveInfo(DataFolder).AvailableFreeSpace;

    internal bool HasRoomFor(long bytes) => Free - bytes >= KeptFree;

    /// <summary>The app's identifier at Apple. Without it Apple sign-in is refused.</summary>
    public string? AppleClientId { get; init; }

    /// <summary>The key with which test launchers can list the experiments; null when none can.</summary>
    public string? HttpKey { get; init; }
}
