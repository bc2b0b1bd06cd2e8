namespace Engine;

/// <summary>The folders for the app's data. All of them are below one root.</summary>
public sealed class AppFolders
{
    private readonly Lock _making = new();
    private string? _deviceId;

    /// <param name="root">The folder to use. Tests, and further players on one machine, have their own.</param>
    public AppFolders(string root)
    {
        Root = Path.GetFullPath(root);
        Persistent = Directory.CreateDirectory(Path.Combine(Root, "data")).FullName;
        Temporary = Directory.CreateDirectory(Path.Combine(Root, "temporary")).FullName;
        RestrictAccess();
    }

    /// <summary>
    /// Only the owner may access the folder. Another user who can read the lock file of the running app could also lock it, and
    /// the app would never start.
    /// </summary>
    private void RestrictAccess()
    {
        if (OperatingSystem.IsWindows())
            return;
        try
        {
            File.SetUnixFileMode(Root, UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Warn($"The access to '{Root}' could not be restricted, so other users of this machine may read it: {e.Message}");
        }
    }

    /// <summary>The default folder of the current user for an app with this name.</summary>
    public static AppFolders ForUser(string appName) => new(PathForUser(appName));

    public static string PathForUser(string appName) =>
        Path.Combine(
            Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.Create),
            appName
        );

    public string Root { get; }
    public string Persistent { get; }
    public string Temporary { get; }

    /// <summary>Identifies this installation. Stored apart from preferences and secrets, so that it survives a log-out.</summary>
    public string DeviceId
    {
        get
        {
            // A failure is not cached, because a full disk may have space later.
            lock (_making)
                return _deviceId ??= ReadDeviceId(DeviceFiles);
        }
    }

    /// <summary>Makes the next <see cref="DeviceId"/> a new one. If a file cannot be deleted, the old ID stays.</summary>
    public void ForgetDeviceId()
    {
        lock (_making)
        {
            foreach (var file in DeviceFiles)
                File.Delete(file);
            _deviceId = null;
        }
    }

    private string[] DeviceFiles => [Path.Combine(Root, "device"), Path.Combine(Persistent, "device")];

    /// <param name="paths">
    /// Paths of several copies. With a single file, a disk error could cost players their account when they have no other
    /// login.
    /// </param>
    private static string ReadDeviceId(params string[] paths)
    {
        Exception? failure = null;
        var known = new Dictionary<string, string?>();
        foreach (var file in paths)
            Try(() => known[file] = Read(file));
        if (known.Values.FirstOrDefault(one => one != null) is { } id)
        {
            foreach (var file in paths.Where(file => known.GetValueOrDefault(file) != id))
                Try(() => Write(file, id));
            return id;
        }
        // Never replace an ID that is only unreadable for now: it would make this a new player.
        if (failure != null)
            throw failure;
        id = Guid.NewGuid().ToString("N");
        foreach (var file in paths)
            Write(file, id);
        return id;

        void Try(Action step)
        {
            try
            {
                step();
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                Log.Warn($"A copy of the device ID cannot be read or written: {e.Message}");
                failure = e;
            }
        }

        // A damaged file may have the same content on many machines, such as zeros. As an ID it would make them all one player.
        static string? Read(string path) =>
            File.Exists(path) && File.ReadAllText(path).Trim() is { Length: 32 } id && id.All(char.IsAsciiHexDigit) ? id : null;

        static void Write(string path, string id) => SafeFile.Write(path, id, ownerOnly: true);
    }
}
