namespace Velmora;

/// <summary>
/// Much of what the server tells by itself it tells only once, when it changes: goals, the league, the calendar. What it told while the
/// line was down nobody heard, so it is asked to tell all of it again. By the same socket, it comes in its order.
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
            // The line is down again: when it is back, so is the question.
            Log.Info($"The missed news could not be asked for: {e.Message}");
        }
    }
}
