using System.ComponentModel;
using System.Diagnostics;
using System.Security.Cryptography;
using System.Text;

namespace Engine;

/// <summary>Push messages from a server to this installation.</summary>
public interface IPushMessages
{
    /// <summary>Address for messages to this installation. Null where push messages are impossible.</summary>
    string? Token { get; }
}

/// <summary>A desktop has a token for the registration but receives no messages.</summary>
public sealed class LocalPushMessages(AppFolders folders) : IPushMessages
{
    public string Token => Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes("push" + folders.DeviceId)));
}

/// <summary>Notifications that the system shows later, while the app is in the background.</summary>
public interface ILocalNotifications
{
    /// <summary>Returns the ID of the notification, or -1 when too many are scheduled.</summary>
    int Schedule(string title, string text, TimeSpan delay);
    void Cancel(int id);
}

/// <summary>
/// Keeps the notifications in a file and shows them through the desktop's notification service when they are due.
/// </summary>
public sealed class DesktopNotifications : ILocalNotifications, IDisposable
{
    private const int MaxNotes = 16;
    private static readonly TimeSpan LongestWait = TimeSpan.FromDays(1),
        Late = TimeSpan.FromHours(1);

    private sealed record Note(int Id, string Title, string Text, DateTime Due);

    private readonly string _file;
    private readonly Action<string, string> _show;
    private readonly TimeProvider _time;
    private readonly ITimer _timer;
    private readonly List<Note> _notes = [];

    /// <param name="show">Shows a title and a text. Replaces the desktop's service in tests.</param>
    public DesktopNotifications(string file, Action<string, string>? show = null, TimeProvider? time = null)
    {
        _file = file;
        _show = show ?? ShowOnDesktop;
        _time = time ?? TimeProvider.System;
        _timer = _time.CreateTimer(_ => ShowDue(), null, Timeout.InfiniteTimeSpan, Timeout.InfiniteTimeSpan);
        if (File.Exists(file))
            Json.Fill(File.ReadAllText(file), _notes);
        // Drop notifications that came due while the app was closed: the player is back already.
        _notes.RemoveAll(note => note.Due <= Now);
        lock (_notes)
            Arm();
    }

    private DateTime Now => _time.GetUtcNow().UtcDateTime;

    public int Schedule(string title, string text, TimeSpan delay)
    {
        lock (_notes)
        {
            if (_notes.Count >= MaxNotes)
                return -1;
            var id = _notes.Count == 0 ? 1 : _notes.Max(note => note.Id) + 1;
            _notes.Add(new(id, title, text, Now + delay));
            Changed();
            return id;
        }
    }

    public void Cancel(int id)
    {
        lock (_notes)
        {
            if (_notes.RemoveAll(note => note.Id == id) > 0)
                Changed();
        }
    }

    public void Dispose() => _timer.Dispose();

    private void ShowDue()
    {
        List<Note> due;
        lock (_notes)
        {
            due = _notes.FindAll(note => note.Due <= Now);
            _notes.RemoveAll(due.Contains);
            if (due.Count > 0)
                Changed();
            else
                Arm();
        }
        // Of those that came due while the computer slept, show only the latest.
        var late = due.FindAll(note => note.Due < Now - Late);
        foreach (var note in due.Except(late.OrderBy(note => note.Due).SkipLast(1)))
            _show(note.Title, note.Text);
    }

    private void Changed()
    {
        try
        {
            // Does not wait for the disk: all notifications change when the window is minimized, and that must be quick.
            SafeFile.Write(_file, Json.WriteFull(_notes), waitForDisk: false);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Warn($"Scheduled notifications could not be saved and are lost when the app closes: {e.Message}");
        }
        Arm();
    }

    private void Arm()
    {
        if (_notes.Count == 0)
            return;
        var wait = _notes.Min(note => note.Due) - Now;
        _timer.Change(
            wait < TimeSpan.Zero ? TimeSpan.Zero
                : wait > LongestWait ? LongestWait
                : wait,
            Timeout.InfiniteTimeSpan
        );
    }

    private static void ShowOnDesktop(string title, string text)
    {
        try
        {
            using var process = Process.Start(new ProcessStartInfo("notify-send") { ArgumentList = { "--", title, text } });
        }
        catch (Win32Exception)
        {
            Log.Info($"This desktop has no notification service. Not shown: {title}");
        }
    }
}
