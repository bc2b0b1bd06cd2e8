namespace Velmora;

/// <summary>A message that the server has pushed. Each kind has its own listeners.</summary>
public abstract class RLMessage(RLData record) : RLTypedResponse(record)
{
    private static readonly Dictionary<string, Func<RLData, RLMessage>> Registered = [];

    public string? MessageId => response.GetString("messageId");

    public abstract void NotifyListeners();

    /// <summary>Calls every handler, even if an earlier one fails.</summary>
    protected static void Tell<T>(Action<T>? listener, T message)
        where T : RLMessage
    {
        foreach (var handler in Delegate.EnumerateInvocationList(listener))
        {
            try
            {
                handler(message);
            }
            catch (Exception e)
            {
                Log.Error($"A handler of {typeof(T).Name} failed", e);
            }
        }
    }

    protected static void Register(string key, Func<RLData, RLMessage> create) => Registered[key] = create;

    /// <summary>Creates the message with the most specific class that is registered. Null if there is none.</summary>
    public static RLMessage? CreateMessageFromObject(RLData record)
    {
        var type = record.GetString("@class");
        return
            Registered.TryGetValue($"{type}_{record.GetString("extCode")}", out var create)
            || Registered.TryGetValue(type ?? "", out create)
            ? create(record)
            : null;
    }
}

/// <summary>Contains all messages of the game itself. "extCode" names the kind.</summary>
public class ScriptMessage(RLData record) : RLMessage(record)
{
    public static Action<ScriptMessage>? Listener { get; set; }

    public RLData? Data => response.GetObject("data");
    public string? ExtCode => response.GetString("extCode");
    public string? Title => response.GetString("title");
    public string? SubTitle => response.GetString("subTitle");
    public string? Summary => response.GetString("summary");
    public bool? Notification => response.GetBoolean("notification");

    public static ScriptMessage Create(RLData record) => new(record);

    public static void RegisterMessageType() => Register(".ScriptMessage", Create);

    public override void NotifyListeners() => Tell(Listener, this);
}
