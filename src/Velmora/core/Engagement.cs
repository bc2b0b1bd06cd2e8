/*
 * Provides a setting that starts with a default and can be replaced by a cached copy.
 * LoadIfNecessary reads the JSON under the setting's own key and swaps the result in only after a
 * successful read. Text that cannot be read is logged and deleted, and the default stays.
 */
using Newtonsoft.Json;

namespace Velmora;

/// <summary>A setting that the operator can change from the server.</summary>
public interface IEngagement
{
    void LoadIfNecessary();
}

public interface IEngagement<out T> : IEngagement
{
    bool isLoaded { get; }
    T data { get; }
}

public sealed class EngageResponse<T>
{
    public T parameters = default!;
}

/// <summary>A setting with a default value, which a cached copy replaces. If disabled, it counts as loaded from the start.</summary>
public class Engagement<T>(string decisionPointName, bool enable, T defaultData, ISimpleKeyValueStore kvs, ILogging logging)
    : IEngagement<T>
    where T : notnull
{
    private EngageResponse<T> _dataContainer = new() { parameters = defaultData };
    private bool _isLoading;

    public virtual bool isLoaded { get; private set; } = !enable;
    public virtual T data => _dataContainer.parameters;

    public virtual void LoadIfNecessary()
    {
        if (isLoaded || _isLoading)
            return;
        var key = "cache_engagement_" + decisionPointName;
        if (kvs.GetString(key, null) is { Length: > 0 } cached)
        {
            Log.Info("[ENGAGE] Load engagement from cache");
            try
            {
                // Fills a copy, so a read that fails halfway cannot leave defaultData partly
                // changed.
                var read = new EngageResponse<T> { parameters = Json.Copy(defaultData) };
                // A false result joins the parse errors in the catch below, which deletes the
                // cached text.
                if (!Json.Fill(cached, read))
                    throw new JsonException("unreadable text");
                _dataContainer = read;
                isLoaded = true;
                return;
            }
            catch (JsonException e)
            {
                logging.Log("ENGAGE", $"Error retreiving engagement from cache: {e.Message} cache value: {cached}");
                kvs.DeleteKey(key);
            }
        }
        _isLoading = true;
    }
}
