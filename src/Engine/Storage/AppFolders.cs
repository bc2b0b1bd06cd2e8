namespace Engine;

/// <summary>The app's own place on this machine. Everything it keeps lies under one folder.</summary>
public sealed class AppFolders
{
    private readonly Lock _making = new();
    private string? _deviceId;

    /// <param name="root">The folder to use; tests and second players on one machine name their own.</param>
    public AppFolders(string root)
    {
        Root = Path.GetFullPath(root);
        Persistent = Directory.CreateDirectory(Path.Combine(Root, "data")).FullName;
        Temporary = Directory.CreateDirectory(Path.Combine(Root, "temporary")).FullName;
        KeepOthersOut();
    }

    /// <summary>
    /// Whoever may read the file that tells of a running app can lock it too. Another user of the machine would keep this one from ever
    /// starting the app.
    /// </summary>
    private void KeepOthersOut()
    {
        if (OperatingSystem.IsWindows())
            return;
        try
        {
            File.SetUnixFileMode(Root, UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Warn($"Others on this machine may read what the app keeps: {e.Message}");
        }
    }

    /// <summary>The usual folder of the signed-in user for an app of this name.</summary>
    public static AppFolders ForUser(string appName) => new(PathForUser(appName));

    public static string PathForUser(string appName) =>
        Path.Combine(
            Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.Create),
            appName
        );

    public string Root { get; }
    public string Persistent { get; }
    public string Temporary { get; }

    /// <summary>Identifies this installation. Stored outside preferences and secrets, so that it survives a log-out.</summary>
    public string DeviceId
    {
        get
        {
            // Tried again after a failure: the disk may have been full.
            lock (_making)
                return _deviceId ??= ReadDeviceId(DeviceFiles);
        }
    }

    /// <summary>Makes the next <see cref="DeviceId"/> a new one. If a file cannot be deleted, the old id stays.</summary>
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

    /// <param name="places">Whoever has no other way to sign in would lose everything with the only one.</param>
    private static string ReadDeviceId(params string[] places)
    {
        Exception? failure = null;
        var known = new Dictionary<string, string?>();
        foreach (var place in places)
            Try(() => known[place] = Read(place));
        if (known.Values.FirstOrDefault(one => one != null) is { } id)
        {
            foreach (var place in places.Where(place => known.GetValueOrDefault(place) != id))
                Try(() => Write(place, id));
            return id;
        }
        // Whoever cannot be read now is no new player.
        if (failure != null)
            throw failure;
        id = Guid.NewGuid().ToString("N");
        foreach (var place in places)
            Write(place, id);
        return id;

        void Try(Action step)
        {
            try
            {
                step();
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                Log.Warn($"A copy of the device's name is out of reach: {e.Message}");
                failure = e;
            }
        }

        // What a bad disk leaves may be the same on many: whoever signs in with it would be all of their players.
        static string? Read(string path) =>
            File.Exists(path) && File.ReadAllText(path).Trim() is { Length: 32 } id && id.All(char.IsAsciiHexDigit) ? id : null;

        static void Write(string path, string id) => SafeFile.Write(path, id, ownerOnly: true);
    }
}
