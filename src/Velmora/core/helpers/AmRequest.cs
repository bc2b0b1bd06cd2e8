namespace Velmora;

public static class AmRequest
{
    /// <summary>Sends one GET request and calls exactly one of the handlers.</summary>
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
