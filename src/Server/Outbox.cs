namespace Velmora.Server;

/// <summary>Mails waiting for the operator's mailer: one file each, readable by the owner only.</summary>
internal sealed class Outbox(string folder)
{
    public void Write(string address, string subject, string text)
    {
        PrivateFiles.CreateFolder(folder);
        PrivateFiles.Write(Path.Combine(folder, $"{DateTime.UtcNow:yyyyMMdd-HHmmss}-{Guid.NewGuid():N}.eml"),
            $"To: {address}\r\nSubject: {subject}\r\nContent-Type: text/plain; charset=utf-8\r\n\r\n{text}\r\n");
    }
}
