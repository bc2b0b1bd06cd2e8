namespace Velmora;

/// <summary>Places for things of which no two may share one.</summary>
public static class FreePlaces
{
    /// <summary>
    /// One draw for each thing; where the place is taken, the next free one follows. Things that find none are left out, but have
    /// drawn.
    /// </summary>
    public static List<int> Draw(int things, int places, ISeededRandom random)
    {
        var taken = new List<int>();
        for (var i = 0; i < things; i++)
        {
            var place = random.Range(0, places);
            if (taken.Count == places)
                continue;
            while (taken.Contains(place))
                place = (place + 1) % places;
            taken.Add(place);
        }
        return taken;
    }
}
