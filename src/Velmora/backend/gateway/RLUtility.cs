namespace Velmora;

public static class RLUtility
{
    /// <summary>Null when the reply is a success, else its error; a time-out is announced to the whole app.</summary>
    public static Error? IsResponseOK(IService service, RLTypedResponse response)
    {
        if (!response.HasErrors)
            return null;
        var error = Error.FromRLData(response.Errors ?? new());
        if (error is Error.Timeout)
            service.RaiseRequestTimeout();
        return error;
    }
}
