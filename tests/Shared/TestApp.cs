namespace Velmora.Tests;

/// <summary>
/// Base class for tests that need an app host. Each test has a host without a window, empty preferences and its own folders.
/// </summary>
public abstract class TestApp : IDisposable
{
    private readonly IPreferences _before = VelmoraPrefs.Store;

    protected readonly AppHost Host = new();
    protected readonly MemoryPreferences Prefs = new();
    protected readonly AppFolders Folders = new(Directory.CreateTempSubdirectory("velmora-test-").FullName);

    protected TestApp()
    {
        VelmoraPrefs.Store = Prefs;
        Host.Clock.SetCalendar(new(2026, 3, 1, 12, 0, 0, TimeSpan.Zero));
    }

    public virtual void Dispose()
    {
        Host.Dispose();
        VelmoraPrefs.Store = _before;
        TestFolder.Delete(Folders.Root);
        GC.SuppressFinalize(this);
    }
}
