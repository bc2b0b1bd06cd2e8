using System.Globalization;

namespace Velmora.Server;

/// <summary>Stores mails to players as files, which the operator's mail program sends.</summary>
[Service]
internal sealed class Outbox(ServerOptions options)
{
    private readonly string _folder = options.OutboxFolder ?? Path.Combine(options.DataFolder, "outbox");

    public void Write(string player, string address, string subject, string text)
    {
        PrivateFiles.CreateFolder(_folder);
        PrivateFiles.Write(
            Path.Combine(
                _folder,
                string.Create(CultureInfo.InvariantCulture, $"{DateTime.UtcNow:yyyyMMdd-HHmmss}-{player}-{Guid.NewGuid():N}.eml")
            ),
            $"To: {address}\r\nSubject: {subject}\r\nContent-Type: text/plain; charset=utf-8\r\n\r\n{text}\r\n"
        );
    }

    /// <summary>Deletes the mails to a player that are not sent yet.</summary>
    public void Delete(string player)
    {
        if (!Directory.Exists(_folder))
            return;
        foreach (var mail in Directory.GetFiles(_folder, $"*-{player}-*.eml"))
            File.Delete(mail);
    }
}
