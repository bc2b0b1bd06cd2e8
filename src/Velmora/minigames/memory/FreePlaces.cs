namespace Velmora;

/// <summary>Draws places so that no two things share one.</summary>
public static class FreePlaces
{
    /// <summary>
    /// Makes one draw for each thing. If the place is taken, the next free one is used. Things without a free place are left out,
    /// but still take a draw.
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
