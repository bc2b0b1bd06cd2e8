namespace Velmora.Server;

/// <summary>
/// Answers lie in the memory until they are taken. An address has so many of them that are large; small ones always go out, so that nobody
/// there is cut off when somebody asks for much and reads nothing.
/// </summary>
[Service]
internal sealed class Unsent
{
    private const int Small = 64 * 1024,
        MostForAddress = 100 * 1024 * 1024;

    private readonly Dictionary<string, long> _bytes = [];

    public async Task Send(string address, int bytes, Func<Task> send)
    {
        if (bytes <= Small)
        {
            await send();
            return;
        }
        lock (_bytes)
        {
            var all = _bytes.GetValueOrDefault(address) + bytes;
            if (all > MostForAddress)
                throw ProtocolError.TooMany("Your place has asked for a lot at once.");
            _bytes[address] = all;
        }
        try
        {
            await send();
        }
        finally
        {
            lock (_bytes)
            {
                if ((_bytes[address] -= bytes) == 0)
                    _bytes.Remove(address);
            }
        }
    }
}
