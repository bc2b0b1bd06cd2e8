namespace Velmora;

public static class RLUtility
{
    /// <summary>The error of the reply, or null if it is a success. A timeout is also announced to the whole app.</summary>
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
