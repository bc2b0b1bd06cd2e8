namespace Velmora.Server;

/// <summary>Mails waiting for the operator's mailer: one file each, readable by the owner only.</summary>
[Service]
internal sealed class Outbox(ServerOptions options)
{
    private readonly string _folder = options.OutboxFolder ?? Path.Combine(options.DataFolder, "outbox");

    public void Write(string address, string subject, string text)
    {
        PrivateFiles.CreateFolder(_folder);
        PrivateFiles.Write(Path.Combine(_folder, $"{DateTime.UtcNow:yyyyMMdd-HHmmss}-{Guid.NewGuid():N}.eml"),
            $"To: {address}\r\nSubject: {subject}\r\nContent-Type: text/plain; charset=utf-8\r\n\r\n{text}\r\n");
    }
}
