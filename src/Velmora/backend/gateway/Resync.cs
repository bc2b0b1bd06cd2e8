namespace Velmora;

/// <summary>
/// Asks the server for missed updates after a reconnect. It pushes changes of goals, the league or the calendar only once. The
/// request uses the socket, so that the answers arrive in the right order.
/// </summary>
[Service(Eager = true)]
public sealed class Resync : IDisposable
{
    private readonly IService _service;

    public Resync(IService service)
    {
        _service = service;
        _service.OnSocketConnect += Ask;
    }

    public void Dispose() => _service.OnSocketConnect -= Ask;

    private async void Ask()
    {
        try
        {
            await _service.SendRTRequest("GetMissedNews", "{}");
        }
        catch (Exception e)
        {
            // The connection has dropped again. The next reconnect repeats the request.
            Log.Info($"Missed updates are requested again after the next reconnect: {e.Message}");
        }
    }
}
