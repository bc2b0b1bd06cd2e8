namespace Velmora;

/// <summary>A read-only view of one reply. It is a failure if it contains "error".</summary>
public abstract class RLTypedResponse(RLData response) : IRLData
{
    protected readonly RLData response = response;

    public string JSONString => response.JSON;
    public IDictionary<string, object?> JSONData => response.BaseData;
    public RLData BaseData => response;
    IDictionary<string, object?> IRLData.BaseData => response.BaseData;

    public RLData? ScriptData => response.GetObject("scriptData");
    public bool HasErrors => response.ContainsKey("error");
    public RLData? Errors => response.GetObject("error");
    public string? RequestId => response.GetString("requestId");
}
