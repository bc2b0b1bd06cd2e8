namespace Velmora;

/// <summary>Gives requests access to the current service. Each start from the loader sets a new one.</summary>
public static class NakamaSender
{
    private static IService? _service;

    public static void Init(IService service)
    {
        _service = service;
        Log.Info($"{nameof(NakamaSender)} -Init Complete -Service: {service.GetType().Name}");
    }

    public static NakamaService? GetService() => _service as NakamaService;
}
