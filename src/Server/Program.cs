/*
 * Starts the game server from the command line, or removes a player with the subcommand "remove".
 * Options are declared first, then validators are attached to some of them, so a bad value ends in
 * an error message before either action runs. The root action gathers the values into
 * ServerOptions, probes the port, starts the server and waits until it is told to stop. Both
 * actions return the process's exit code: 0 for success, 1 for a failure that they have reported
 * on the error stream.
 */
using System.CommandLine;
using System.Net;
using System.Net.Sockets;
using Microsoft.Data.Sqlite;
using Velmora.Server;

var port = new Option<int>("--port") { Description = "The port to listen on.", DefaultValueFactory = _ => 7350 };
var host = new Option<string>("--host")
{
    Description = "The address to listen on. 0.0.0.0 lets other machines in; put a proxy with HTTPS in front of it then.",
    DefaultValueFactory = _ => "127.0.0.1",
};
// Recursive lets "remove" take this option too, so both commands find the same folder by the same
// default.
var data = new Option<string>("--data")
{
    Description = "The folder for the database and the keys.",
    Recursive = true,
    DefaultValueFactory = _ =>
        Path.Combine(
            // A new system account has no such folder yet: the server makes it.
            Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify),
            "VelmoraServer"
        ),
};
var outbox = new Option<string?>("--outbox")
{
    Description = "The folder where mails to players wait for your mailer. [default: outbox in the data folder]",
};
var support = new Option<string?>("--support") { Description = "Your e-mail address, which players see under \"Contact us\"." };
var images = new Option<string?>("--images") { Description = "The address of the image host for players' pictures." };
var apple = new Option<string?>("--apple-client-id")
{
    Description = "The app's identifier at Apple; without it nobody signs in with Apple.",
};

// With a host name, or a mistyped address, the server would listen on all addresses.
Check(
    host,
    value => value == "localhost" || IPAddress.TryParse(value, out _),
    "is no address of this machine, such as 127.0.0.1 or 0.0.0.0"
);
Check(support, Mailbox.IsAddress, "is no e-mail address");
// The option's int type alone would let 70000 or -1 through; ushort ends at 65535.
Check(port, value => ushort.TryParse(value, out _), "is no port");
Check(
    images,
    value => Uri.TryCreate(value, UriKind.Absolute, out var uri) && uri.Scheme.StartsWith("http", StringComparison.Ordinal),
    "is no web address"
);

static void Check(Option option, Predicate<string> fits, string otherwise) =>
    option.Validators.Add(given =>
    {
        // Looks at the text as typed. An option that was left out has no token, so its default, or
        // null, passes unchecked.
        if (given.Tokens.FirstOrDefault()?.Value is { } value && !fits(value))
            given.AddError($"{option.Name}: \"{value}\" {otherwise}.");
    });

var command = new RootCommand(
    "Runs the Velmora game server. Clients need its address and the key in the file server.key of the data folder. "
        + "Test launchers that send the key in the environment variable VELMORA_HTTP_KEY may list the experiments."
)
{
    port,
    host,
    data,
    outbox,
    support,
    images,
    apple,
};

// Bytes that the database needs to open.
const int MinToStart = 1_000_000;

command.SetAction(
    async (arguments, stop) =>
    {
        var options = new ServerOptions
        {
            DataFolder = arguments.GetValue(data)!,
            Host = arguments.GetValue(host)!,
            Port = arguments.GetValue(port),
            OutboxFolder = arguments.GetValue(outbox),
            SupportAddress = arguments.GetValue(support),
            AppleClientId = arguments.GetValue(apple),
            HttpKey = Environment.GetEnvironmentVariable("VELMORA_HTTP_KEY"),
        };
        // Set only when given, so that ServerOptions otherwise keeps its own value instead of
        // getting null.
        if (arguments.GetValue(images) is { } address)
            options = options with { ImageHost = address };
        GameServer server;
        try
        {
            // Fails if a server already runs on this port, before the database is opened: updating its tables would disturb that server.
            var listener = new TcpListener(options.Host == "localhost" ? IPAddress.Loopback : IPAddress.Parse(options.Host), options.Port);
            // Binding throws a SocketException when the port is taken, which ends below with exit
            // code 1.
            listener.Start();
            // Frees the port again, because the game server has yet to listen on it.
            listener.Stop();
            server = await GameServer.Start(options);
        }
        catch (Exception failure) when (failure is IOException or SocketException or UnauthorizedAccessException or SqliteException)
        {
            // Only a database failure leads to a look at the free space: with 400,000 bytes left
            // the message blames the disk, with 5,000,000 it names the database file. Other
            // failures speak for themselves.
            Console.Error.WriteLine(
                failure is not SqliteException ? failure.Message
                : options.Free < MinToStart ? $"The disk with {options.DataFolder} is full. The database needs room to open."
                : $"The database {Path.Combine(options.DataFolder, "game.db")} cannot be used: {failure.Message}"
            );
            return 1;
        }
        Console.WriteLine($"Listening on {server.Address}, data in {options.DataFolder}");
        // This delay ends only by cancellation. The empty continuation swallows that, since an
        // exception from the await would skip the server's orderly stop below.
        await Task.Delay(Timeout.Infinite, stop).ContinueWith(_ => { }, TaskScheduler.Default);
        // Has to be done within the termination timeout given at the end, or the process ends
        // without waiting for it.
        await server.Stop();
        return 0;
    }
);

var player = new Argument<string>("ID") { Description = "The player's ID as the log names it, or the short one that players see." };
var remove = new Command("remove", "Removes a player with everything that was theirs. The server may be running.") { player };
remove.SetAction(arguments =>
{
    var (folder, id) = (arguments.GetValue(data)!, arguments.GetValue(player)!);
    try
    {
        if (AccountDeletion.Request(folder, id))
        {
            Console.WriteLine($"Player {id} will be gone in a few seconds, or when the server starts next.");
            return 0;
        }
        Console.Error.WriteLine($"There is no player {id} in {folder}.");
    }
    catch (SqliteException failure)
    {
        Console.Error.WriteLine($"The database in {folder} cannot be used: {failure.Message}");
    }
    // Reached both for an unknown player and after a database failure, each already reported.
    return 1;
});
command.Add(remove);

// Connections get two seconds to close. After that the database is saved.
return await command.Parse(args).InvokeAsync(new() { ProcessTerminationTimeout = TimeSpan.FromSeconds(10) });
