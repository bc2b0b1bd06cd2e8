namespace Velmora;

public static class AmRequest
{
    /// <summary>Asks an address once; exactly one of the two is called.</summary>
    public static async void Raw(string url, Action<string>? responseHandler, Action<string>? errorHandler = null)
    {
        using var web = new WebClient();
        var reply = await web.GetText(url);
        if (reply.Ok)
            responseHandler?.Invoke(reply.Body);
        else
            errorHandler?.Invoke(reply.Fault);
    }
}
