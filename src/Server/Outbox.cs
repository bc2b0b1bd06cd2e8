using System.Globalization;

namespace Velmora.Server;

/// <summary>
/// Mails waiting for the operator's mailer: one file each, readable by the owner only. In the order of their names the first one that an address asks
/// for in a day goes before the second of any other: a crowd could have more written than the mailer may send.
/// </summary>
[Service]
internal sealed class Outbox(ServerOptions options, TimeProvider clock)
{
    private readonly Attempts _askedFrom = new(int.MaxValue, TimeSpan.FromDays(1), clock);

    private readonly string _folder = options.OutboxFolder ?? Path.Combine(options.DataFolder, "outbox");

    /// <param name="sender">The address that has asked for it.</param>
    public void Write(string sender, string player, string address, string subject, string text)
    {
        _askedFrom.Take(sender);
        PrivateFiles.CreateFolder(_folder);
        PrivateFiles.Write(
            Path.Combine(
                _folder,
                string.Create(
                    CultureInfo.InvariantCulture,
                    $"{_askedFrom.Taken(sender):00000}-{DateTime.UtcNow:yyyyMMdd-HHmmss}-{player}-{Guid.NewGuid():N}.eml"
                )
            ),
            $"To: {address}\r\nSubject: {subject}\r\nContent-Type: text/plain; charset=utf-8\r\n\r\n{text}\r\n"
        );
    }

    /// <summary>Deletes the mails to a player that nobody has sent yet.</summary>
    public void Delete(string player)
    {
        if (!Directory.Exists(_folder))
            return;
        foreach (var mail in Directory.GetFiles(_folder, $"*-{player}-*.eml"))
            File.Delete(mail);
    }
}
