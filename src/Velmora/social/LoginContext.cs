/*
 * Holds the parameters of an opened link and derives the player, the game and the kind of link
 * from them. Only the plain fields go into JSON; the properties are computed from them, and
 * ClearFields drops the parts that are used up.
 */
using Newtonsoft.Json;

namespace Velmora;

[Flags]
public enum LoginContextField
{
    Minigame = 1,
    PlayerId = 2,
    InstantConfig = 4,
    LinkType = 8,
    All = int.MaxValue,
}

/// <summary>The kind of a link. Sent by name.</summary>
public enum DeepLinkType
{
    Invite,
    GameShare,
    InstantCreation,
    CreatorShare,
}

/// <summary>The parameters of the link that opened the app.</summary>
public sealed class LoginContext
{
    public string? deep_link_value;
    public string? af_sub1;
    public string? af_sub2;
    public string? deep_link_sub1;
    public string? deep_link_sub2;

    /// <summary>The player who created the link.</summary>
    [JsonIgnore]
    public string? PlayerId => deep_link_sub2 ?? af_sub1;

    [JsonIgnore]
    public string? MinigameKey => deep_link_value;

    /// <summary>
    /// Only a null deep_link_sub1 lets af_sub2 count. Text that does not parse gives null.
    /// </summary>
    [JsonIgnore]
    public DeepLinkType? LinkType => Enum.TryParse<DeepLinkType>(deep_link_sub1 ?? af_sub2, out var type) ? type : null;

    [JsonIgnore]
    public bool IsEmpty => PlayerId == null && deep_link_value == null;

    public void ClearFields(LoginContextField fields)
    {
        if (fields.HasFlag(LoginContextField.Minigame))
            deep_link_value = null;
        // Both must go, because PlayerId falls back to af_sub1 when deep_link_sub2 is null.
        if (fields.HasFlag(LoginContextField.PlayerId))
            deep_link_sub2 = af_sub1 = null;
    }
}
