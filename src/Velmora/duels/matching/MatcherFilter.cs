/*
 * Holds optional conditions for opponents and turns them into request data, where a condition that
 * is not set adds no key.
 */
namespace Velmora;

/// <summary>Conditions for suggested opponents. By default everyone matches.</summary>
public sealed class MatcherFilter
{
    public bool isOnline,
        hasPhoto;
    public Gender gender;
    public string? country;

    internal RLData GetRequestFilter()
    {
        var filter = new RLRequestData();
        if (isOnline)
            filter.AddNumber("online", 1);
        if (hasPhoto)
            filter.AddNumber("photo", 1);
        // Unknown leaves the key out; of the other values, Male becomes M and the rest F.
        if (gender != Gender.Unknown)
            filter.AddString("gender", gender == Gender.Male ? "M" : "F");
        if (country != null)
            filter.AddString("country", country);
        return filter;
    }
}
